/*
 * Sets pairs of database requests against each other on real Postgres connections and checks what
 * each one gets. The connections are opened once and shared by the tests, which run in turn: two
 * carry the rival requests, and a third looks at the lock table. In a usual race the first request
 * leaves its transaction open, the second starts, and the first commits once the second is stuck
 * on a lock or done, so the order does not hang on timing. Data outlives the test that wrote it,
 * hence the fresh ids and the clearing of tables. A shared connection has to be out of its
 * transaction before the next test uses it.
 */
import assert from 'node:assert/strict';
import { createHash, randomUUID } from 'node:crypto';
import { after, before, test } from 'node:test';
import { setTimeout as wait } from 'node:timers/promises';

import type { Client } from 'pg';

import { startHostedProject, type HostedProject } from './project';

/*
 * What two requests do to each other at the same moment. The local backend has a single connection,
 * where such things never happen.
 */

const RIDER = '5eed0000-0000-4000-8000-000000000001';

let project: HostedProject;
let first: Client;
let second: Client;
/**
 * Kept apart from the two rivals because a client runs its queries one after another: a look at
 * the locks sent through a blocked client would itself wait behind the blocked query.
 */
let watcher: Client;
before(async () => {
  project = await startHostedProject();
  first = await project.connect();
  second = await project.connect();
  watcher = await project.connect();
});
// When the start fails, project is still undefined, and startHostedProject has by then stopped its
// own server.
after(() => project?.stop());

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

/** Calls a function as this rider, in a transaction that stays open. */
async function callAs(
  rider: string,
  client: Client,
  name: string,
  ...values: unknown[]
): Promise<unknown> {
  // The caller has to end this transaction, also when the call fails: after an error Postgres
  // refuses further statements on the connection until a rollback.
  await client.query('begin');
  // The third argument, true, limits both settings to the transaction. After commit or rollback
  // the connection has its own role again, which is why the tests can then read and write private
  // tables directly.
  await client.query(
    `select set_config('request.jwt.claims', $1, true), set_config('role', 'authenticated', true)`,
    [JSON.stringify({ sub: rider, role: 'authenticated' })],
  );
  // Three values give "$1, $2, $3"; no values give an empty list, as for
  // chat_request_account_deletion. The function name goes into the SQL as it is, so it has to be a
  // literal from this code.
  const places = values.map((_, index) => `$${index + 1}`).join(', ');
  const { rows } = await client.query<{ answer: unknown }>(
    `select public.${name}(${places}) as answer`,
    values,
  );
  return rows[0]?.answer;
}

const call = callAs.bind(null, RIDER);

/**
 * True while the server process behind this client has asked for a lock it has not been granted.
 * The cast is there because the typings of pg do not show processID. The select names no columns,
 * since the row count is enough.
 */
async function isWaiting(client: Client): Promise<boolean> {
  const { rowCount } = await watcher.query(`select from pg_locks where pid = $1 and not granted`, [
    (client as unknown as { processID: number }).processID,
  ]);
  return rowCount! > 0;
}

/** The second request comes while the first is under way; each answers or fails by itself. */
async function atOnce(
  one: (client: Client) => Promise<unknown>,
  other: (client: Client) => Promise<unknown>,
): Promise<unknown[]> {
  // Finishes its work but not its transaction, so whatever it has locked stays locked and its
  // changes stay unseen by the second connection. If it fails, the race ends here with that error
  // and the first client still needs a rollback.
  const answer = await one(first);
  // Started without await, as it may block until the first commits. It ends its own transaction
  // either way, and a failure becomes its message, so tests compare the second entry with texts
  // such as 'revision_conflict'.
  const later = other(second).then(
    (result) => second.query('commit').then(() => result),
    (error: Error) => second.query('rollback').then(() => error.message),
  );
  let isDone = false;
  void later.then(() => (isDone = true));
  // Committing earlier could let the first finish before the second has reached the lock, and then
  // nothing would overlap. The isDone flag ends the loop for a request that never has to wait.
  while (!isDone && !(await isWaiting(second))) await wait(5);
  await first.query('commit');
  return [answer, await later];
}

function newRide() {
  const [id, upload] = [randomUUID(), randomUUID()];
  // Months count from zero in Date.UTC, so 4 is May and the point falls on 2026-05-02T07:00Z, the
  // same moment as started_at. The text is plain ASCII, so its length below is also its length in
  // bytes.
  const payload = JSON.stringify([[0, Date.UTC(2026, 4, 2, 7), 54.9, 38.2, 150, 36, 0, 5, false]]);
  // Serialized once and kept as text, because begin sends both this string and its hash; a second
  // serialization would have to match it to the byte.
  const manifest = JSON.stringify({
    protocol: 2,
    encoding: 'velq-session-chunks-1',
    session_id: id,
    upload_id: upload,
    point_count: 1,
    chunk_count: 1,
    expected_unique_timestamps: 1,
    chunks: [
      {
        index: 0,
        first_point_index: 0,
        point_count: 1,
        byte_length: payload.length,
        sha256: sha256(payload),
      },
    ],
    metadata: {
      type: 'enduro',
      started_at: '2026-05-02T07:00:00Z',
      finished_at: '2026-05-02T07:00:01Z',
      duration_sec: 1,
      distance_m: 0,
      max_speed_kmh: null,
      avg_speed_kmh: null,
      elevation_gain_m: 0,
      motorcycle_id: null,
      recording_context: { kind: 'personal' },
    },
  });
  return {
    begin: (client: Client) =>
      call(client, 'session_upload_begin_v2', RIDER, upload, manifest, sha256(manifest)),
    put: (client: Client) =>
      call(client, 'session_upload_put_chunk_v2', RIDER, upload, 0, payload, sha256(payload)),
    remove: (client: Client) => call(client, 'delete_own_session', id),
    // Runs on the first client under its own role, so that client must not be inside a failed
    // transaction.
    async isPublished() {
      const { rowCount } = await first.query('select from public.sessions where id = $1', [id]);
      return rowCount === 1;
    },
  };
}

test('a ride that is deleted while its upload begins, or ends, stays deleted', async () => {
  const begun = newRide();
  await atOnce(begun.begin, begun.remove);
  // The chunk has to be refused whatever the begun upload answered. The refusal leaves the
  // transaction of the first client broken, hence the rollback before isPublished can query.
  await assert.rejects(begun.put(first), /upload_not_receiving/);
  await first.query('rollback');
  assert.equal(await begun.isPublished(), false);

  const ended = newRide();
  // The beginning is committed beforehand, so that only the end of the upload meets the deletion.
  // The ride has a single chunk, so putting it is what completes the upload.
  await ended.begin(first);
  await first.query('commit');
  await atOnce(ended.put, ended.remove);
  assert.equal(await ended.isPublished(), false);

  const removed = newRide();
  // Here the deletion comes first, for a ride the server has not yet heard of. It still has to be
  // remembered, or the upload that follows would bring the ride to life.
  assert.equal((await atOnce(removed.remove, removed.begin))[1], 'session_deleted');
});

test('the same upload begun twice is one upload', async () => {
  const ride = newRide();
  const [one, other] = await atOnce(ride.begin, ride.begin);
  // The repeated begin gets the same answer instead of an error, so a client may send it again
  // without knowing whether the first one arrived. The repeated put below must not spoil the
  // publication either.
  assert.deepEqual(other, one);
  await atOnce(ride.put, ride.put);
  assert.equal(await ride.isPublished(), true);
});

test('the map audience set twice is the later one', async () => {
  // Takes the audience first and the client later, because atOnce decides which connection a
  // request runs on. Most builders below have the same shape.
  const set = (audience: string) => (client: Client) =>
    call(client, 'geo_set_audience', audience, RIDER);
  const [, later] = await atOnce(set('everyone'), set('friends'));
  // Reads the whole table without a filter: the second call has to leave one row in all, not one
  // row beside the earlier one.
  const { rows } = await first.query('select id, audience from private.geo_sessions');
  assert.deepEqual(rows, [{ id: (later as { id: string }).id, audience: 'friends' }]);
});

test('an outing published or changed twice at the same moment', async () => {
  const id = randomUUID();
  // The revision is the one the phone last saw, or null for an outing that is new. The first pair
  // creates revision 1; of the next two, which both send 1, 'Болота' moves it on and 'Горы' comes
  // too late.
  const save = (title: string, revision: number | null) => (client: Client) =>
    call(client, 'social_save_event_v2', id, JSON.stringify(outing(title)), revision);
  const [one, other] = await atOnce(save('Пески', null), save('Пески', null));
  assert.deepEqual(other, one);
  // Two phones with the same revision before them: the later one has to look again.
  const [changed, late] = await atOnce(save('Болота', 1), save('Горы', 1));
  assert.equal((changed as { title: string }).title, 'Болота');
  assert.equal(late, 'revision_conflict');
});

/**
 * A complete, valid outing in which only the title varies. The start lies in the year 2999, so it
 * remains in the future whenever the tests run.
 */
function outing(title: string) {
  return {
    title,
    kind: 'ride',
    audience: 'everyone',
    region: 'Ленинградская область',
    city: 'Токсово',
    meeting_area: 'Карьер',
    discipline: 'enduro',
    experiences: ['beginner'],
    pace: 'Спокойный',
    terrain: 'Песок',
    starts_at: '2999-06-05T07:00:00Z',
    duration_minutes: 120,
  };
}

test('two riders who ask each other at the same moment are friends', async () => {
  // Picks two riders with no friendship at all, since one left by seed data or another test would
  // change the expected states.
  const { rows } = await first.query<{ id: string }>(
    `select p.id from public.profiles p where not exists (
       select from public.friendships where p.id in (user_low, user_high)) limit 2`,
  );
  const [one, other] = rows.map(({ id }) => id) as [string, string];
  const answers = await atOnce(
    (client) => callAs(one, client, 'rider_connection', other, 'request', one),
    (client) => callAs(other, client, 'rider_connection', one, 'request', other),
  );
  // The first request sees nobody asking and stays 'pending'. The second has to notice the first
  // and turn into a consent; if both overlooked each other, both would answer 'pending'.
  assert.deepEqual(
    answers.map((state) => (state as { friendship: string }).friendship),
    ['pending', 'accepted'],
  );
});

test('a club that changes hands while its new owner leaves has one owner all the same', async () => {
  const { rows } = await first.query<{ id: string }>(
    'select id from public.profiles where id <> $1 limit 1',
    [RIDER],
  );
  const member = rows[0]!.id;
  // The random id is made when the command runs, not when it is built, so every run counts as a
  // new command and not as a repeat.
  const command =
    (rider: string, club: string, action: string, input: object) => (client: Client) =>
      callAs(rider, client, 'club_command', randomUUID(), club, action, input, rider);
  // Writes the club straight into the tables, with RIDER as owner and one plain member. Each order
  // of the race gets a club of its own, because the first race changes who belongs to it.
  const createClub = async () => {
    const club = randomUUID();
    await first.query(
      `insert into private.clubs (id, name, discipline, admission) values ($1, 'Пески', 'mx', 'invite')`,
      [club],
    );
    await first.query(
      `insert into private.club_members values ($1, $2, 'owner'), ($1, $3, 'member')`,
      [club, RIDER, member],
    );
    return {
      transfer: command(RIDER, club, 'transfer', { peer: member }),
      leave: command(member, club, 'leave', {}),
    };
  };
  const handed = await createClub();
  // Once the transfer is committed, the member who wanted to leave is the owner and may not go. In
  // the opposite order below, the transfer finds that its peer is no longer a member. Either way
  // the club keeps one owner.
  assert.equal((await atOnce(handed.transfer, handed.leave))[1], 'transfer_owner_first');
  const left = await createClub();
  assert.equal((await atOnce(left.leave, left.transfer))[1], 'club_members_changed');
});

test('a search for company that two phones begin at the same moment is one', async () => {
  const place = JSON.stringify({ latitude: 60.1, longitude: 30.2, audience: 'everyone' });
  const start = (command: string) => (client: Client) =>
    call(client, 'ride_search_mutate', command, 'start', place, null, RIDER);
  // Both phones send the same command id, which makes the second a repeat with the same answer. In
  // the last race the second id is new, so it counts as another start and collides with the search
  // already there.
  const command = randomUUID();
  const [one, other] = await atOnce(start(command), start(command));
  assert.deepEqual(other, one);
  assert.equal((await atOnce(start(command), start(randomUUID())))[1], 'revision_conflict');
});

test('two riders who write at the same moment have one conversation without gaps', async () => {
  const { rows } = await first.query<{ id: string }>(
    'select id from public.profiles where id <> $1 order by id desc limit 1',
    [RIDER],
  );
  const peer = rows[0]!.id;
  // Sets the accepted terms for both riders, overwriting what earlier tests may have stored.
  await first.query(
    `insert into private.community_members (profile_id, terms_version)
     select unnest($1::uuid[]), '2026-09-06' on conflict (profile_id) do update
       set terms_version = excluded.terms_version`,
    [[RIDER, peer]],
  );
  const write = (rider: string, to: string, id: string) => (client: Client) =>
    callAs(rider, client, 'dm_send', to, id, 'Едем?', rider);
  // Neither has written before, so both requests want to create the conversation. Equal answers
  // mean that the second joined the one made by the first.
  const [hers, his] = await atOnce(
    write(RIDER, peer, randomUUID()),
    write(peer, RIDER, randomUUID()),
  );
  assert.deepEqual(his, hers);
  // The same message from two flushes of one phone.
  const id = randomUUID();
  // Both carry one message id and must be stored once. With the two first letters that makes three
  // messages, numbered 1, 2, 3: a duplicate would add a 4, and a number spent on a dropped repeat
  // would leave a gap.
  const [one, other] = await atOnce(write(RIDER, peer, id), write(RIDER, peer, id));
  assert.deepEqual(other, one);
  const chat = (hers as { conversation_id: string }).conversation_id;
  const messages = await first.query<{ seq: number }>(
    'select seq from public.dm_messages where conversation_id = $1 order by seq',
    [chat],
  );
  assert.deepEqual(
    messages.rows.map(({ seq }) => seq),
    [1, 2, 3],
  );

  const react = (rider: string, emoji: string) => (client: Client) =>
    callAs(rider, client, 'messenger_react', 'direct', chat, id, emoji, true, rider);
  // The later reaction has to be added to the earlier one: had it started from the message as it
  // was before, one of the two would be lost.
  const [, reacted] = await atOnce(react(RIDER, '🔥'), react(peer, '👍'));
  assert.equal((reacted as { reactions: unknown[] }).reactions.length, 2);
});

test('an account that is deleted while a friend writes to it steps aside for the friend', async () => {
  // Takes the second rider from the end, not the last one, who already has a conversation with
  // RIDER from the test before. This rider is gone when the test is over.
  const { rows } = await first.query<{ id: string }>(
    'select id from public.profiles where id <> $1 order by id desc offset 1 limit 1',
    [RIDER],
  );
  const leaving = rows[0]!.id;
  await first.query(
    `insert into private.community_members (profile_id, terms_version)
     select unnest($1::uuid[]), terms_version from private.community_settings on conflict do nothing`,
    [[RIDER, leaving]],
  );
  const write = () => call(first, 'dm_send', leaving, randomUUID(), 'Едем?', RIDER);
  const { conversation_id: chat } = (await write()) as { conversation_id: string };
  await first.query('commit');
  await first.query(`update public.dm_conversations set status = 'accepted' where id = $1`, [chat]);

  await first.query('begin');
  // Holds the conversation before the deletion starts, so the deletion is sure to stop at this row
  // with its earlier locks already taken. The loop below relies on that: it has no other end than
  // the deletion waiting.
  await first.query('select from public.dm_conversations where id = $1 for update', [chat]);
  const deletion = callAs(leaving, second, 'chat_request_account_deletion');
  while (!(await isWaiting(second))) await wait(5);
  // The deletion waits for the conversation, and this for the account that is being deleted.
  await write();
  await first.query('commit');
  assert.match(String(await deletion), /^[0-9a-f-]{36}$/);
  await second.query('commit');
  const { rowCount } = await first.query('select from public.profiles where id = $1', [leaving]);
  assert.equal(rowCount, 0);
});

test('riders who open the group of an outing, and leave it, at the same moment', async () => {
  const eventId = randomUUID();
  await call(first, 'social_save_event_v2', eventId, JSON.stringify(outing('Пески')), null);
  await first.query('commit');
  const { rows } = await first.query<{ id: string }>(
    `insert into public.social_participations (event_id, profile_id, status)
     select $1, id, 'going' from public.profiles where id <> $2 limit 1 returning profile_id as id`,
    [eventId, RIDER],
  );
  const rider = rows[0]!.id;
  const command = (who: string, action: string, payload: object) => (client: Client) =>
    callAs(who, client, 'recording_group', action, JSON.stringify(payload), who);
  // The two commands have different ids, so equal group ids show that an outing has one group, not
  // that a command was repeated.
  const create = (who: string) => command(who, 'create', { commandId: randomUUID(), eventId });
  const [one, other] = (await atOnce(create(RIDER), create(rider))) as { id: string }[];
  assert.equal(other!.id, one!.id);

  const groupId = one!.id;
  // Puts the second rider into the group by hand, so that there are two members who can leave.
  await first.query('insert into private.recording_members values ($1, $2)', [groupId, rider]);
  // Until the first commits, the second still sees the other as a member. Without waiting, each
  // would leave the group to the other, and it would remain with nobody in it.
  await atOnce(command(RIDER, 'leave', { groupId }), command(rider, 'leave', { groupId }));
  const { rowCount } = await first.query('select from private.recording_groups where id = $1', [
    groupId,
  ]);
  assert.equal(rowCount, 0);
});

test('whoever is sent away or blocked at the moment of coming is out', async () => {
  const [event, groupId] = [randomUUID(), randomUUID()];
  await call(first, 'social_save_event_v2', event, JSON.stringify(outing('Дюны')), null);
  await first.query('commit');
  const { rows } = await first.query<{ id: string }>(
    'select id from public.profiles where id <> $1 order by id limit 1',
    [RIDER],
  );
  const rider = rows[0]!.id;
  const go = (client: Client) => callAs(rider, client, 'calendar_set_going', 'event', event, true);
  const sendAway = (client: Client) =>
    call(client, 'social_remove_participant', event, rider, RIDER);
  const connect = (action: string) => (client: Client) =>
    call(client, 'rider_connection', rider, action, RIDER);
  const ride = (client: Client) =>
    callAs(rider, client, 'recording_invitations', 'accept', JSON.stringify({ groupId }), rider);
  const callForHelp = (client: Client) =>
    callAs(
      rider,
      client,
      'recording_group',
      'sos',
      JSON.stringify({ groupId, commandId: randomUUID() }),
      rider,
    );
  /** What the rider still has of the outing. */
  const left = async () => {
    // Gives 'company' for a place in the outing and 'group' for membership of its recording group,
    // so an empty list means the rider is out of both.
    const { rows: found } = await first.query<{ what: string }>(
      `select 'company' as what from public.social_participations
         where event_id = $1 and profile_id = $2 and status = 'going'
       union all
       select 'group' from private.recording_members where group_id = $3 and profile_id = $2`,
      [event, rider, groupId],
    );
    return found.map(({ what }) => what);
  };
  // Returns to the starting point between races: no removals, no blocks, and the rider going
  // again. Without it the result of one race would decide the next.
  const isWelcomeAgain = async () => {
    await first.query('delete from private.event_removals');
    await first.query('delete from public.rider_blocks');
    await go(first);
    await first.query('commit');
  };

  // Both ways of putting a rider out are tried in both orders. If the end comes first, coming is
  // 'forbidden'; if coming is first, the end still has to see it and undo it.
  for (const end of [sendAway, connect('block')]) {
    await isWelcomeAgain();
    assert.equal((await atOnce(end, go))[1], 'forbidden');
    assert.deepEqual(await left(), []);
    await isWelcomeAgain();
    await atOnce(go, end);
    assert.deepEqual(await left(), []);
  }

  await first.query('insert into private.recording_groups values ($1, $2)', [groupId, event]);
  await first.query('insert into private.recording_members values ($1, $2)', [groupId, RIDER]);
  // Called before each race over an invitation, as the rider needs one to accept.
  const invite = () =>
    first.query('insert into private.recording_invitations values ($1, $2, $3)', [
      groupId,
      rider,
      RIDER,
    ]);
  await isWelcomeAgain();
  await invite();
  assert.equal((await atOnce(sendAway, ride))[1], 'group_unavailable');
  assert.deepEqual(await left(), []);
  await isWelcomeAgain();
  await invite();
  await atOnce(ride, sendAway);
  assert.deepEqual(await left(), []);

  await isWelcomeAgain();
  await first.query('insert into private.recording_members values ($1, $2)', [groupId, rider]);
  // A rider who has called for help before being sent away loses the place in the outing but stays
  // in the group, hence the single 'group'.
  await atOnce(callForHelp, sendAway);
  assert.deepEqual(await left(), ['group']);
});

test('an answer to an invitation and whatever else happens to the rider wait for each other', async () => {
  const { rows } = await first.query<{ id: string }>(
    'select id from public.profiles where id <> $1 order by id limit 1',
    [RIDER],
  );
  const rider = rows[0]!.id;
  // Both shared clients are needed for the requests themselves, so the lock that holds them at the
  // start line belongs to another connection. It is closed with the others when the project stops.
  const third = await project.connect();
  const others = {
    sendAway: (event: string) => call(second, 'social_remove_participant', event, rider, RIDER),
    go: (event: string) => callAs(rider, second, 'calendar_set_going', 'event', event, true),
  };
  for (const [name, other] of Object.entries(others)) {
    const event = randomUUID();
    await call(first, 'social_save_event_v2', event, JSON.stringify(outing('Холмы')), null);
    await first.query('commit');
    await first.query('insert into public.social_event_invitations values ($1, $2)', [
      event,
      rider,
    ]);
    // Both begin, and go on at the same moment.
    await third.query('begin');
    await third.query('select from public.social_events where id = $1 for update', [event]);
    // Building the array already sends both requests; nothing awaits them until both are queued
    // behind the row held by the third connection.
    const requests = [
      [second, other(event)],
      [first, callAs(rider, first, 'social_decide_invitation', event, true, rider)],
    ] as const;
    // Each request commits or rolls back as soon as it is through. Waiting for both before ending
    // either would keep locks the other may need.
    const ends = requests.map(([client, request]) =>
      request.then(
        () => client.query('commit').then(() => 'done'),
        (error: Error) => client.query('rollback').then(() => error.message),
      ),
    );
    while (!((await isWaiting(first)) && (await isWaiting(second)))) await wait(5);
    await third.query('commit');
    const outcomes = await Promise.all(ends);
    // Who wins is left open, and a refusal is a fair outcome. Only the text Postgres gives when
    // two transactions wait for each other in a circle fails the test.
    assert.ok(!outcomes.includes('deadlock detected'), `${name}: ${outcomes.join()}`);
  }
});

test('two accounts of which one blocks the other can be deleted at the same moment', async () => {
  const { rows } = await first.query<{ id: string }>(
    `insert into auth.users (id, phone, phone_confirmed_at)
       values (gen_random_uuid(), '79060000003', now()), (gen_random_uuid(), '79060000004', now())
       returning id`,
  );
  const [blocker, blocked] = rows.map(({ id }) => id) as [string, string];
  await first.query('insert into public.rider_blocks (blocker_id, blocked_id) values ($1, $2)', [
    blocker,
    blocked,
  ]);
  // Both deletions touch the row that ties the two accounts together. The second has to answer
  // with an id; an error would arrive here as its message and not match the pattern.
  const leave = (rider: string) => (client: Client) =>
    callAs(rider, client, 'chat_request_account_deletion');
  const [, later] = await atOnce(leave(blocker), leave(blocked));
  assert.match(String(later), /^[0-9a-f-]{36}$/);
});

test('a first letter and a friendship at the same moment open the conversation', async () => {
  const { rows } = await first.query<{ id: string }>(
    `insert into auth.users (id, phone, phone_confirmed_at)
       values (gen_random_uuid(), '79060000001', now()), (gen_random_uuid(), '79060000002', now())
       returning id`,
  );
  const [one, other] = rows.map(({ id }) => id) as [string, string];
  await first.query(
    `insert into private.community_members (profile_id, terms_version)
       select unnest($1::uuid[]), terms_version from private.community_settings`,
    [[one, other]],
  );
  // The request is committed first, so that there is something to accept. Both rivals below then
  // act for the same rider, who sends the letter on one connection and accepts the friendship on
  // the other.
  await callAs(other, first, 'rider_connection', one, 'request', other);
  await first.query('commit');
  await atOnce(
    (client) => callAs(one, client, 'dm_send', other, randomUUID(), 'Привет', one),
    (client) => callAs(one, client, 'rider_connection', other, 'accept', one),
  );
  const { rows: talks } = await first.query(
    'select status from public.dm_conversations where requester_id = $1',
    [one],
  );
  // The letter was written before the friendship was committed, and the acceptance may not
  // overlook the letter. Otherwise two friends would be left with an unopened conversation.
  assert.deepEqual(talks, [{ status: 'accepted' }]);
});

test('a complaint that is sent twice at the same moment is one', async () => {
  const report = (client: Client) =>
    call(client, 'chat_report', 'profile', RIDER, 'other', 'Пишет гадости');
  const [one, other] = await atOnce(report, report);
  assert.equal(other, one);
});

test('a hundred riders who are confirmed at the same moment take the last six places', async () => {
  const [route, trip] = [randomUUID(), randomUUID()];
  const place = { label: 'Сосново', city: 'Сосново', searchArea: { cityId: '1', regionId: '1' } };
  const texts = { title: 'Леса', description: 'Маршрут по лесу', photos: [] };
  const profile = { ...texts, experience: 'Десять лет', areas: [place] };
  const terms = {
    ...texts,
    ...{ difficulty: 'beginner', included: 'Гид', excluded: '', cancellation: 'Бесплатно' },
    ...{ days: 1, max_party: 1, price_minor: 1, price_unit: 'person', price_period: 'trip' },
  };
  // The trip starts 9e8 ms from now, a little over ten days, and ends 1e7 ms later, under three
  // hours. Its capacity of 6 is what the hundred riders compete for.
  const plan = {
    ...{ program_id: route, place, meeting: 'У леса', capacity: 6, minimum: 1 },
    ...{ starts_at: new Date(Date.now() + 9e8), ends_at: new Date(Date.now() + 9.1e8) },
    timezone: 'Europe/Moscow',
  };
  await first.query('select private.save_guide_profile($1, $2, null)', [RIDER, profile]);
  await first.query('select private.guide_approve($1)', [RIDER]);
  await first.query('select private.save_program($1, $2, $3, null)', [RIDER, route, terms]);
  await first.query('select private.save_trip($1, $2, $3, null)', [RIDER, trip, plan]);
  await first.query(
    `insert into private.community_members (profile_id, terms_version)
       select $1, terms_version from private.community_settings
       on conflict (profile_id) do update set terms_version = excluded.terms_version`,
    [RIDER],
  );
  // Gives the phones 79050000001 to 79050000100. The prefix lets the next insert find just these
  // users; other tests here use numbers that begin with 7906.
  await first.query(
    `insert into auth.users (id, phone, phone_confirmed_at)
       select gen_random_uuid(), '7905' || lpad(n::text, 7, '0'), now() from generate_series(1, 100) n`,
  );
  const { rows } = await first.query<{ id: string }>(
    `insert into private.guide_applications
         (id, event_id, profile_id, status, party_size, rentals, note, total_minor)
       select gen_random_uuid(), $1, id, 'pending', 1, 0, '', 1 from auth.users where phone like '7905%'
       returning id`,
    [trip],
  );

  const waiting = rows.map(({ id }) => id);
  const outcomes: string[] = [];
  const confirmAll = async () => {
    const client = await project.connect();
    // All workers take from one shared list. Between pop and the next await no other worker can
    // run, so no application is handled twice, and a worker ends when the list is empty.
    for (let id = waiting.pop(); id; id = waiting.pop()) {
      const command = [randomUUID(), 'application_decide', id, { decision: 'confirm' }, 1, RIDER];
      const outcome = await call(client, 'guide_command', ...command).then(
        () => 'confirmed',
        (error: Error) => error.message,
      );
      await client.query(outcome === 'confirmed' ? 'commit' : 'rollback');
      outcomes.push(outcome);
    }
  };
  // Sixteen connections work through the hundred applications, so up to sixteen confirmations
  // overlap at a time.
  await Promise.all(Array.from({ length: 16 }, confirmAll));
  const count = (wanted: string) => outcomes.filter((outcome) => outcome === wanted).length;
  // Every application must end in one of these two ways: 6 + 94 = 100. A deadlock or any other
  // error would be missing from the sum.
  assert.deepEqual([count('confirmed'), count('insufficient_capacity')], [6, 94]);
  const { rows: taken } = await first.query('select private.places_used($1) as used', [trip]);
  assert.equal(taken[0].used, 6);
});

test('a listing that two phones publish at the same moment is one, and so is an edit of it', async () => {
  const id = randomUUID();
  const publish = (revision: number | null, title: string) => (client: Client) =>
    call(client, 'classifieds_publish', RIDER, id, revision, {
      kind: 'service',
      title,
      description: 'Сальники, втулки и масло',
      category: 'Подвеска',
      city: 'Клин',
      price: null,
      price_unit: '',
      photos: [],
      details: { pricing: 'diagnosis' },
    });
  const conflict = 'classifieds_revision_conflict';
  // The revision goes from null to 1, 2 and 3. A second request with the same content passes
  // although its revision is outdated by then, while one with another title is a conflict.
  const outcomes = [
    await atOnce(publish(null, 'Вилки'), publish(null, 'Вилки')),
    await atOnce(publish(1, 'Вилки за день'), publish(1, 'Вилки за вечер')),
    await atOnce(publish(2, 'Вилки за час'), publish(2, 'Вилки за час')),
  ];
  assert.deepEqual(
    outcomes.map(([, later]) => later),
    ['', conflict, ''],
  );
});

test('news that take the place of others while their push goes out ring once', async () => {
  const { rows } = await first.query<{ id: string }>(
    'select id from public.profiles where id <> $1 order by id limit 1',
    [RIDER],
  );
  const [rider, target] = [rows[0]!.id, { group_id: randomUUID() }];
  // A claim takes whatever is due for anyone, so pushes left by other tests would turn up in the
  // lists compared below.
  await first.query('delete from private.pushes');
  await first.query(`insert into private.devices (token, profile_id) values ('1', $1)`, [rider]);
  const tell = (text: string) => async (client: Client) => {
    await client.query('begin');
    await client.query(`select private.notify($1, 'group_resolved', $2, $3, '', $4)`, [
      rider,
      RIDER,
      target,
      `Помощь: ${text}`,
    ]);
  };
  const claim = async (client: Client) => {
    await client.query('begin');
    const due = await client.query<{ push: { body: string; notification: string } }>(
      'select jsonb_array_elements(public.pushes_due(9)) as push',
    );
    return due.rows.map(({ push }) => push);
  };
  // Adds the outcome to every claimed push and hands them back as one array, as a sender would
  // after trying to deliver them.
  const handOver = (pushes: unknown, outcome: string) =>
    first.query(
      `select public.pushes_handed_over(jsonb_agg(push || jsonb_build_object('outcome', $2::text)))
       from jsonb_array_elements($1) push`,
      [JSON.stringify(pushes), outcome],
    );
  // From the sixth on they are silent.
  for (let time = 1; time <= 5; time += 1) {
    await tell('раз')(first);
    await first.query('commit');
  }
  const [failed] = await atOnce(claim, tell('два'));
  await handOver(failed, 'later');
  // Makes the postponed push due at once instead of waiting for its next attempt.
  await first.query('update private.pushes set due_at = now()');
  await atOnce(tell('три'), tell('четыре'));
  const [, sent] = await atOnce(tell('пять'), claim);
  await handOver(sent, 'sent');
  const heard = [failed, sent, await claim(first)] as { body: string }[][];
  await first.query('commit');
  // The five 'раз' ring as one push. After its failure the retry carries 'четыре', the text that
  // was then current, and the last claim is empty although 'пять' was committed before it.
  assert.deepEqual(
    heard.map((pushes) => pushes.map(({ body }) => body)),
    [['Помощь: раз'], ['Помощь: четыре'], []],
  );
});

test('an outing can be moved while others write to the inboxes of its company', async () => {
  const event = randomUUID();
  const save = (client: Client, changes: object, revision: number | null) =>
    call(
      client,
      'social_save_event_v2',
      event,
      JSON.stringify({ ...outing('Песок'), ...changes }),
      revision,
    );
  await save(first, {}, null);
  await first.query('commit');
  // Makes one rider with a device a participant. Postgres carries out the insert named phone even
  // though nothing reads from it.
  await first.query(
    `with rider as (select id from public.profiles where id <> $2 order by id limit 1),
       phone as (insert into private.devices (token, profile_id) select 'moved', id from rider)
     insert into public.social_participations (event_id, profile_id, status) select $1, id, 'going' from rider`,
    [event, RIDER],
  );
  await save(first, { starts_at: '2999-06-05T08:00:00Z', meeting_area: 'Мост' }, 1);
  await first.query('commit');

  await first.query('begin');
  // Plays another writer who is busy with the notification left by the first move. The count
  // proves that there is such a row, as otherwise the lock would hold nothing.
  const { rowCount } = await first.query(
    `select from public.social_notifications where target ->> 'event_id' = $1 for update`,
    [event],
  );
  assert.equal(rowCount, 1);
  // The first client commits only after this save, so a save that waited for the row would hang
  // for good; the limit turns that into an error. It applies to the session and is reset for later
  // tests.
  await second.query(`set lock_timeout = '1s'`);
  await save(second, { starts_at: '2999-06-05T09:00:00Z', meeting_area: 'Мост' }, 2);
  await second.query('commit; reset lock_timeout');
  await first.query('commit');
});

test('news for many that run out of time hold up no push, and are written later', async () => {
  const tell = (riders: string[], text: string) =>
    first.query(`select private.notify_all($1, 'app_support', null, '{}', 'VELQ', $2)`, [
      riders,
      text,
    ]);
  await first.query('delete from private.pushes');
  await first.query(`insert into private.devices (token, profile_id) values ('phone', $1)`, [
    RIDER,
  ]);
  await tell([RIDER], 'Ответили');
  // Goes to RIDER and a hundred made-up ids, which makes it news for many. It is not yet written
  // when the first send comes, unlike the single letter above.
  await tell([RIDER, ...Array.from({ length: 100 }, () => randomUUID())], 'Обновили');
  const send = async () => {
    const { rows } = await second.query<{ pushes: { body: string }[] }>(
      'select public.pushes_due(10) as pushes',
    );
    return rows[0]!.pushes.map(({ body }) => body);
  };

  await first.query('begin');
  // Share mode lets others read the table but not write to it, so the delayed news cannot be
  // stored. The push already waiting has to come out all the same, within the 0.3 seconds allowed
  // below.
  await first.query('lock table public.social_notifications in share mode');
  await second.query(`set statement_timeout = '0.3s'`);
  assert.deepEqual(await send(), ['Ответили']);
  await first.query('commit');
  await second.query('reset statement_timeout');
  // Brings the next attempt forward, now that the table is free and the time limit is gone.
  await first.query('update private.news_due set due_at = now()');
  assert.deepEqual(await send(), ['Обновили']);
});
