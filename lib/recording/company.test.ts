import { setSocialAuthIdentity } from '@/lib/account/identity';
import { readRideData } from '@/lib/db/rideData';
import { randomUuid } from '@/lib/platform/crypto';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { eventually } from '@/test/eventually';
import { passTime, setWallTime, wallTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';
import { signIn } from '@/test/signIn';
import { pointAt } from '@/test/trackPoints';

import {
  attachRideGroup,
  declineRideInvitation,
  joinRideInvitation,
  leaveRideGroup,
  previewRideInvitation,
} from './bindRide';
import { groupCommand, refreshGroup, updateGroupPresence } from './groupCommand';
import { startGroupPresence } from './groupPresence';
import { hydrateRideBinding } from './loadBinding';
import { ownMember, parseGroup, useRecordingGroup, type RecordingGroup } from './groups';
import {
  enterRecordingGroup,
  publishGroupPoint,
  retryPendingGroupHide,
  setGroupSharing,
} from './groupSharing';
import { answerGroupSos, resolveGroupSos, sendGroupSos } from './groupSos';
import { startOwnCallSearch } from './ownCall';
import { resetRideBinding, useRideBinding, type RideBinding } from './rideBinding';
import { inviteToRide } from './rideInvitations';
import { isSharingLocally } from './sharingMarker';

let backend: TestBackend;
let anna: TestRider;
let boris: TestRider;
let vera: TestRider;
beforeAll(async () => {
  // The server takes no position from the future, and the tests let time go by.
  setWallTime(Date.now() - 3_600_000);
  backend = await startTestBackend();
  anna = await backend.createRider('Анна');
  boris = await backend.createRider('Борис');
  vera = await backend.createRider('Вера');
  await makeFriends(anna, boris);
  await makeFriends(anna, vera);
});
afterAll(() => backend.close());
afterEach(async () => {
  backend.trouble.clear();
  jest.restoreAllMocks();
  await backend.db.query('delete from private.recording_groups');
  setSocialAuthIdentity(null);
});

async function makeFriends(a: TestRider, b: TestRider): Promise<void> {
  const [low, high] = [a.id, b.id].sort();
  await backend.db.query(
    `insert into public.friendships (user_low, user_high, requester_id, status)
      values ($1, $2, $1, 'accepted') on conflict do nothing`,
    [low, high],
  );
}

const CUT_OFF = { message: expect.stringContaining('fetch failed') };
const person = ({ id }: TestRider) => ({ id, name: '', avatar_url: null });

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

/** The app records a new ride of this rider. */
async function ride(rider: TestRider): Promise<string> {
  await signIn(rider);
  resetRideBinding();
  const sessionId = randomUuid();
  useSessionStore.setState({ isRecording: true, isPaused: false, sessionId, ownerId: rider.id });
  await hydrateRideBinding();
  return sessionId;
}

/** What a rider does on another phone. */
async function act(
  rider: TestRider,
  name: string,
  action: string,
  payload: Record<string, unknown>,
): Promise<{ data: RecordingGroup; error: { message: string } | null }> {
  return rider.client.rpc(name, {
    p_action: action,
    p_payload: payload,
    p_expected_owner: rider.id,
  }) as never;
}

const seenBy = async (rider: TestRider, groupId: string) =>
  (await act(rider, 'recording_group', 'snapshot', { groupId })).data;
const annaIn = (group: RecordingGroup) => group.members.find(({ id }) => id === anna.id)!;

/** Anna rides, Boris has come along by her invitation. */
async function company(): Promise<{ rideId: string; groupId: string }> {
  const rideId = await ride(anna);
  const group = await inviteToRide(rideId, null, [person(boris)]);
  await attachRideGroup(group);
  const { error } = await act(boris, 'recording_invitations', 'accept', { groupId: group.id });
  expect(error).toBeNull();
  await refreshGroup(group.id);
  return { rideId, groupId: group.id };
}

/** The server moves the rider to a group, and its answer gets lost. */
async function withoutActivation(join: () => Promise<void>): Promise<void> {
  const send = globalThis.fetch;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init);
    if (String(init?.body).includes('"activate"')) throw new TypeError('fetch failed');
    return answer;
  });
  await expect(join()).rejects.toMatchObject(CUT_OFF);
  jest.restoreAllMocks();
}

/** Whatever the app only had in memory is gone. */
function restart(): void {
  resetRideBinding();
  useRecordingGroup.setState({ group: null });
  useSessionStore.setState({ isRecording: false, sessionId: null, ownerId: null });
}

const here = (seconds = 0) => ({ ...pointAt(seconds), timestamp: wallTime() });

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
  await expect(setGroupSharing(groupId, false)).rejects.toMatchObject(CUT_OFF);
  expect(useRecordingGroup.getState().pendingHide).toBe(groupId);
  passTime(6000);
  await publishGroupPoint(here());
  expect(annaIn(await seenBy(boris, groupId)).sharing).toBe(true);
  await retryPendingGroupHide();
  expect(annaIn(await seenBy(boris, groupId))).toMatchObject({ sharing: false, lat: null });
  expect(useRecordingGroup.getState().pendingHide).toBeNull();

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
  await publishGroupPoint({ ...first, timestamp: first.timestamp + 5000 });
  expect(await shown()).toBe(first.timestamp);
  passTime(40_000);
  await publishGroupPoint({ ...first, timestamp: wallTime() - 30_001 });
  expect(await shown()).toBe(first.timestamp);
  backend.trouble.add('offline', 1, 'recording_group');
  await publishGroupPoint(here());
  expect(useRecordingGroup.getState().error).toMatch(/^Не удалось передать геопозицию/);
  passTime(1000);
  await publishGroupPoint(here());
  expect(await shown()).toBe(wallTime());
  expect(useRecordingGroup.getState().error).toBe('');

  const ahead = { ...first, groupId, measuredAt: new Date(Date.now() + 3_600_000).toISOString() };
  await act(anna, 'recording_group', 'position', ahead);
  expect(await shown()).toBeLessThanOrEqual(Date.now());
});

test('a call for help whose answer is lost is one call, which the others hear once', async () => {
  const { groupId } = await company();
  const heard = async () => {
    const { data } = await boris.client.rpc('social_notification_inbox');
    return (data as { kind: string; group_id: string; read_at: string | null }[])
      .filter((entry) => entry.group_id === groupId && !entry.read_at)
      .map(({ kind }) => kind);
  };
  backend.trouble.add('offline', 1, 'recording_group');
  await expect(sendGroupSos(groupId, here())).rejects.toMatchObject(CUT_OFF);
  backend.trouble.add('lost', 1, 'recording_group');
  await expect(sendGroupSos(groupId, here())).rejects.toMatchObject(CUT_OFF);
  await sendGroupSos(groupId, here(10));
  const [incident, ...more] = (await seenBy(boris, groupId)).incidents;
  expect(more).toEqual([]);
  expect(incident).toMatchObject({ authorId: anna.id, lat: here(10).lat });
  expect(await heard()).toContain('group_sos');

  await act(boris, 'recording_group', 'help', { groupId, incidentId: incident!.id, enabled: true });
  await refreshGroup(groupId);
  expect(useRecordingGroup.getState().group?.incidents[0]?.responders).toEqual([boris.id]);
  // Nobody leaves, or closes the group, over an open call.
  await expect(leaveRideGroup()).rejects.toMatchObject({ message: 'open_sos' });
  await expect(leaveRideGroup(true)).rejects.toMatchObject({ message: 'open_sos' });
  await resolveGroupSos(groupId, incident!.id);
  expect(await heard()).toEqual(['group_resolved']);

  await sendGroupSos(groupId);
  const calls = useRecordingGroup.getState().group!.incidents;
  expect(calls.map(({ closedAt }) => closedAt !== undefined)).toEqual([true, false]);
  await answerGroupSos(groupId, calls[1]!.id, true);
  expect(useRecordingGroup.getState().group?.incidents[1]?.responders).toEqual([]);
});

test('a call for help is dated by its place only', async () => {
  const { groupId } = await company();
  const call = async (place: object) => {
    await act(anna, 'recording_group', 'sos', { groupId, commandId: randomUuid(), ...place });
    return (await seenBy(boris, groupId)).incidents[0];
  };
  expect(await call({})).not.toHaveProperty('measuredAt');
  const measuredAt = new Date(Date.now() - 600_000).toISOString();
  const placed = await call({ lat: 60, lng: 30, measuredAt });
  expect(Date.parse(placed!.measuredAt!)).toBe(Date.parse(measuredAt));
  expect(await call({})).toEqual(placed);
  expect(await call({ lat: 61, lng: 31, measuredAt: '-infinity' })).toEqual(placed);
});

test('who leaves during a call for help hears that it is over', async () => {
  const { groupId } = await company();
  await act(anna, 'recording_group', 'sos', { groupId, commandId: randomUuid() });
  await act(boris, 'recording_group', 'leave', { groupId });
  const { incidents } = await seenBy(anna, groupId);
  await act(anna, 'recording_group', 'resolve', { groupId, incidentId: incidents[0]!.id });
  const { data } = await boris.client.rpc('social_notification_inbox');
  const news = (data as { group_id: string; kind: string }[]).filter(
    (entry) => entry.group_id === groupId,
  );
  expect(news.map(({ kind }) => kind)).toEqual(['group_resolved']);
});

test('where somebody was a day ago is shown to nobody', async () => {
  const { groupId } = await company();
  await backend.db.query(
    `update private.recording_members set sharing = true, lat = 60, lng = 30,
       measured_at = now() - interval '25 hours' where profile_id = $1`,
    [anna.id],
  );
  expect(annaIn(await seenBy(boris, groupId))).toMatchObject({ sharing: false, lat: null });
  await backend.db.query('select private.close_silent_recordings()');
  const { rows } = await backend.db.query(
    'select sharing, lat from private.recording_members where profile_id = $1',
    [anna.id],
  );
  expect(rows).toEqual([{ sharing: false, lat: null }]);
});

test('a call closed from another phone makes the next one new', async () => {
  const { groupId } = await company();
  await sendGroupSos(groupId);
  const incidentId = useRecordingGroup.getState().group!.incidents[0]!.id;
  await act(anna, 'recording_group', 'resolve', { groupId, incidentId });
  await sendGroupSos(groupId);
  expect((await seenBy(boris, groupId)).incidents).toHaveLength(2);
});

test('a joining that is cut off anywhere is found again, and sent again as it was', async () => {
  const rideId = await ride(anna);
  const stored = () => readRideData<RideBinding>(anna.id, rideId, 'binding');
  const group = parseGroup(await groupCommand('create', { commandId: randomUuid() }));
  backend.trouble.add('offline', 1, 'recording_activate_group');
  await expect(attachRideGroup(group)).rejects.toMatchObject(CUT_OFF);
  expect(await stored()).toBeNull();

  // The server has moved the rider; the phone doesn't know it and is killed.
  await withoutActivation(() => attachRideGroup(group));
  const pending = (await stored())?.pending;
  expect(pending?.groupId).toBe(group.id);
  const other = parseGroup(await groupCommand('create', { commandId: randomUuid() }));
  await expect(attachRideGroup(other)).rejects.toThrow('pending_command');

  resetRideBinding();
  useRecordingGroup.setState({ group: null });
  await hydrateRideBinding();
  expect(useRideBinding.getState()).toMatchObject({
    error: '',
    binding: { groupId: group.id, revision: pending!.expectedRevision + 1 },
  });
  expect((await stored())?.pending).toBeUndefined();
  expect(useRecordingGroup.getState().group?.id).toBe(group.id);
  // After a restart a rider is hidden until they say otherwise.
  expect(annaIn(useRecordingGroup.getState().group!).sharing).toBe(false);
});

test('a call for help that outlived its ride and the app is found, closed, and in nobody’s way', async () => {
  const { groupId } = await company();
  await sendGroupSos(groupId, here());
  restart();
  backend.trouble.add('offline', 1, 'recording_group');
  const stop = startOwnCallSearch(anna.id);
  await eventually(() => {
    setNetwork('online');
    expect(useRecordingGroup.getState().group?.id).toBe(groupId);
  });
  stop();

  // Another company refuses the next ride, and leads to the call.
  restart();
  await ride(anna);
  const next = parseGroup(await groupCommand('create', { commandId: randomUuid() }));
  await expect(attachRideGroup(next)).rejects.toMatchObject({ message: 'open_sos' });
  const { id, incidents } = useRecordingGroup.getState().group!;
  expect(id).toBe(groupId);
  await resolveGroupSos(groupId, incidents[0]!.id);
  expect(useRideBinding.getState().error).toBe('');
  await attachRideGroup(next);
  expect((await seenBy(boris, groupId)).incidents[0]?.closedAt).toBeDefined();
});

test('a company that closed while the ride was joining it is forgotten, and the next one joined', async () => {
  const invite = async () => {
    const commandId = randomUuid();
    const recipients = [{ id: anna.id, source: 'friend' }];
    const invitation = { action: 'create', groupId: randomUuid(), commandId, recipients };
    await act(boris, 'recording_invitations', 'create', invitation);
    return invitation.groupId;
  };
  const close = (groupId: string) =>
    backend.db.query('delete from private.recording_groups where id = $1', [groupId]);
  await ride(anna);
  const first = await invite();
  await withoutActivation(() => joinRideInvitation(first));
  await close(first);
  // The rider opens the invitation to go on with it.
  await expect(previewRideInvitation(first)).rejects.toMatchObject({
    message: 'invitation_unavailable',
  });
  expect(useRideBinding.getState()).toMatchObject({ pendingInvitation: null, error: '' });
  const second = await invite();
  await joinRideInvitation(second);
  expect(useRideBinding.getState().binding?.groupId).toBe(second);
  await close(second);
  await expect(refreshGroup(second)).rejects.toMatchObject({ message: 'group_unavailable' });
  expect(useRideBinding.getState().binding?.groupId).toBeNull();

  // Or turns to another company at once, also after a restart.
  const rideId = await ride(anna);
  const third = await invite();
  await withoutActivation(() => joinRideInvitation(third));
  await close(third);
  resetRideBinding();
  await hydrateRideBinding();
  expect((await readRideData<RideBinding>(anna.id, rideId, 'binding'))?.pending).toBeUndefined();
  await withoutActivation(async () => joinRideInvitation(await invite()));
  await backend.db.query('delete from private.recording_groups');
  const fourth = await invite();
  await joinRideInvitation(fourth);
  expect(useRideBinding.getState().binding?.groupId).toBe(fourth);
});

test('moving to another company hides the rider from the first, but not over an open call', async () => {
  const { groupId } = await company();
  await publishGroupPoint(here());
  await sendGroupSos(groupId);
  const next = parseGroup(await groupCommand('create', { commandId: randomUuid() }));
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
  expect((await act(boris, 'recording_group', 'close', { groupId })).error?.message).toBe(
    'owner_required',
  );
  await leaveRideGroup();
  expect((await seenBy(boris, groupId)).ownerId).toBe(boris.id);
  expect((await act(boris, 'recording_group', 'close', { groupId })).error).toBeNull();
  expect((await act(boris, 'recording_group', 'snapshot', { groupId })).error).not.toBeNull();
});

test('an invitation whose answer was lost neither goes out twice nor stops the next one', async () => {
  const { rideId, groupId } = await company();
  backend.trouble.add('lost', 1, 'recording_invitations');
  await expect(inviteToRide(rideId, groupId, [person(vera)])).rejects.toMatchObject(CUT_OFF);
  const oleg = await backend.createRider('Олег');
  await makeFriends(anna, oleg);
  await expect(inviteToRide(rideId, groupId, [person(oleg)])).rejects.toThrow('pending_command');
  await refreshGroup(groupId);
  const { invitations } = await inviteToRide(rideId, groupId, [person(oleg)]);
  expect(invitations?.map(({ name, status }) => `${name} ${status}`)).toEqual([
    'Борис accepted',
    'Вера pending',
    'Олег pending',
  ]);
});

test('a company that was never made stands in nobody’s way once the ride has another', async () => {
  const rideId = await ride(anna);
  backend.trouble.add('offline', 1, 'recording_invitations');
  await expect(inviteToRide(rideId, null, [person(boris)])).rejects.toMatchObject(CUT_OFF);
  await expect(inviteToRide(rideId, null, [person(vera)])).rejects.toThrow('pending_command');
  const group = parseGroup(await groupCommand('create', { commandId: randomUuid() }));
  await attachRideGroup(group);
  const { invitations } = await inviteToRide(rideId, group.id, [person(vera)]);
  expect(invitations).toMatchObject([{ name: 'Вера', status: 'pending' }]);
});

test('only friends and members of a common club can be invited', async () => {
  const rideId = await ride(boris);
  await expect(inviteToRide(rideId, null, [person(vera)])).rejects.toMatchObject({
    message: 'recipient_unavailable',
  });
  await expect(inviteToRide(rideId, null, [person(vera), person(anna)])).resolves.toMatchObject({
    ownerId: boris.id,
    invitations: [{ name: 'Анна' }],
  });
});

test('an invited rider joins with the running ride, and one who declines is asked no more', async () => {
  const { groupId, rideId } = await company();
  await inviteToRide(rideId, groupId, [person(vera)]);
  await ride(vera);
  backend.trouble.add('offline', 1, 'recording_invitations');
  await expect(joinRideInvitation(groupId)).rejects.toMatchObject(CUT_OFF);
  expect(useRideBinding.getState().pendingInvitation).toBe(groupId);
  await joinRideInvitation(groupId);
  expect(useRideBinding.getState()).toMatchObject({
    pendingInvitation: null,
    binding: { groupId },
  });
  expect((await seenBy(boris, groupId)).members.map(({ name }) => name)).toEqual([
    'Анна',
    'Борис',
    'Вера',
  ]);

  const gone = randomUuid();
  await expect(joinRideInvitation(gone)).rejects.toMatchObject({
    message: 'invitation_unavailable',
  });
  expect(useRideBinding.getState().pendingInvitation).toBeNull();
  backend.trouble.add('offline', 1, 'recording_invitations');
  await expect(joinRideInvitation(gone)).rejects.toMatchObject(CUT_OFF);
  await declineRideInvitation(gone);
  expect(useRideBinding.getState().pendingInvitation).toBeNull();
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
  await block('unblock');
  await makeFriends(anna, boris);
});
