/*
 * Plays both sides of the support chat against a test backend: riders speak through the HTTP
 * routes, and the team answers through the database. Misha and Olga are shared, and their messages
 * stay from test to test, so message numbers must not be reused by accident. The test of the
 * limits makes a rider of its own, whose counts start at zero. The last test asks the separately
 * built phone service and expects the answer that the backend gives.
 */
import { createTokens, serviceKey } from '@/backend/auth/tokens';
import { createPhoneService } from '@/backend/phone/service';
import { DEVELOPMENT_SECRET } from '@/backend/settings';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

let backend: TestBackend;
let misha: TestRider;
let olga: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
  misha = await backend.createRider('Миша');
  olga = await backend.createRider('Ольга');
});
afterAll(() => backend.close());

const ADDRESS = 'http://localhost/api/app-support';
/**
 * The route looks into the file, so a made-up buffer would be refused with 415.
 */
const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
/**
 * The same number gives the same id, which is how tests repeat a message or photo: `id(7)` ends in
 * `000000000007`.
 */
const id = (number: number) => `10000000-0000-4000-8000-${String(number).padStart(12, '0')}`;

/**
 * Posts when there is a body and gets otherwise. The answer is always parsed as JSON, so a refusal
 * in another format fails the test by itself.
 */
async function ask(rider: TestRider | null, path: string, body?: object | FormData) {
  const response = await backend.fetch(`${ADDRESS}${path}`, {
    method: body ? 'POST' : 'GET',
    headers: rider ? { Authorization: `Bearer ${rider.session.access_token}` } : {},
    body: body instanceof FormData ? body : JSON.stringify(body),
  });
  return { status: response.status, body: await response.json() };
}
const write = (rider: TestRider, number: number, text: string, attachmentId?: string) =>
  ask(rider, '/messages', { clientMessageId: id(number), text, attachmentId });
const answer = (rider: TestRider, text: string) =>
  backend.db.query('select public.support_answer($1, $2)', [rider.id, text]);

/**
 * Claims `image/png` for whatever it is given, so that only the content can give a false photo
 * away.
 */
function photo(uploadId: string, file: Buffer): FormData {
  const form = new FormData();
  form.append('uploadId', uploadId);
  form.append('file', new Blob([new Uint8Array(file)], { type: 'image/png' }), 'photo');
  return form;
}

test('a message arrives once, the team answers, and the answer is unread until it is seen', async () => {
  const first = await write(misha, 1, 'Не пишется трек');
  expect(first.body.message).toMatchObject({ direction: 'incoming', clientMessageId: id(1) });
  // Sending again with the same id returns the first message, as a phone does when it missed the
  // answer. The same id with another text is a conflict.
  expect(await write(misha, 1, 'Не пишется трек')).toEqual(first);
  expect((await write(misha, 1, 'Другое')).status).toBe(409);

  const waiting = await backend.db.query('select rider, message from public.support_waiting()');
  expect(waiting.rows).toEqual([{ rider: misha.id, message: 'Не пишется трек' }]);
  await answer(misha, 'Уже смотрим!');
  expect((await backend.db.query('select from public.support_waiting()')).rows).toEqual([]);

  const summary = { unreadCount: 1, preview: 'Уже смотрим!', canSend: true };
  expect((await ask(misha, '')).body).toEqual(summary);
  const { messages, nextCursor } = (await ask(misha, '/messages')).body;
  // Newest first: the answer comes before the question, and a null cursor means that there are no
  // older pages.
  expect([messages.length, messages[0].text, nextCursor]).toEqual([2, 'Уже смотрим!', null]);
  const read = { messageIds: [messages[0].id] };
  // Olga names a message from Misha's chat, which must leave his count of unread messages alone.
  await ask(olga, '/read', read);
  expect((await ask(misha, '')).body).toEqual(summary);
  await ask(misha, '/read', read);
  expect((await ask(misha, '')).body).toEqual({ ...summary, unreadCount: 0 });
  // Reading the answer in the chat also marks its notification in the inbox as read.
  const { data } = await misha.client.rpc('social_notification_inbox');
  expect(data).toMatchObject([{ kind: 'app_support', read_at: expect.any(String) }]);
});

test('pages follow each other without a gap, also when much is written in one moment', async () => {
  for (let number = 1; number <= 60; number += 1) await answer(olga, `Ответ ${number}`);
  const texts: string[] = [];
  let cursor: string | null = '';
  while (cursor !== null) {
    // The empty first cursor makes the query empty too and so asks for the newest page; later
    // rounds pass on the cursor they were given.
    const query: string = cursor && `?before=${encodeURIComponent(cursor)}`;
    const { body } = await ask(olga, `/messages${query}`);
    texts.push(...body.messages.map(({ text }: { text: string }) => text));
    cursor = body.nextCursor;
  }
  // Sixty down to one, so a message that is skipped or repeated where two pages meet breaks the
  // comparison.
  expect(texts).toEqual(Array.from({ length: 60 }, (_, index) => `Ответ ${60 - index}`));
});

test('a photo belongs to its rider, and must be one', async () => {
  expect(await ask(misha, '/upload', photo(id(7), PIXEL))).toEqual({
    status: 200,
    body: { id: id(7) },
  });
  expect((await ask(misha, '/upload', photo(id(7), PIXEL))).status).toBe(200);
  // The text may be empty when a photo comes with the message; without one, blank text is refused.
  expect((await write(misha, 2, '', id(7))).body.message.attachmentId).toBe(id(7));
  // Olga can't attach a photo that Misha uploaded, although she knows its id.
  expect((await write(olga, 3, '', id(7))).status).toBe(409);

  const load = (rider: TestRider) =>
    backend.fetch(`${ADDRESS}/media/${id(7)}`, {
      headers: { Authorization: `Bearer ${rider.session.access_token}` },
    });
  const shown = await load(misha);
  expect(shown.headers.get('content-type')).toBe('image/png');
  expect(Buffer.from(await shown.arrayBuffer())).toEqual(PIXEL);
  expect((await load(olga)).status).toBe(404);

  const script = Buffer.from('<script>alert(1)</script>');
  expect(await ask(misha, '/upload', photo(id(8), script))).toEqual({
    status: 415,
    body: { error: 'Выберите JPEG, PNG или WebP' },
  });
});

test('every refusal is JSON with a text for the rider', async () => {
  // One Cyrillic letter is enough to tell a text for the rider from a technical message.
  const refused = { error: expect.stringMatching(/[а-я]/) };
  expect(await ask(null, '')).toEqual({ status: 401, body: refused });
  expect(await ask(misha, '/nothing')).toEqual({ status: 404, body: refused });
  expect(await ask(misha, '/messages?before=x')).toEqual({ status: 400, body: refused });
  expect(await write(misha, 4, '   ')).toEqual({ status: 400, body: refused });
  // One character over the limit of 2000.
  expect(await write(misha, 5, 'я'.repeat(2001))).toEqual({ status: 400, body: refused });
  // Cyrillic letters take two bytes each, so this is about 140,000 bytes. It exceeds the 64 KiB
  // for a body and gets 413 before the text's length is judged.
  expect(await write(misha, 6, 'я'.repeat(70_000))).toEqual({ status: 413, body: refused });
});

test('nobody writes without end, but what has arrived can be asked for again', async () => {
  const vera = await backend.createRider('Вера');
  // Fills the day's allowance directly: 200 messages with the ids 1 to 200, a second apart.
  await backend.db.query(
    `insert into private.support_messages (profile_id, direction, body, client_id, created_at)
     select $1, 'incoming', 'Ау', ('10000000-0000-4000-8000-' || lpad(n::text, 12, '0'))::uuid,
       now() - n * interval '1 second'
     from generate_series(1, 200) n`,
    [vera.id],
  );
  expect((await ask(vera, '')).body.canSend).toBe(false);
  expect((await write(vera, 201, 'Ау')).status).toBe(429);
  // Number 200 is already stored, so asking for it again succeeds even at the limit, while 201 is
  // new and refused.
  expect((await write(vera, 200, 'Ау')).status).toBe(200);
  // A hundred uploads are on record, so the next is refused although its photo is valid.
  await backend.db.query(
    `insert into private.support_uploads select $1, gen_random_uuid() from generate_series(1, 100)`,
    [vera.id],
  );
  expect((await ask(vera, '/upload', photo(id(9), PIXEL))).status).toBe(429);
});

test('the service beside a hosted project answers the same', async () => {
  // Gets its own service key and reaches the test backend through `backend.fetch`, so both answers
  // come from the same data.
  const app = createPhoneService({
    project: {
      url: backend.url,
      serviceKey: await serviceKey(createTokens(DEVELOPMENT_SECRET)),
      fetch: backend.fetch,
    },
    callNumbers: [],
    callSecret: 'secret',
  });
  const headers = { Authorization: `Bearer ${misha.session.access_token}` };
  const response = await app.request('/api/app-support', { headers });
  expect(await response.json()).toEqual((await ask(misha, '')).body);
});
