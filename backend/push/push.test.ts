/*
 * Runs `sendPushes` and `readReceipts` on the database of a test backend, with small hand-made
 * push services instead of a real one. A test registers devices, writes news through database
 * functions, lets one or more attempts run and compares what the phones have shown. Nobody waits
 * for time to pass: the tests move columns such as `due_at`, `created_at` and `sent_at` instead.
 * The tests share one database, so they create their own riders, and devices are deleted before
 * each test.
 */
import { createTokens, serviceKey } from '@/backend/auth/tokens';
import { connect } from '@/backend/phone/accounts';
import { DEVELOPMENT_SECRET } from '@/backend/settings';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

import type { Outcome, Push, PushService } from './pushService';
import { readReceipts, sendPushes } from './sendPushes';

let backend: TestBackend;
let server: ReturnType<typeof connect>;
beforeAll(async () => {
  backend = await startTestBackend();
  server = connect({
    url: backend.url,
    serviceKey: await serviceKey(createTokens(DEVELOPMENT_SECRET)),
    fetch: backend.fetch,
  });
});
afterAll(() => backend.close());
// Many tests register the same token, `phone`. Devices left by an earlier test could still get
// pushes and upset the counts.
beforeEach(() => backend.db.exec('delete from private.devices'));

/**
 * Fails as a whole instead of giving an outcome for each push, as the Expo service does when a
 * request ends in 503.
 */
const AWAY: PushService = {
  send: () => Promise.reject(new Error('503')),
  findGone: async () => [],
};
/** An attempt for which the push service is away. */
async function fail(): Promise<void> {
  const log = jest.spyOn(console, 'error').mockImplementation();
  // The rejection must not escape from `sendPushes`; it counts as nothing sent.
  expect(await sendPushes(server, AWAY)).toBe(0);
  log.mockRestore();
}

/** Phones that say what becomes of each push; without a word all arrive. */
function phones(answer: (push: Push) => Outcome = () => ({ outcome: 'sent' })) {
  // The caller gets this very array, and later sends add to it. A test can therefore run several
  // attempts and read at the end what was shown in all of them, in order.
  const shown: Push[] = [];
  const service: PushService = {
    async send(pushes) {
      const outcomes = pushes.map(answer);
      shown.push(...pushes.filter((_, index) => outcomes[index]!.outcome === 'sent'));
      return outcomes;
    },
    findGone: async () => [],
  };
  return { service, shown };
}

async function register({ client, id }: TestRider, token: string): Promise<void> {
  const device = { p_token: token, p_active: true, p_expected_owner: id };
  const { data, error } = await client.rpc('register_device', device);
  expect([data, error]).toEqual([true, null]);
}

/**
 * Writes news directly, past the actions of the app that would cause it. Without `from` the author
 * is null and the name given is `VELQ`.
 */
const tell = (
  to: TestRider,
  kind: string,
  target: object,
  from: TestRider | null = null,
  text = 'Текст',
) =>
  backend.db.query('select private.notify($1, $2, $3, $4, $5, $6)', [
    to.id,
    kind,
    from?.id ?? null,
    JSON.stringify(target),
    from ? 'Олег' : 'VELQ',
    text,
  ]);

/** The time of the next attempt has come. */
const wait = () =>
  backend.db.exec(`update private.pushes set due_at = now() - interval '1 second'`);

/**
 * No chat with this id is created; the news merely carry it. News with the same id belong to the
 * same chat.
 */
const CHAT = { conversation_id: '0a4b1bcd-3b1c-4a52-9a5e-6f0d8a3a1c11' };

/** A group on the map with this rider in it. */
async function groupOf(rider: TestRider) {
  const { rows } = await backend.db.query<{ group_id: string }>(
    `with g as (insert into private.recording_groups (id) values (gen_random_uuid()) returning id)
     insert into private.recording_members (group_id, profile_id) select id, $1 from g returning group_id`,
    [rider.id],
  );
  return rows[0]!;
}

/** An outing that this rider was invited to and takes part in. */
async function outingOf(rider: TestRider, author: TestRider) {
  // One statement writes the outing, the invitation and the participation. Postgres runs the
  // `invited` part to its end although nothing reads from it.
  const { rows } = await backend.db.query<{ event_id: string }>(
    `with e as (
       insert into public.social_events (id, author_id, kind, audience, title, region, city, meeting_area,
         starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain)
       values (gen_random_uuid(), $2, 'ride', 'everyone', 'К озеру', 'Карелия', 'Сортавала', 'Заправка',
         now() + interval '1 day', 60, 'Europe/Moscow', 'enduro', '{beginner}', 'Спокойный', 'Лес')
       returning id), invited as (
       insert into public.social_event_invitations (event_id, profile_id) select id, $1 from e)
     insert into public.social_participations (event_id, profile_id, status)
       select id, $1, 'going' from e returning event_id`,
    [rider.id, author.id],
  );
  return rows[0]!;
}

test('a request for friendship reaches both phones of a rider, with what the tap needs', async () => {
  const [maria, oleg] = [await backend.createRider(), await backend.createRider('Олег')];
  await register(maria, 'phone');
  await register(maria, 'tablet');
  await register(oleg, 'of oleg');
  const request = { p_peer: maria.id, p_action: 'request', p_expected_owner: oleg.id };
  // Goes through the call that the app itself makes, so this also covers how the database turns a
  // request into news.
  expect((await oleg.client.rpc('rider_connection', request)).error).toBeNull();

  const { service, shown } = phones();
  expect(await sendPushes(server, service)).toBe(2);
  // Sorted, because the order of two phones of one rider doesn't matter.
  expect(shown.map(({ token }) => token).sort()).toEqual(['phone', 'tablet']);
  expect(shown[0]).toMatchObject({
    title: 'Олег',
    data: { type: 'friend_request', recipientId: maria.id, notificationId: shown[0]!.notification },
  });
  // What has been sent is not offered again.
  expect(await sendPushes(server, service)).toBe(0);
});

test('after an hour without the push service a chat sends its last message, once', async () => {
  const [maria, oleg] = [await backend.createRider(), await backend.createRider('Олег')];
  await register(maria, 'phone');
  // This one has been tried and waits when two more arrive for the same chat. Of the three only
  // one push may remain.
  await tell(maria, 'dm', CHAT, oleg);
  await fail();
  await tell(maria, 'dm', CHAT, oleg);
  await tell(maria, 'dm', CHAT, oleg);

  await wait();
  const { service, shown } = phones();
  await sendPushes(server, service);
  expect(shown).toHaveLength(1);
  expect(shown[0]!.data).toMatchObject({
    type: 'direct_message',
    conversationId: CHAT.conversation_id,
  });
});

describe('what has waited for the push service while newer news got through', () => {
  // `from` and `ride` fall back to Oleg and the first ride in `hear`, so a row names them only
  // where they matter.
  type News = readonly [
    kind: string,
    text: string,
    from?: 'oleg' | 'vera' | 'nobody',
    ride?: number,
  ];
  const INVITATION: News = ['invitation', 'Олег приглашает: 10:00'];
  const TIME: News = ['changed', 'Новое время: 11:00'];
  const PLACE: News = ['changed', 'Изменилось место встречи'];
  const CALL: News = ['group_sos', 'Нужна помощь'];
  const CALLED_OFF: News = ['cancelled', 'Отменено: 11:00', 'nobody'];
  const END: News = ['group_resolved', 'Помощь больше не нужна'];

  // Lets `old` happen and an attempt at it pass, then lets `latest` happen, and answers the texts
  // that rang, in order. By default the attempt fails, so `old` is waiting for its next time when
  // `latest` comes.
  async function hear(old: News, latest: News, attempt = fail): Promise<string[]> {
    const [maria, oleg] = [await backend.createRider(), await backend.createRider('Олег')];
    const authors = { oleg, vera: await backend.createRider('Вера'), nobody: null };
    const rides = [await groupOf(maria), await groupOf(maria)];
    const outing = await outingOf(maria, oleg);
    // Kinds that start with `group` are about one of two rides, the others about the single
    // outing. With `ride` 1 the latest news concerns another ride than the old.
    const happen = ([kind, text, from = 'oleg', ride = 0]: News) =>
      tell(maria, kind, kind.startsWith('group') ? rides[ride]! : outing, authors[from], text);
    await register(maria, 'phone');
    await happen(old);
    await attempt();
    // Puts a clear minute between the two, so which is newer doesn't hang on how fast the test
    // runs.
    await backend.db.exec(
      `update public.social_notifications set created_at = created_at - interval '1 minute'`,
    );
    await happen(latest);
    const { service, shown } = phones();
    await sendPushes(server, service);
    // The first attempt sends what is due, and news that failed before may not be due yet. Making
    // it due and trying again shows whether it was dropped or only late.
    await wait();
    await sendPushes(server, service);
    return shown.map(({ body }) => body);
  }

  // In each row the latest news makes the old one untrue, so only the latest may ring. In the last
  // row they belong to different rides, and the end of the earlier call is dropped all the same.
  test.each<[string, News, News]>([
    ['an earlier time', TIME, ['changed', 'Новое время: 12:00']],
    ['an invitation for an earlier time', INVITATION, TIME],
    ['an invitation to an outing that is called off', INVITATION, CALLED_OFF],
    ['the time of an outing that is called off', TIME, CALLED_OFF],
    ['that an outing was called off', CALLED_OFF, ['restored', 'Снова в планах: 12:00']],
    ['the end of an earlier call for help', END, CALL],
    ['the end of a call for help on an earlier ride', END, [CALL[0], CALL[1], 'oleg', 1]],
  ])('rings no more: %s', async (_, old, latest) => {
    expect(await hear(old, latest)).toEqual([latest[1]]);
  });

  test('an earlier time rings no more, but that the place has changed with it does', async () => {
    const [maria, oleg] = [await backend.createRider(), await backend.createRider('Олег')];
    const { event_id: id } = await outingOf(maria, oleg);
    const change = (text: string) =>
      backend.db.query(
        `select private.tell_event_company(e, 'changed', $2) from public.social_events e where id = $1`,
        [id, text],
      );
    await register(maria, 'phone');
    // One text holds two changes. When the time moves again to 12:00, the sentence with 11:00 is
    // out of date, but the one about the place still holds and must ring alone, after the new
    // time.
    await change(`${TIME[1]}. ${PLACE[1]}`);
    await fail();
    await change('Новое время: 12:00');
    const { service, shown } = phones();
    await sendPushes(server, service);
    await wait();
    await sendPushes(server, service);
    expect(shown.map(({ body }) => body)).toEqual(['Новое время: 12:00', PLACE[1]]);
  });

  test('what nobody has tried to send yet rings in its order, but for the end of the call for help before', async () => {
    const nobodySent = async () => {};
    // An invitation gives way to a new time only once an attempt at it has failed. Untried, both
    // are due in the same attempt and ring in the order they were written.
    expect(await hear(INVITATION, TIME, nobodySent)).toEqual([INVITATION[1], TIME[1]]);
    // The end of a call for help is the exception: a newer call drops it even when it was never
    // tried.
    expect(await hear(END, CALL, nobodySent)).toEqual([CALL[1]]);
  });

  // Here the latest news leaves the old one true: it is about something else, or about the call of
  // another rider. Both must ring, in whichever order.
  test.each<[string, News, News]>([
    ['an invitation, beside a new place', INVITATION, PLACE],
    ['a new time, beside a new place', TIME, PLACE],
    ['a new time, beside a message', TIME, ['event_chat', 'Олег: Во сколько?']],
    ['a call for help, beside that of another rider', CALL, ['group_sos', 'Помогите', 'vera']],
    ['a call for help, beside the end of another rider’s', CALL, [END[0], END[1], 'vera']],
  ])('still rings: %s', async (_, old, latest) => {
    expect((await hear(old, latest)).sort()).toEqual([old[1], latest[1]].sort());
  });
});

describe('who has rung often enough while pushes waited', () => {
  let maria: TestRider;
  let call: (text: string) => Promise<unknown>;
  beforeEach(async () => {
    maria = await backend.createRider();
    const [oleg, group] = [await backend.createRider('Олег'), await groupOf(maria)];
    await register(maria, 'phone');
    call = (text) => tell(maria, 'group_sos', group, oleg, `Нужна помощь: ${text}`);
    // Five calls about one ride, written one after another, are as many as may ring. The tests
    // below add more while these wait.
    for (const text of 'abcde') await call(text);
  });
  const heard = async (service: PushService, shown: readonly Push[]) => {
    await wait();
    await sendPushes(server, service);
    // Each text ends in its own letter, so the pushes shown read as a short word such as `abcdh`.
    return shown.map(({ body }) => body.at(-1)).join('');
  };

  test('is heard with the latest news, and no more often than before', async () => {
    // All five places are taken, so `f`, `g` and `h` each take over the last one. `e` gives way
    // and `h` remains, which makes `abcdh`.
    for (const text of 'fgh') await call(text);
    const { service, shown } = phones();
    expect(await heard(service, shown)).toBe('abcdh');
    // By now five pushes have really been sent, so there is no waiting one to replace, and `i`
    // stays silent.
    await call('i');
    expect(await heard(service, shown)).toBe('abcdh');
  });

  test('is heard after all before was read or is over', async () => {
    // Reading does two things here: the five that wait no longer ring, and they no longer count
    // against the rider, so `f` gets through.
    await backend.db.exec('update public.social_notifications set read_at = now()');
    await call('f');
    const { service, shown } = phones();
    expect(await heard(service, shown)).toBe('f');
  });

  test.each([
    ['sent', 'abcde'],
    ['later', 'f'],
  ] as const)('rings once with what comes while a push is on its way: %s', async (outcome, all) => {
    const { service, shown } = phones();
    const slow: PushService = {
      ...service,
      // `f` is written after the sender has taken its pushes and before it learns their outcome.
      // If the five are sent, `f` comes too late to ring. If they are put off, they have been
      // tried and give way to `f`, which then rings alone.
      async send(pushes) {
        await call('f');
        return outcome === 'sent' ? service.send(pushes) : pushes.map(() => ({ outcome }));
      },
    };
    await sendPushes(server, slow);
    expect(await heard(service, shown)).toBe(all);
  });
});

test('a cry for help overtakes what has waited longer, and one rider the news for many', async () => {
  const [maria, oleg] = [await backend.createRider(), await backend.createRider('Олег')];
  await register(maria, 'phone');
  await tell(maria, 'weekend_races', {
    weekend_from: '2030-06-01',
    weekend_to: '2030-06-02',
    weekend_scope: 'local',
  });
  // Others are told as well, more than at once.
  await backend.db.query(
    `select private.notify_all(array_append(array_fill(gen_random_uuid(), array[100]), $1), 'cancelled', null, $2, 'Выезд', '')`,
    [maria.id, JSON.stringify({ event_id: CHAT.conversation_id })],
  );
  // Maria stands last, behind a hundred made-up ids, so her news may still be unwritten after
  // `notify_all`. It is written now, before the message and the call for help.
  await backend.db.exec('select private.write_due_news()');
  await tell(maria, 'dm', CHAT, oleg);
  await tell(maria, 'group_sos', await groupOf(maria), oleg);
  const { service, shown } = phones();
  await sendPushes(server, service);
  // The call for help was written last and goes first, while the races were written first and go
  // last. The order follows how urgent a kind is, not its age.
  expect(shown.map(({ data }) => data.type)).toEqual([
    'group_sos',
    'direct_message',
    'social_event',
    'weekend_races',
  ]);
  // The target is stored with names like `weekend_from`, but the app gets `weekendFrom`.
  expect(shown[3]!.data).toMatchObject({ weekendFrom: '2030-06-01', weekendScope: 'local' });
});

describe('nothing goes to a phone', () => {
  // Each of these happens after the news was written, when a push for the phone may already wait.
  // Checking only at the time of writing would therefore not be enough.
  const cases: [string, (maria: TestRider, oleg: TestRider) => PromiseLike<unknown>][] = [
    ['that another rider has taken over', (_, oleg) => register(oleg, 'phone')],
    ['whose session has ended', (maria) => maria.client.auth.signOut({ scope: 'local' })],
    [
      'whose rider has read it in the app',
      (maria) =>
        backend.db.query(
          'update public.social_notifications set read_at = now() where recipient_id = $1',
          [maria.id],
        ),
    ],
    [
      'whose rider wants no pushes',
      (maria) =>
        maria.client.rpc('notification_preferences', {
          p_expected_owner: maria.id,
          p_patch: { push_enabled: false },
        }),
    ],
  ];
  test.each(cases)('%s', async (_, happens) => {
    const [maria, oleg] = [await backend.createRider(), await backend.createRider('Олег')];
    await register(maria, 'phone');
    await tell(maria, 'dm', CHAT, oleg);
    const done = await happens(maria, oleg);
    // Client calls report a failure in `error` instead of throwing, and a case that silently
    // failed would prove nothing. `register` resolves to undefined, hence the empty object.
    expect(done ?? {}).not.toHaveProperty('error.message');
    const { service, shown } = phones();
    await sendPushes(server, service);
    expect(shown).toEqual([]);
  });
});

test('a phone without the app is forgotten, as soon as the service says so', async () => {
  const [maria, oleg] = [await backend.createRider(), await backend.createRider('Олег')];
  await register(maria, 'sold');
  await register(maria, 'phone');
  await register(maria, 'emptied');
  const tokens = async () => {
    const { rows } = await backend.db.query<{ token: string }>('select token from private.devices');
    return rows.map(({ token }) => token).sort();
  };
  await tell(maria, 'dm', CHAT, oleg);
  const { service } = phones(({ token }) =>
    token === 'sold' ? { outcome: 'gone' } : { outcome: 'sent', ticket: `ticket of ${token}` },
  );
  await sendPushes(server, service);
  // `gone` removes a device during the send itself. `emptied` got a ticket like a working phone,
  // so only its receipt can tell.
  expect(await tokens()).toEqual(['emptied', 'phone']);

  const asked: string[] = [];
  const receipts: PushService = {
    ...service,
    async findGone(tickets) {
      asked.push(...tickets);
      return ['ticket of emptied'];
    },
  };
  await readReceipts(server, receipts);
  // The tickets are fresh, so the service isn't asked about them yet. Made 16 minutes older, they
  // are.
  expect(asked).toEqual([]);
  await backend.db.exec(
    `update private.push_tickets set sent_at = sent_at - interval '16 minutes'`,
  );
  // The registrations move back further than the tickets, so each device still counts as
  // registered before its push was sent.
  await backend.db.exec(
    `update private.devices set registered_at = registered_at - interval '1 day'`,
  );
  await readReceipts(server, receipts);
  // `sold` never had a ticket, so there is nothing to ask about it.
  expect(asked.sort()).toEqual(['ticket of emptied', 'ticket of phone']);
  expect(await tokens()).toEqual(['phone']);
});

describe('news for many that can’t be written', () => {
  const PLACE = 'Изменилось место встречи';
  const OLD_TIME = 'Новое время: 10:00';
  const TIME = 'Новое время: 11:00';
  let tellMany: (text: string) => Promise<unknown>;
  beforeEach(async () => {
    const [maria, oleg] = [await backend.createRider(), await backend.createRider('Олег')];
    const outing = JSON.stringify(await outingOf(maria, oleg));
    await register(maria, 'phone');
    // Others are told as well, more than at once.
    tellMany = (text) =>
      backend.db.query(
        `select private.notify_all(array_append(array_fill(gen_random_uuid(), array[100]), $1), 'changed', $2, $3, 'Выезд', $4)`,
        [maria.id, oleg.id, outing, text],
      );
  });
  // `not valid` spares the rows that already exist; only new ones with this text are refused. The
  // text goes into the SQL as it is, so it must not contain a quote.
  const forbid = (text: string) =>
    backend.db.exec(`
      alter table public.social_notifications add constraint trouble check (body <> '${text}') not valid`);
  // Runs again after each test, perhaps when the constraint is already gone, hence `if exists`.
  // Setting `due_at` spares the test the pause before the next try.
  const endTrouble = () =>
    backend.db.exec(`
      alter table public.social_notifications drop constraint if exists trouble;
      update private.news_due set due_at = now()`);
  afterEach(async () => {
    await endTrouble();
    await backend.db.exec('delete from private.news_due');
  });

  // `text` can't be written at first. A refused place rings after the new time, since both hold. A
  // refused 10:00 never rings, because 11:00 got through meanwhile. A refused 11:00 rings later,
  // as nothing newer replaced it.
  test.each([
    ['come later', PLACE, [PLACE, TIME], [TIME, PLACE]],
    ['come no more when newer ones have made them untrue', OLD_TIME, [OLD_TIME, TIME], [TIME]],
    ['come also when older ones had to wait, too', TIME, [OLD_TIME, TIME], [OLD_TIME, TIME]],
  ])('keep no others waiting, and %s', async (_, text, told, heard) => {
    await forbid(text);
    for (const news of told) await tellMany(news);
    const { service, shown } = phones();
    const send = async () => {
      await sendPushes(server, service);
      return shown.map(({ body }) => body);
    };
    // One text that can't be written must not hold up the other.
    expect(await send()).toEqual(told.filter((news) => news !== text));
    await endTrouble();
    expect(await send()).toEqual(heard);
  });

  test('are given up after a day', async () => {
    await forbid(TIME);
    await tellMany(TIME);
    const { service } = phones();
    // Makes the news seven hours older and due, lets an attempt fail and counts what is left. One
    // row stands for all who haven't been told, so the count is 1 after the first turn and 0 after
    // the second.
    const left = async () => {
      await backend.db.exec(
        `update private.news_due set due_at = now(), created_at = created_at - interval '7 hours'`,
      );
      await sendPushes(server, service);
      // A `select` without columns still gives one empty row for each match, which is enough to
      // count them.
      return (await backend.db.query('select from private.news_due')).rows.length;
    };
    expect([await left(), await left()]).toEqual([1, 0]);
  });
});

test('two senders share the work', async () => {
  const [maria, oleg] = [await backend.createRider(), await backend.createRider('Олег')];
  await register(maria, 'phone');
  await tell(maria, 'dm', CHAT, oleg);
  await tell(maria, 'group_sos', await groupOf(maria), oleg);
  const { service, shown } = phones();
  // Both run at the same time on one database. If they took the same pushes, the phone would show
  // four instead of two.
  await Promise.all([sendPushes(server, service), sendPushes(server, service)]);
  expect(shown).toHaveLength(2);
});
