/*
 * Freezes rides into upload snapshots, sends them to the test backend and checks what becomes of
 * them. A ride passes from ride through freeze to begin, which opens the upload, and then to put
 * for each chunk; the last chunk that was missing publishes it. The other tests start from a
 * published ride and look at deletion, motorcycles, experience and the link to an event. Backend
 * and riders are shared, and rides get random ids, so that tests don't meet each other's.
 */
import type { LocalSession } from '@/lib/db/localSession';
import { randomUuid, sha256 } from '@/lib/platform/crypto';
import { buildUploadSnapshot, type UploadSnapshot } from '@/lib/sync/uploadSnapshot';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { pointAt } from '@/test/trackPoints';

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
 * Belongs to Maria unless the changes say otherwise, and they come last so that they win over any
 * default.
 */
function ride(changes: Partial<LocalSession> = {}): LocalSession {
  return {
    id: randomUuid(),
    ownerId: maria.id,
    recordingContext: { kind: 'personal' },
    motorcycleId: null,
    type: 'enduro',
    startedAt: '2026-05-02T07:00:00.000Z',
    finishedAt: '2026-05-02T09:00:00.000Z',
    durationSec: 7200,
    distanceM: 50_000.4,
    maxSpeedKmh: 61.5,
    avgSpeedKmh: 25,
    elevationGainM: 300,
    synced: false,
    ...changes,
  };
}

const track = (count: number) => Array.from({ length: count }, (_, second) => pointAt(second));

/**
 * Each call makes a new upload id, so freezing one ride twice gives two uploads. With the default
 * of no points there are no chunks to wait for, and begin alone publishes the ride.
 */
const freeze = (session: LocalSession, count = 0) =>
  buildUploadSnapshot(session, track(count), randomUuid(), sha256);

/**
 * The changes replace single arguments after the snapshot has filled them in, which lets a test
 * send a wrong digest or owner with everything else right.
 */
function begin(snapshot: UploadSnapshot, rider = maria, changes: object = {}) {
  return rider.client.rpc('session_upload_begin_v2', {
    p_expected_owner: rider.id,
    p_upload_id: snapshot.uploadId,
    p_manifest_text: snapshot.manifestText,
    p_manifest_sha256: snapshot.manifestSha256,
    ...changes,
  });
}

/**
 * Sends as Maria whatever the snapshot. The index must be one of the snapshot's chunks, or reading
 * the payload throws before anything is sent.
 */
function put(snapshot: UploadSnapshot, index: number, changes: object = {}) {
  const chunk = snapshot.chunks[index]!;
  return maria.client.rpc('session_upload_put_chunk_v2', {
    p_expected_owner: maria.id,
    p_upload_id: snapshot.uploadId,
    p_chunk_index: index,
    p_payload_text: chunk.payloadText,
    p_sha256: chunk.sha256,
    ...changes,
  });
}

/** A ride on the server, without any points. */
async function uploaded(session = ride()): Promise<string> {
  expect((await begin(await freeze(session))).data.status).toBe('published');
  return session.id;
}

test('a ride appears whole with its last chunk, in whatever order and however often they come', async () => {
  const session = ride();
  // Chunks hold 500 points, so 1001 points make three: 500, 500 and a last one with a single
  // point.
  const snapshot = await freeze(session, 1001);
  expect((await begin(snapshot)).data.status).toBe('receiving');
  expect((await put(snapshot, 2)).data.status).toBe('receiving');
  expect((await put(snapshot, 2)).data.status).toBe('receiving');
  // Asks for one chunk after number 0. That is number 1, which hasn't been sent yet, and the
  // cursor names it as the place to go on from.
  const status = await maria.client.rpc('session_upload_status_v2', {
    p_expected_owner: maria.id,
    p_upload_id: snapshot.uploadId,
    p_after_chunk: 0,
    p_limit: 1,
  });
  expect(status.data).toMatchObject({ chunks: [{ index: 1, status: 'missing' }], next_cursor: 1 });
  await put(snapshot, 0);
  // With two of three chunks stored the ride isn't visible even to its owner, so nobody can read a
  // part of it.
  expect((await maria.client.from('sessions').select('id').eq('id', session.id)).data).toEqual([]);
  expect((await put(snapshot, 1)).data).toMatchObject({
    status: 'published',
    receipt: { point_count: 1001, result_status: 'completed' },
  });
  // Beginning again after the end is no error, so a phone that missed the last answer can simply
  // repeat itself.
  expect((await begin(snapshot)).data.status).toBe('published');

  // The exact count covers every row that matches, while the limit keeps the rows themselves from
  // being sent.
  const points = maria.client.from('track_points').select('recorded_at', { count: 'exact' });
  expect((await points.eq('session_id', session.id).limit(1)).count).toBe(1001);
  const list = 'distance_m, track_points(lat)';
  const read = (rider: TestRider) =>
    rider.client
      .from('sessions')
      .select(list)
      .eq('id', session.id)
      .limit(1, { referencedTable: 'track_points' });
  // The ride was measured as 50000.4 metres and is stored in whole ones. Oleg gets an empty list
  // below, not an error.
  expect((await read(maria)).data).toEqual([{ distance_m: 50_000, track_points: [{ lat: 54.9 }] }]);
  expect((await read(oleg)).data).toEqual([]);
});

test('a ride of ten hours is published within a request', async () => {
  const snapshot = await freeze(ride(), 36_000);
  await begin(snapshot);
  // A point for each second of ten hours makes 36000, or 72 chunks. Numbers 0 to 70 go first, so
  // that what is measured is the last one, with the publishing it sets off.
  for (let index = 0; index < 71; index += 1) await put(snapshot, index);
  // The time of the processor: that of the clock would tell how busy the machine is.
  const before = process.cpuUsage();
  expect((await put(snapshot, 71)).data.status).toBe('published');
  const { user, system } = process.cpuUsage(before);
  // The usage is given in microseconds, so dividing by 1000 gives milliseconds, and the limit is
  // ten seconds of processor time.
  expect((user + system) / 1000).toBeLessThan(10_000);
});

test('refuses what does not fit its digests, its owner or its plan', async () => {
  const snapshot = await freeze(ride(), 501);
  const other = await freeze(ride(), 501);
  const endless = await freeze(ride({ distanceM: 1e12 }), 501);
  const changed = snapshot.manifestText.replace('"point_count":501', '"point_count":502');
  // The digest is made anew for the altered text. Otherwise the answer would be a mismatch of the
  // hash, and the check of the content would not be reached.
  const withText = async (text: string) =>
    begin(snapshot, maria, { p_manifest_text: text, p_manifest_sha256: await sha256(text) });
  // These are functions because their order matters. The put before any successful begin finds no
  // open upload. The seventh then opens it for Maria before Oleg tries the same one, and the last
  // three need it open. With 501 points there are chunks 0 and 1, so index 2 is out of range, and
  // the payload of chunk 1 doesn't belong to chunk 0.
  const refusals = [
    () => begin(snapshot, maria, { p_manifest_sha256: other.manifestSha256 }),
    () => withText('[]'),
    () => withText(changed),
    () => begin(endless),
    () => begin(snapshot, maria, { p_expected_owner: oleg.id }),
    () => put(snapshot, 0),
    () => begin(snapshot).then(() => begin(snapshot, oleg)),
    () => put(snapshot, 0, { p_chunk_index: 2 }),
    () => put(snapshot, 0, { p_sha256: other.manifestSha256 }),
    () => put(snapshot, 0, { p_payload_text: snapshot.chunks[1]!.payloadText }),
  ];
  const messages = [];
  for (const refusal of refusals) messages.push((await refusal()).error?.message);
  expect(messages).toEqual([
    'manifest_hash_mismatch',
    'protocol_mismatch',
    'invalid_chunk_plan',
    'invalid_manifest',
    'account_changed',
    'upload_not_receiving',
    'upload_conflict',
    'invalid_chunk_index',
    'chunk_conflict',
    'invalid_chunk',
  ]);
});

test('the two ways of uploading never mix for one ride', async () => {
  const row = (id: string) => ({
    id,
    profile_id: maria.id,
    type: 'free',
    started_at: '2026-05-02T07:00:00Z',
    status: 'recording',
    sync_state: 'upload_pending',
  });
  const byTables = ride();
  // Writing the row directly makes the ride one of the older way, and begin then refuses its id.
  // Below it is the reverse: a ride published from a snapshot refuses the direct write.
  expect((await maria.client.from('sessions').upsert(row(byTables.id))).error).toBeNull();
  expect((await begin(await freeze(byTables))).error).toMatchObject({
    code: 'P0001',
    message: 'legacy_session',
  });
  const frozen = await uploaded();
  expect((await maria.client.from('sessions').upsert(row(frozen))).error?.message).toBe(
    'session_protocol_locked',
  );
});

test('a motorcycle that is deleted takes no ride with it, whichever way the ride came', async () => {
  const { rows } = await backend.db.query<{ id: string }>(
    `insert into public.motorcycles (profile_id, brand, model) values ($1, 'KTM', '300 EXC')
     returning id`,
    [maria.id],
  );
  const motorcycleId = rows[0]!.id;
  const frozen = await uploaded(ride({ motorcycleId }));
  const sent = { id: randomUuid(), motorcycle_id: motorcycleId, status: 'completed' };
  const byTables = await maria.client.from('sessions').insert({
    ...sent,
    profile_id: maria.id,
    type: 'free',
    started_at: '2026-05-02T07:00:00Z',
    sync_state: 'upload_complete',
  });
  expect(byTables.error).toBeNull();
  // The query sets no order. It needs none, as both rows are expected to be alike each time.
  const read = async () => {
    const rides = maria.client.from('sessions').select('motorcycle_id');
    return (await rides.in('id', [frozen, sent.id])).data;
  };
  expect(await read()).toEqual([{ motorcycle_id: motorcycleId }, { motorcycle_id: motorcycleId }]);

  // As a function of the server does it for the rider who asked.
  await backend.db.transaction(async (tx) => {
    // The claims hold for this transaction alone, through the last argument of set_config, so
    // later queries don't run in Maria's name.
    const claims = JSON.stringify({ sub: maria.id, role: 'authenticated' });
    await tx.query(`select set_config('request.jwt.claims', $1, true)`, [claims]);
    await tx.query('delete from public.motorcycles where id = $1', [motorcycleId]);
  });
  expect(await read()).toEqual([{ motorcycle_id: null }, { motorcycle_id: null }]);
  // A ride may still arrive that names the deleted motorcycle, for example from a phone that was
  // offline, and it is published all the same.
  await uploaded(ride({ motorcycleId }));
});

test('a deleted ride stays away, also one that never arrived', async () => {
  const known = ride();
  await uploaded(known);
  // The second ride was never sent. Its deletion is recorded too, so a late upload of it is
  // refused like that of the known one.
  for (const session of [known, ride()]) {
    const erase = () => maria.client.rpc('delete_own_session', { p_session_id: session.id });
    const first = (await erase()).data;
    expect(first).toEqual({ session_id: session.id, deleted_at: expect.any(String) });
    // Deleting again returns the first answer with its first time, so a repeated request moves
    // nothing.
    expect((await erase()).data).toEqual(first);
    expect((await begin(await freeze(session))).error?.message).toBe('session_deleted');
  }
  // Oleg deletes a ride of Maria's by its id. That is noted under his name only: she still has
  // just the two deletions of her own.
  await oleg.client.rpc('delete_own_session', { p_session_id: await uploaded() });
  expect((await oleg.client.from('session_deletions').select()).data).toHaveLength(1);
  expect((await maria.client.from('session_deletions').select()).data).toHaveLength(2);
});

test('experience is granted once, badges when they are due', async () => {
  const rider = await backend.createRider('Ира');
  const xp = async () => (await rider.client.from('profiles').select('xp').single()).data?.xp;
  const session = ride({ ownerId: rider.id });
  // Neither upload may give experience: the first still waits for its one chunk, and the second
  // was built from a ride of Maria's.
  await begin(await freeze(session, 1), rider);
  const snapshot = await freeze(ride(), 0);
  await begin(snapshot, rider);
  expect(await xp()).toBe(0);
  // The id can be used here because the unfinished upload has left no ride under it.
  await backend.db.query(
    `insert into public.sessions (id, profile_id, type, started_at, distance_m, duration_sec, status, sync_state)
     values ($1, $2, 'free', now(), 20500, 1200, 'completed', 'upload_complete')`,
    [session.id, rider.id],
  );
  const award = () => rider.client.rpc('award_session_xp', { target_session_id: session.id });
  // The items are awaited from left to right, so the experience is read after both awards. It is
  // 32 and not 64: the second call repeats the answer without adding.
  expect([(await award()).data, (await award()).data, await xp()]).toEqual([32, 32, 32]);
  expect(
    (await maria.client.rpc('award_session_xp', { target_session_id: session.id })).error,
  ).toMatchObject({ message: 'session_not_found' });
  const badges = await rider.client.rpc('refresh_profile_badges', { target_profile_id: rider.id });
  expect(badges.data).toMatchObject([{ id: 'rides-1' }]);
});

test('a ride’s event is set once for each command, and only from its latest revision', async () => {
  const race = { kind: 'race', id: 'spring-2026', title: 'Весенний эндуро', date: '2026-05-02' };
  await backend.db.query(
    'insert into private.recording_targets (kind, id, title, date) values ($1, $2, $3, $4)',
    [race.kind, race.id, race.title, race.date],
  );
  const id = await uploaded();
  // A fresh command is made unless one is passed. Passing the same one again stands for a phone
  // that repeats a request.
  const set = (target: object | null, revision: number, command = randomUuid(), session = id) =>
    maria.client.rpc('session_event_link_set', {
      p_session_id: session,
      p_target: target,
      p_expected_revision: revision,
      p_command_id: command,
      p_expected_owner: maria.id,
    });
  const read = async () => {
    // The second id belongs to no ride and is left out of the answer, which is why one entry is
    // expected below.
    const answer = await maria.client.rpc('session_event_links_read', {
      p_session_ids: [id, randomUuid()],
      p_expected_owner: maria.id,
    });
    return answer.data;
  };

  const untouched = {
    sessionId: id,
    revision: 0,
    initialized: false,
    target: null,
    unavailable: false,
  };
  expect(await read()).toEqual([untouched]);
  const command = randomUuid();
  const linked = { ...untouched, revision: 1, initialized: true, target: race };
  expect((await set(race, 0, command)).data).toEqual(linked);
  // The repeated command gets its first answer although revision 0 has passed. A new command from
  // revision 0 changes nothing and is told the current state, as data and not as an error.
  expect((await set(race, 0, command)).data).toEqual(linked);
  expect((await set(null, 0)).data).toEqual({ conflict: true, current: linked });

  await backend.db.query('update private.recording_targets set removed_at = now()');
  // Removing the race leaves the link at revision 1. It is merely read without its target and
  // marked as unavailable.
  expect(await read()).toEqual([{ ...linked, target: null, unavailable: true }]);
  // All four are refused and change nothing, so they may run together, and Promise.all keeps their
  // answers in this order.
  const refused = [
    set(race, 1),
    set({ ...race, id: 'other' }, 1),
    set({ kind: 'personal' }, 1),
    set(race, 0, randomUuid(), randomUuid()),
  ];
  expect((await Promise.all(refused)).map(({ error }) => error?.message)).toEqual([
    'recording_target_deleted',
    'recording_target_unavailable',
    'invalid_recording_context',
    'session_not_uploaded',
  ]);
  // Revision 1 is still the latest after the refusals. Clearing the link works though its race is
  // gone, and makes revision 2.
  expect((await set(null, 1)).data).toMatchObject({
    revision: 2,
    target: null,
    unavailable: false,
  });
});
