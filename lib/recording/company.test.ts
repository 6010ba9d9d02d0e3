/*
 * Plays group rides out from several sides at once. The app's own functions act as Anna's phone,
 * while act, seenBy and the riders' clients speak for other riders or for a second phone of hers.
 * A test changes something through the app, then compares the phone's stores with what another
 * rider gets to see. Backend, stores and clock are shared, so each test ends with endCompanies,
 * and a failure has to be planned in backend.trouble before the call it is to hit.
 */
import { readRideData } from '@/lib/db/rideData';
import { randomUuid } from '@/lib/platform/crypto';
import { useSessionStore } from '@/lib/stores/sessionStore';
import type { TestRider } from '@/test/backend';
import {
  act,
  anna,
  annaIn,
  backend,
  boris,
  company,
  CUT_OFF,
  endCompanies,
  here,
  makeFriends,
  ride,
  seenBy,
  startRiders,
  vera,
  withoutActivation,
} from '@/test/company';
import { eventually } from '@/test/eventually';
import { passTime, wallTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import { attachRideGroup, leaveRideGroup } from './bindRide';
import { groupCommand, updateGroupPresence } from './groupCommand';
import { startGroupPresence } from './groupPresence';
import {
  enterRecordingGroup,
  publishGroupPoint,
  retryPendingGroupHide,
  setGroupSharing,
} from './groupSharing';
import { resolveGroupSos, sendGroupSos } from './groupSos';
import { ownMember, parseGroup, type RecordingGroup, useRecordingGroup } from './groups';
import { hydrateRideBinding } from './loadBinding';
import { resetRideBinding, type RideBinding, useRideBinding } from './rideBinding';
import { isSharingLocally } from './sharingMarker';

beforeAll(startRiders);
afterAll(() => backend.close());
afterEach(endCompanies);

/**
 * Written straight into the table, so that the test chooses the author. The outing starts at the
 * database's now() and lasts 300 minutes, so it is under way while the test runs.
 */
async function newOuting(authorId: string): Promise<string> {
  const id = randomUuid();
  await backend.db.query(
    `insert into public.social_events (id, author_id, kind, audience, title, region, city, meeting_area,
        starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain)
      values ($1, $2, 'ride', 'everyone', 'Лес под Выборгом', 'Область', 'Выборг', 'Парковка',
        now(), 300, 'Europe/Moscow', 'enduro', '{beginner}', 'Спокойно', 'Лес')`,
    [id, authorId],
  );
  return id;
}

test('riders of one company see each other until one hides, and nobody else sees them', async () => {
  const { groupId } = await company();
  await publishGroupPoint(here());
  const { lat } = annaIn(await seenBy(boris, groupId));
  expect(lat).toBeCloseTo(here().lat, 5);
  expect((await act(vera, 'recording_group', 'snapshot', { groupId })).error).toMatchObject({
    message: 'group_unavailable',
  });
  expect((await act(vera, 'recording_group', 'list', {})).data).toEqual([]);

  // In a network hole: hidden here at once, on the server as soon as it hears of it.
  backend.trouble.add('offline', 1, 'recording_group');
  // The one planned failure hits this request. The call rejects, yet pendingHide keeps the group's
  // id, so the wish to hide outlives the failure until the retry below.
  await expect(setGroupSharing(groupId, false)).rejects.toMatchObject(CUT_OFF);
  expect(useRecordingGroup.getState().pendingHide).toBe(groupId);
  passTime(6000);
  await publishGroupPoint(here());
  // The server has not heard of the hiding, so Boris is still told that Anna shares. After the
  // retry her position is gone too, not just the flag.
  expect(annaIn(await seenBy(boris, groupId)).sharing).toBe(true);
  await retryPendingGroupHide();
  expect(annaIn(await seenBy(boris, groupId))).toMatchObject({ sharing: false, lat: null });
  expect(useRecordingGroup.getState().pendingHide).toBeNull();

  // A position that was under way when the rider hid must not bring her back on the map: the
  // server refuses it and lat stays null.
  const late = { groupId, lat: 1, lng: 1, accuracy: 1, measuredAt: new Date().toISOString() };
  expect((await act(anna, 'recording_group', 'position', late)).error?.message).toBe('sharing_off');
  expect(annaIn(await seenBy(boris, groupId)).lat).toBeNull();
});

describe('a rider with two phones', () => {
  const otherPhoneHides = (groupId: string) =>
    act(anna, 'recording_group', 'sharing', { groupId, enabled: false });

  test('who is hidden by one is not told by the other that the company sees them', async () => {
    const { groupId } = await company();
    expect(isSharingLocally(groupId)).toBe(true);
    await otherPhoneHides(groupId);
    await updateGroupPresence(groupId, 'recording');
    expect(isSharingLocally(groupId)).toBe(false);

    // Without this the marker would still be false from the first half, and the last check would
    // prove nothing.
    await setGroupSharing(groupId, true);
    await otherPhoneHides(groupId);
    // With the screen off, positions alone tell.
    await publishGroupPoint(here());
    expect(isSharingLocally(groupId)).toBe(false);
  });

  test('whose ride has ended on one still rides by the other', async () => {
    const { groupId } = await company();
    useSessionStore.setState({ isRecording: false });
    const stop = startGroupPresence(anna.id);
    await eventually(() => expect(ownMember()?.activity).toBe('finished'));
    const ride = { p_group_id: groupId, p_activity: 'recording', p_expected_owner: anna.id };
    await anna.client.rpc('recording_group_presence', ride as never);
    // Waiting until updatedAt equals the clock that has just moved keeps an update from five
    // seconds ago from passing for a new one.
    const report = async () => {
      passTime(5000);
      await eventually(() => expect(useRecordingGroup.getState().updatedAt).toBe(wallTime()));
      expect(annaIn(await seenBy(boris, groupId)).activity).toBe('recording');
    };
    await report();
    await report();

    const requests = jest.spyOn(globalThis, 'fetch');
    backend.trouble.add('offline', 1, 'recording_group');
    passTime(5000);
    await eventually(() => expect(requests).toHaveBeenCalled());
    await expect(requests.mock.results[0]!.value).rejects.toThrow();
    // Gives the presence loop a turn to deal with the failure before the clock moves again. The
    // report after it shows that one lost request doesn't end the loop.
    await new Promise(setImmediate);
    await report();
    stop();
  });
});

test('positions are spaced, never late, and come from a phone whose clock runs ahead', async () => {
  const { groupId } = await company();
  const shown = async () => Date.parse(annaIn(await seenBy(boris, groupId)).measuredAt ?? '');
  const first = here();
  await publishGroupPoint(first);
  expect(await shown()).toBe(first.timestamp);
  // The point claims to be five seconds newer, but the clock has not moved since the last one went
  // out, so Boris keeps the first.
  await publishGroupPoint({ ...first, timestamp: first.timestamp + 5000 });
  expect(await shown()).toBe(first.timestamp);
  passTime(40_000);
  // After 40 000 ms this point is about ten seconds newer than the first, so order is no reason to
  // drop it; its age of 30 001 ms is.
  await publishGroupPoint({ ...first, timestamp: wallTime() - 30_001 });
  expect(await shown()).toBe(first.timestamp);
  backend.trouble.add('offline', 1, 'recording_group');
  await publishGroupPoint(here());
  expect(useRecordingGroup.getState().error).toMatch(/^Не удалось передать геопозицию/);
  // One second is enough here: a send that failed doesn't hold up the next point, and the next
  // success clears the error.
  passTime(1000);
  await publishGroupPoint(here());
  expect(await shown()).toBe(wallTime());
  expect(useRecordingGroup.getState().error).toBe('');

  // Sent by act with a time one hour ahead (3 600 000 ms). The time that Boris is shown must still
  // not lie in the future.
  const ahead = { ...first, groupId, measuredAt: new Date(Date.now() + 3_600_000).toISOString() };
  await act(anna, 'recording_group', 'position', ahead);
  expect(await shown()).toBeLessThanOrEqual(Date.now());
});

test('where somebody was a day ago is shown to nobody', async () => {
  const { groupId } = await company();
  await backend.db.query(
    `update private.recording_members set sharing = true, lat = 60, lng = 30,
       measured_at = now() - interval '25 hours' where profile_id = $1`,
    [anna.id],
  );
  // Checked before close_silent_recordings has run: reading has to hide an old position by itself.
  // The columns are read afterwards to see that the clean-up also wipes what is stored.
  expect(annaIn(await seenBy(boris, groupId))).toMatchObject({ sharing: false, lat: null });
  await backend.db.query('select private.close_silent_recordings()');
  const { rows } = await backend.db.query(
    'select sharing, lat from private.recording_members where profile_id = $1',
    [anna.id],
  );
  expect(rows).toEqual([{ sharing: false, lat: null }]);
});

test('a joining that is cut off anywhere is found again, and sent again as it was', async () => {
  const rideId = await ride(anna);
  const stored = () => readRideData<RideBinding>(anna.id, rideId, 'binding');
  const group = parseGroup(await groupCommand('create', { commandId: randomUuid() }));
  // The first request of attachRideGroup asks for the state, before decide has stored anything.
  // When it fails, no activation has been sent and there is nothing to repeat, hence the null
  // below.
  backend.trouble.add('offline', 1, 'recording_activate_group');
  await expect(attachRideGroup(group)).rejects.toMatchObject(CUT_OFF);
  expect(await stored()).toBeNull();

  // The server has moved the rider; the phone doesn't know it and is killed.
  await withoutActivation(() => attachRideGroup(group));
  const pending = (await stored())?.pending;
  expect(pending?.groupId).toBe(group.id);
  const other = parseGroup(await groupCommand('create', { commandId: randomUuid() }));
  // The open command has to be settled first: decide finds another pending group that still
  // exists, and stops before it asks for a new revision.
  await expect(attachRideGroup(other)).rejects.toThrow('pending_command');

  resetRideBinding();
  useRecordingGroup.setState({ group: null });
  await hydrateRideBinding();
  // One revision past the expected one means that the activation counted once: from an
  // expectedRevision of 0 the binding ends at 1, not 2.
  expect(useRideBinding.getState()).toMatchObject({
    error: '',
    binding: { groupId: group.id, revision: pending!.expectedRevision + 1 },
  });
  expect((await stored())?.pending).toBeUndefined();
  expect(useRecordingGroup.getState().group?.id).toBe(group.id);
  // After a restart a rider is hidden until they say otherwise.
  expect(annaIn(useRecordingGroup.getState().group!).sharing).toBe(false);
});

test('moving to another company hides the rider from the first, but not over an open call', async () => {
  const { groupId } = await company();
  await publishGroupPoint(here());
  await sendGroupSos(groupId);
  const next = parseGroup(await groupCommand('create', { commandId: randomUuid() }));
  // attachRideGroup stops sharing before it asks the server to move the ride. On open_sos it drops
  // the pending command and turns sharing back on in the old group, which is why Boris still sees
  // her below.
  await expect(attachRideGroup(next)).rejects.toMatchObject({ message: 'open_sos' });
  expect(useRideBinding.getState().error).toBe('Сначала закройте активный сигнал помощи.');
  expect(annaIn(await seenBy(boris, groupId)).sharing).toBe(true);
  const { id } = useRecordingGroup.getState().group!.incidents[0]!;
  await resolveGroupSos(groupId, id);
  await attachRideGroup(next);
  expect(annaIn(await seenBy(boris, groupId))).toMatchObject({ sharing: false, lat: null });
  expect(useRideBinding.getState().binding?.groupId).toBe(next.id);

  await leaveRideGroup();
  expect(useRecordingGroup.getState().group).toBeNull();
  expect(
    (await act(anna, 'recording_group', 'snapshot', { groupId: next.id })).error?.message,
  ).toBe('group_unavailable');
});

test('a group entered in one step sees the rider, unless they turned to something else', async () => {
  await signIn(anna);
  const enter = (share?: boolean, stillWanted?: () => boolean) =>
    enterRecordingGroup('create', { commandId: randomUuid() }, share, stillWanted);
  const isShown = () => annaIn(useRecordingGroup.getState().group!).sharing;
  await enter();
  expect(isShown()).toBe(true);
  const { id: first } = useRecordingGroup.getState().group!;
  await enter(false);
  expect(isShown()).toBe(false);
  expect(annaIn(await seenBy(anna, first)).sharing).toBe(false);

  const { id: second } = useRecordingGroup.getState().group!;
  // Asked after each step: the rider turns away when the group already shows them.
  const answers = [true, true, false];
  // The answers are used up in order, and any further question gets false. The third group is made
  // and then given up: the store holds the second, and the server lists all three with sharing
  // off.
  await enter(true, () => answers.shift() ?? false);
  expect(useRecordingGroup.getState().group?.id).toBe(second);
  const { data } = await act(anna, 'recording_group', 'list', {});
  expect((data as unknown as RecordingGroup[]).map((group) => annaIn(group).sharing)).toEqual([
    false,
    false,
    false,
  ]);
});

test('the group goes on with whoever has been there longest, and ends for all by its owner', async () => {
  const { groupId } = await company();
  // The same command fails here and works below, because Anna's leaving makes Boris the owner.
  expect((await act(boris, 'recording_group', 'close', { groupId })).error?.message).toBe(
    'owner_required',
  );
  await leaveRideGroup();
  expect((await seenBy(boris, groupId)).ownerId).toBe(boris.id);
  expect((await act(boris, 'recording_group', 'close', { groupId })).error).toBeNull();
  expect((await act(boris, 'recording_group', 'snapshot', { groupId })).error).not.toBeNull();
});

test('the company of an outing shares one group, and whoever leaves it sees nobody any more', async () => {
  const eventId = await newOuting(anna.id);
  const going = (rider: TestRider, isGoing: boolean) =>
    rider.client.rpc('calendar_set_going', { p_kind: 'event', p_id: eventId, p_going: isGoing });
  const create = (rider: TestRider) =>
    act(rider, 'recording_group', 'create', { commandId: randomUuid(), eventId });
  expect((await create(boris)).error?.message).toBe('event_membership_required');
  await going(boris, true);
  const { data: group } = await create(boris);
  await ride(anna);
  // A new commandId with the same eventId answers the group that Boris made. toMatchObject
  // compares array lengths, so he must be its one member: this command has not added Anna,
  // attachRideGroup does.
  const known = parseGroup(await groupCommand('create', { commandId: randomUuid(), eventId }));
  expect(known).toMatchObject({
    id: group.id,
    title: 'Лес под Выборгом',
    members: [{ id: boris.id }],
  });
  await attachRideGroup(known);
  await publishGroupPoint(here());
  expect(annaIn(await seenBy(boris, group.id)).lat).not.toBeNull();

  // Whoever only goes learns who is there, not where.
  await going(vera, true);
  expect(annaIn(await seenBy(vera, group.id))).toMatchObject({ sharing: true, lat: null });
  // Boris made this group, yet his right to see it hangs on the outing: once he isn't going, the
  // snapshot is refused.
  await going(boris, false);
  expect(
    (await act(boris, 'recording_group', 'snapshot', { groupId: group.id })).error,
  ).not.toBeNull();
});

test('riders who block each other lose sight of each other, but not of a call for help', async () => {
  const { groupId } = await company();
  await publishGroupPoint(here());
  const block = (action: string) =>
    boris.client.rpc('rider_connection', {
      p_peer: anna.id,
      p_action: action,
      p_expected_owner: boris.id,
    });
  await block('block');
  expect(annaIn(await seenBy(boris, groupId))).toMatchObject({ sharing: false, lat: null });
  await sendGroupSos(groupId, here());
  expect((await seenBy(boris, groupId)).incidents[0]?.lat).toBeCloseTo(here().lat, 5);
  // The backend outlives the test, so the block is lifted and the friendship made again for
  // whatever runs next.
  await block('unblock');
  await makeFriends(anna, boris);
});
