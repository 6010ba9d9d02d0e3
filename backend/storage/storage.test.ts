/*
 * Drives the file storage of one running test backend, mostly through the riders' own clients and,
 * for resumable uploads and malformed requests, through plain HTTP. The backend and the riders
 * Maria and Oleg are made once and shared, so files and rows from one test are still there in the
 * next, and tests keep apart by using different file names. Clean-up is not waited for: the tests
 * change rows in the database and run the upkeep themselves. The test of partial reads needs no
 * backend and works directly on the two file stores.
 */
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { Readable } from 'node:stream';

import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

import { folderFiles, memoryFiles } from './files';

let backend: TestBackend;
let maria: TestRider;
let oleg: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
  maria = await backend.createRider('Мария');
  oleg = await backend.createRider('Олег');
});
afterAll(() => backend.close());

/**
 * The upload checks go by the declared content type here: these same bytes are accepted as
 * `image/jpeg` and refused as `text/html` below.
 */
const photo = new Uint8Array([0xff, 0xd8, 1, 2, 3, 0xff, 0xd9]);
const jpeg = { contentType: 'image/jpeg', upsert: false };

test('a photo is public under its address, and is never overwritten', async () => {
  const photos = maria.client.storage.from('rider-photos');
  const name = `${maria.id}/moto.jpg`;
  expect((await photos.upload(name, photo, jpeg)).data?.path).toBe(name);
  // With `upsert: false` the same name gives a conflict, even for identical bytes.
  expect((await photos.upload(name, photo, jpeg)).error).toMatchObject({
    statusCode: '409',
    message: 'The resource already exists',
  });
  // A plain fetch with no key or session, since the address must work for someone who is not
  // signed in.
  const response = await fetch(photos.getPublicUrl(name).data.publicUrl);
  expect(response.headers.get('content-type')).toBe('image/jpeg');
  expect(new Uint8Array(await response.arrayBuffer())).toEqual(photo);
});

test('nobody writes into another rider’s folder, and only photos of a sane size come in', async () => {
  const photos = oleg.client.storage.from('rider-photos');
  // `Promise.all` keeps the order of the calls, so the statuses below line up with them one by
  // one. The huge photo is a single byte over 5 MiB (5,242,880), and the last upload comes from a
  // client without a rider.
  const results = await Promise.all([
    photos.upload(`${maria.id}/foreign.jpg`, photo, jpeg),
    photos.upload(`${oleg.id}/page.html`, photo, { contentType: 'text/html' }),
    photos.upload(`${oleg.id}/huge.jpg`, new Uint8Array(5_242_881), jpeg),
    oleg.client.storage.from('messenger-uploads').upload('film', new Uint8Array(7_000_000)),
    backend.createClient().storage.from('rider-photos').upload('nobody/a.jpg', photo, jpeg),
  ]);
  // An upload that wrongly succeeds has a null error, becomes `undefined` here and fails the
  // comparison.
  expect(results.map(({ error }) => (error as { statusCode?: string } | null)?.statusCode)).toEqual(
    ['403', '415', '413', '413', '403'],
  );
});

test('lists, signs and removes only what the rider may see', async () => {
  const name = `${maria.id}/bike.jpg`;
  const photos = maria.client.storage.from('rider-photos');
  await photos.upload(name, new Blob([photo], { type: 'image/jpeg' }), jpeg);
  expect((await photos.list(maria.id)).data).toContainEqual(
    expect.objectContaining({ name: 'bike.jpg' }),
  );
  expect((await photos.createSignedUrl(name, 60)).data?.signedUrl).toContain('token=');
  const others = oleg.client.storage.from('rider-photos');
  // Oleg gets the same words as for a missing file, so the answer does not tell him that it
  // exists.
  expect((await others.createSignedUrl(name, 60)).error?.message).toBe('Object not found');
  // Removing another rider's file is not an error, it just removes nothing; hence the check
  // afterwards that the file is still there.
  expect((await others.remove([name])).data).toEqual([]);
  expect((await photos.exists(name)).data).toBe(true);
});

test('a picture goes a week after the last row that showed it, and no other file does', async () => {
  const ira = await backend.createRider('Ира');
  const [club, bike] = [randomUUID(), randomUUID()];
  await backend.db.query(
    `insert into private.clubs (id, name, discipline, admission) values ($1, 'Чаща', 'both', 'invite')`,
    [club],
  );
  await backend.db.query(`insert into private.club_members values ($1, $2, 'owner')`, [
    club,
    ira.id,
  ]);
  await backend.db.query(
    `insert into public.motorcycles (id, profile_id, brand, model) values ($1, $2, 'KTM', '300')`,
    [bike, ira.id],
  );
  // Uploads one by one and checks each, because a failed upload would later look like a file that
  // the upkeep removed.
  const upload = async (rider: TestRider, bucket: string, folder: string, names: string[]) => {
    for (const name of names) {
      const { error } = await rider.client.storage
        .from(bucket)
        .upload(`${folder}/${name}`, photo, jpeg);
      expect(error).toBeNull();
    }
  };
  await upload(ira, 'rider-photos', ira.id, ['replaced', 'again', 'shared', 'dirty', 'unsaved']);
  await upload(oleg, 'rider-photos', oleg.id, ['foreign']);
  await upload(ira, 'club-avatars', club, ['first', 'second']);

  // Each picture is a separate update, so that every value but the last really stands in the row
  // and is then replaced. One update with the final value would abandon nothing in between.
  const shows = async (table: string, id: string, column: string, pictures: (string | null)[]) => {
    for (const picture of pictures) {
      await backend.db.query(`update ${table} set ${column} = $1 where id = $2`, [picture, id]);
    }
  };
  const at = (origin: string, rider: TestRider, name: string) =>
    `${origin}/storage/v1/object/public/rider-photos/${rider.id}/${name}`;
  const own = (name: string) => at(backend.url, ira, name);
  await shows('public.profiles', ira.id, 'avatar_url', [
    ...[own('replaced'), own('again'), own('shared')],
    // Rows from before pictures were checked.
    at(backend.url, oleg, 'foreign'),
    null,
    own('again'),
  ]);
  // The bike ends on `shared` under another host. That row must still protect the file after the
  // profile has moved on from it.
  await shows('public.motorcycles', bike, 'photo_url', [
    own('dirty'),
    at('https://earlier.example', ira, 'shared'),
  ]);
  // A club's row holds a bare path and not a full address. It ends on `first`, so only `second` is
  // left behind.
  const inClub = ['first', 'second', 'first'].map((name) => `${club}/${name}`);
  await shows('private.clubs', club, 'avatar_path', inClub);

  // Runs the upkeep first, then names the files left, sorted and without their folders. The `like`
  // brings in Oleg's file, which lies outside Ira's and the club's folders.
  const left = async () => {
    await backend.runUpkeep();
    const { rows } = await backend.db.query<{ name: string }>(
      `select substring(name from '[^/]+$') as name from storage.objects
       where split_part(name, '/', 1) in ($1, $2) or name like '%/foreign' order by 1`,
      [ira.id, club],
    );
    return rows.map(({ name }) => name).join(' ');
  };
  expect(await left()).toBe('again dirty first foreign replaced second shared unsaved');
  // Moves the due dates back instead of the clock, as if the week had passed.
  await backend.db.exec(`update private.abandoned_folders set due_at = due_at - interval '7 days'`);
  // Gone are `replaced`, `dirty` and `second`, which a row showed and no row shows now. `again`
  // and `first` are shown once more, `shared` is on the bike, `unsaved` was never in a row, and
  // `foreign` is not Ira's to abandon.
  expect(await left()).toBe('again first foreign shared unsaved');
  expect((await fetch(own('replaced'))).ok).toBe(false);
  expect((await fetch(own('again'))).ok).toBe(true);
  // Its week begins anew.
  await shows('public.profiles', ira.id, 'avatar_url', [null]);
  expect(await left()).toBe('again first foreign shared unsaved');
});

test('a file that can’t be removed keeps no other from its end, and is tried again', async () => {
  const photos = maria.client.storage.from('rider-photos');
  const names = ['held', 'free'].map((name) => `${maria.id}/${name}`);
  for (const name of names) await photos.upload(name, photo, jpeg);
  // The files are queued by hand under their full paths. No `due_at` is given, and the next upkeep
  // already takes them.
  await backend.db.query(
    `insert into private.abandoned_folders (bucket_id, folder) select 'rider-photos', unnest($1::text[])`,
    [names],
  );
  // The foreign key makes the database refuse to delete the row of `held`, which is how its
  // removal fails.
  await backend.db.exec(`
    create table private.held (id uuid references storage.objects);
    insert into private.held select id from storage.objects where name like '%/held'`);
  const left = async () => {
    await backend.runUpkeep();
    return Promise.all(names.map(async (name) => (await photos.exists(name)).data));
  };
  const complaints = jest.spyOn(console, 'error').mockImplementation(() => {});
  expect(await left()).toEqual([true, false]);
  expect(complaints).toHaveBeenCalledWith(`[Upkeep] ${names[0]}:`, expect.any(String));
  complaints.mockRestore();
  // Without the reference the next upkeep succeeds, which shows that the failure left the file in
  // the queue.
  await backend.db.exec('drop table private.held');
  expect(await left()).toEqual([false, false]);
});

test('a broken upload goes on where it stopped', async () => {
  // 100,007 bytes in all, sent as 60,000 and then 40,007.
  const data = Buffer.concat([Buffer.from(photo), Buffer.alloc(100_000, 7)]);
  const name = `${maria.id}/resumed.jpg`;
  // The tus protocol wants metadata values in base64.
  const base64 = (text: string) => Buffer.from(text).toString('base64');
  const headers = {
    apikey: backend.key,
    Authorization: `Bearer ${maria.session.access_token}`,
    'Tus-Resumable': '1.0.0',
  };
  const started = await backend.fetch(`${backend.url}/storage/v1/upload/resumable`, {
    method: 'POST',
    headers: {
      ...headers,
      'Upload-Length': String(data.length),
      'Upload-Metadata': `bucketName ${base64('rider-photos')},objectName ${base64(name)},contentType ${base64('image/jpeg')}`,
    },
  });
  const address = started.headers.get('location')!;
  const send = (offset: number, end: number) =>
    backend.fetch(address, {
      method: 'PATCH',
      headers: {
        ...headers,
        'Upload-Offset': String(offset),
        'Content-Type': 'application/offset+octet-stream',
      },
      body: data.subarray(offset, end),
    });
  // The bytes of the next request arrive but its answer does not, as when a phone loses its
  // connection.
  backend.trouble.add('lost', 1);
  await expect(send(0, 60_000)).rejects.toThrow('fetch failed');
  // The server already holds 60,000 bytes, so a piece that starts at 0 conflicts. The client has
  // to ask for the offset with HEAD and go on from there.
  expect((await send(0, 60_000)).status).toBe(409);
  const state = await backend.fetch(address, { method: 'HEAD', headers });
  expect(state.headers.get('upload-offset')).toBe('60000');
  // The last piece arrives, and then the object can't be stored: nothing is lost or promised.
  const accept = (type: string) =>
    backend.db.query('update storage.buckets set allowed_mime_types = $1', [[type]]);
  // The update has no `where`, so it changes the allowed types of every bucket.
  await accept('image/png');
  expect((await send(60_000, data.length)).status).toBe(400);
  expect((await backend.fetch(address, { headers })).status).toBe(400);
  await accept('image/jpeg');
  const finished = await backend.fetch(address, { method: 'HEAD', headers });
  // The full length is kept although storing was refused, so no piece has to be sent again before
  // the download below succeeds.
  expect(finished.headers.get('upload-offset')).toBe(String(data.length));
  await backend.runUpkeep();
  const stored = await maria.client.storage.from('rider-photos').download(name);
  expect(Buffer.from(await stored.data!.arrayBuffer()).equals(data)).toBe(true);
});

test('a player gets the part of a film that it asks for, also across the pieces that came', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'velq-files-'));
  try {
    // Both stores must behave alike, so they go through the same reads.
    for (const files of [memoryFiles(), folderFiles(folder)]) {
      const parts = ['begin', 'middle', 'end'].map((part) => Buffer.from(part));
      await files.append('film', Readable.from(parts));
      // `end` is exclusive. The pieces are 5, 6 and 3 bytes long, so 4 to 12 takes the last letter
      // of `begin`, all of `middle` and the first of `end`, while 14 to 14 is empty.
      const read = async (start: number, end: number) => {
        const found: Uint8Array[] = [];
        for await (const piece of files.read('film', start, end)) found.push(piece);
        return Buffer.concat(found).toString();
      };
      expect(await Promise.all([read(0, 14), read(4, 12), read(6, 7), read(14, 14)])).toEqual([
        'beginmiddleend',
        'nmiddlee',
        'i',
        '',
      ]);
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
});

test.each<[string, string, string | undefined]>([
  ['GET', 'object/public/rider-photos/%zz', undefined],
  ['GET', 'object/public/rider-photos/%00', undefined],
  ['POST', 'object/list/rider-photos', '{"prefix": "", "limit": -1}'],
  ['POST', 'object/list/rider-photos', ' '.repeat(2_000_000)],
  [
    'POST',
    'object/sign/rider-photos',
    JSON.stringify({ expiresIn: 60, paths: Array(201).fill('a') }),
  ],
])('%s %s refuses what makes no sense', async (method, address, body) => {
  const response = await backend.fetch(`${backend.url}/storage/v1/${address}`, { method, body });
  expect(response.status).toBe(400);
});
