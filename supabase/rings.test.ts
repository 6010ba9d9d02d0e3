/*
 * Counts how often Maria's phone would ring when others repeat what they do, and checks where that
 * ends. Each test gets new riders who are already friends, so the counts of one don't reach the
 * next, though the backend is shared. A deed goes through ringsOf, which clears the waiting
 * pushes, does it and asks news whether the latest entry has a push.
 */
import { createUser } from '@/backend/auth/users';
import { randomUuid } from '@/lib/platform/crypto';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

let backend: TestBackend;
let maria: TestRider;
let oleg: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  [maria, oleg] = [await backend.createRider('Мария'), await backend.createRider('Олег')];
  // Maria's phone is registered before the first request, so that this request can already ring.
  // Oleg has no device here.
  await backend.db.query('insert into private.devices (token, profile_id) values ($1, $2)', [
    maria.phone,
    maria.id,
  ]);
  await connect('request');
  await call(maria, 'rider_connection', { p_peer: oleg.id, p_action: 'accept' });
});

async function call(rider: TestRider, name: string, args: object) {
  const { data, error } = await rider.client.rpc(name, { ...args, p_expected_owner: rider.id });
  // The client returns errors as values. Throwing them makes a failed step end the test instead of
  // passing unnoticed.
  if (error) throw error;
  return data;
}

const connect = (action: string, rider = oleg) =>
  call(rider, 'rider_connection', { p_peer: maria.id, p_action: action });
const group = (action: string, p_payload: object) =>
  call(oleg, 'recording_group', { p_action: action, p_payload });
const invite = (groupId: string) =>
  call(oleg, 'recording_invitations', {
    p_action: 'create',
    p_payload: {
      groupId,
      commandId: randomUuid(),
      recipients: [{ id: maria.id, source: 'friend' }],
    },
  });

/** What lies in Maria's inbox: how many entries of a kind, and whether the latest one rings. */
async function news(kind: string) {
  const { rows } = await backend.db.query<{ rings: boolean }>(
    `select exists (select from private.pushes where notification_id = n.id) as rings
     from public.social_notifications n where recipient_id = $1 and kind = $2 order by created_at desc`,
    [maria.id, kind],
  );
  // The entries come latest first, so the first row tells of the last deed. Without any entry,
  // rings is undefined.
  return { entries: rows.length, rings: rows[0]?.rings };
}

/** How often something rings that is done so many times. */
async function ringsOf(kind: string, times: number, deed: () => Promise<unknown>): Promise<number> {
  let rings = 0;
  // Old pushes are deleted before each deed, so one that is left over can't be counted again. The
  // limit isn't reset by this, as the rings are remembered in a table of their own.
  for (let time = 1; time <= times; time += 1) {
    // All before has been heard.
    await backend.db.exec('delete from private.pushes');
    await deed();
    if ((await news(kind)).rings) rings += 1;
  }
  return rings;
}

test('what is taken back and done again stops ringing, also with a new account', async () => {
  // The friendship has to end first, since a new request needs two riders who aren't friends yet.
  const ask = async (rider: TestRider) => {
    await connect('remove', rider);
    await connect('request', rider);
  };
  // They have become friends by the first request.
  expect(await ringsOf('friend_request', 6, () => ask(oleg))).toBe(4);
  expect(await news('friend_request')).toEqual({ entries: 1, rings: false });

  await oleg.client.rpc('chat_request_account_deletion');
  // The new account has another id but the same phone number, and it is still silent: the limit
  // doesn't start afresh with the account.
  const { id } = await createUser(backend.db, { phone: oleg.phone, phone_confirm: true });
  await backend.db.query(`select private.request_friendship($1, $2)`, [id, maria.id]);
  expect((await news('friend_request')).rings).toBe(false);
});

test('a call for help is heard whatever its rider has done before, but not without end', async () => {
  // Each round uses a new ride, so no invitation replaces an earlier one. Of thirty, twenty ring,
  // and the others don't even leave an entry.
  const rides = await ringsOf('group_invitation', 30, async () => {
    const groupId = randomUuid();
    await invite(groupId);
    await group('close', { groupId });
  });
  expect(rides).toBe(20);
  expect((await news('group_invitation')).entries).toBe(20);

  const groupId = randomUuid();
  await invite(groupId);
  await call(maria, 'recording_invitations', { p_action: 'accept', p_payload: { groupId } });
  // Made after the limit for invitations has been used up, by the same rider to the same one. The
  // calls ring nevertheless, as they have a limit of their own.
  const callForHelp = async () => {
    const incidentId = randomUuid();
    await group('sos', { groupId, commandId: incidentId, lat: 60, lng: 30 });
    return incidentId;
  };
  const calls = await ringsOf('group_sos', 7, async () => {
    const incidentId = await callForHelp();
    // Read before the incident is resolved. The news of its end must ring exactly when the call
    // itself did, so nobody hears the end of something they never heard of.
    const { rings } = await news('group_sos');
    await group('resolve', { groupId, incidentId });
    expect((await news('group_resolved')).rings).toBe(rings);
  });
  expect(calls).toBe(5);
  // Moves the remembered rings into the past instead of waiting. After 16 minutes the next call is
  // heard again.
  await backend.db.exec(`update private.rings set created_at = created_at - interval '16 minutes'`);
  await callForHelp();
  expect((await news('group_sos')).rings).toBe(true);
});

test('invitations that nobody hears any more fill no list without end', async () => {
  // The open invitations are written straight into the table, past the function that limits them,
  // so that one more through the usual way meets a full list.
  await backend.db.query(
    `with rides as (
       insert into private.recording_groups (id) select gen_random_uuid() from generate_series(1, 300) returning id)
     insert into private.recording_invitations (group_id, profile_id, inviter_id) select id, $1, $2 from rides`,
    [maria.id, oleg.id],
  );
  await expect(invite(randomUuid())).rejects.toMatchObject({ message: 'rate_limited' });
});

test('an outing that is called off and on again stops ringing, though it was called off by nobody', async () => {
  const input = {
    kind: 'ride',
    audience: 'everyone',
    title: 'К озеру',
    region: 'Карелия',
    city: 'Сортавала',
    meeting_area: 'Заправка',
    starts_at: new Date(Date.now() + 86_400_000),
    duration_minutes: 120,
    discipline: 'enduro',
    experiences: ['beginner'],
    pace: 'Спокойный',
    terrain: 'Лес',
  };
  const id = randomUuid();
  const save = { p_id: id, p_input: input, p_expected_revision: null };
  expect((await oleg.client.rpc('social_save_event_v2', save)).error).toBeNull();
  await maria.client.rpc('calendar_set_going', { p_kind: 'event', p_id: id, p_going: true });
  // A new event has revision 1. Cancelling makes it 2, which restoring has to name, and restoring
  // makes it 3, so each round moves on by two.
  let revision = 1;
  const cancelled = await ringsOf('cancelled', 7, async () => {
    const cancel = { p_event_id: id, p_expected_revision: revision };
    expect((await oleg.client.rpc('social_cancel_event', cancel)).error).toBeNull();
    await call(oleg, 'social_restore_event', {
      p_id: id,
      p_input: { ...input, title: `Снова ${revision}` },
      p_expected_revision: revision + 1,
    });
    revision += 2;
  });
  expect(cancelled).toBe(5);
  expect(await news('restored')).toMatchObject({ rings: false });
});

test('nothing rings or fills an inbox but what passes the limit', async () => {
  // Looks through the source of each function in the database for inserts into the two tables. A
  // second function that writes there would bypass the limit, and its name would appear here.
  const { rows } = await backend.db.query<{ name: string }>(`
    select proname as name from pg_proc
    where prosrc ~* 'insert\\s+into\\s+(public\\.social_notifications|private\\.pushes)\\M'`);
  expect(rows).toEqual([{ name: 'write_news' }]);
});
