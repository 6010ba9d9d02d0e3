/*
 * Runs the app's calls for help against a test backend and compares the app's own group state with
 * what another rider gets from the server. The functions under test act for the rider of this
 * phone, while `act` sends a command around the app, so the group store lags behind until the next
 * answer or `refreshGroup`. After 'offline' trouble the server knows of no call; after 'lost'
 * trouble it has one, although the app saw only a failure. The order of steps matters, because a
 * call's id is stored before sending and reused until that call is closed.
 */
import { randomUuid } from '@/lib/platform/crypto';
import { keyValue } from '@/lib/platform/keyValue';
import { useSessionStore } from '@/lib/stores/sessionStore';
import {
  act,
  anna,
  backend,
  boris,
  company,
  CUT_OFF,
  endCompanies,
  here,
  ride,
  seenBy,
  startRiders,
} from '@/test/company';
import { eventually } from '@/test/eventually';
import { setNetwork } from '@/test/platform/network';

import { attachRideGroup, leaveRideGroup } from './bindRide';
import { groupCommand, refreshGroup } from './groupCommand';
import { answerGroupSos, isCallHeard, resolveGroupSos, sendGroupSos, sosError } from './groupSos';
import { parseGroup, useRecordingGroup } from './groups';
import { startOwnCallSearch } from './ownCall';
import { resetRideBinding, useRideBinding } from './rideBinding';

beforeAll(startRiders);
afterAll(() => backend.close());
afterEach(endCompanies);

/** Whatever the app only had in memory is gone. */
function restart(): void {
  // Key-value storage is left alone, so a stored call id or ride binding outlives the restart.
  resetRideBinding();
  useRecordingGroup.setState({ group: null });
  useSessionStore.setState({ isRecording: false, sessionId: null, ownerId: null });
}

test('a call for help whose answer is lost is one call, which the others hear once', async () => {
  const { groupId } = await company();
  // Kinds of the other rider's unread inbox entries, for this group only, so that other companies
  // don't count.
  const heard = async () => {
    const { data } = await boris.client.rpc('social_notification_inbox');
    return (data as { kind: string; group_id: string; read_at: string | null }[])
      .filter((entry) => entry.group_id === groupId && !entry.read_at)
      .map(({ kind }) => kind);
  };
  // Three attempts make one incident. The first stores its id and fails, the second opens the call
  // without the app learning of it, and the third finds no open call in the group store and so
  // repeats the stored id. The place shown in the end is the one sent last.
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
  // Closing replaces the unread alarm: group_sos is no longer among the unread entries.
  expect(await heard()).toEqual(['group_resolved']);

  // The earlier call is closed and its stored id removed, so this one gets a new id and becomes a
  // second incident, listed after the closed one.
  await sendGroupSos(groupId);
  const calls = useRecordingGroup.getState().group!.incidents;
  expect(calls.map(({ closedAt }) => closedAt !== undefined)).toEqual([true, false]);
  // The author of a call doesn't become a responder to it, even when the command succeeds.
  await answerGroupSos(groupId, calls[1]!.id, true);
  expect(useRecordingGroup.getState().group?.incidents[1]?.responders).toEqual([]);
});

test('a call for help whose answer is lost counts as heard, also when it is over before it is seen', async () => {
  const { groupId } = await company();
  const isHeard = async (since: number) => {
    await refreshGroup(groupId);
    return isCallHeard(useRecordingGroup.getState().group!, anna.id, since);
  };
  const since = Date.now();
  // An open call by somebody else is in the group from the start, so the false below also shows
  // that only the rider's own calls count.
  await act(boris, 'recording_group', 'sos', { groupId, commandId: randomUuid() });
  backend.trouble.add('offline', 1, 'recording_group');
  await expect(sendGroupSos(groupId)).rejects.toMatchObject(CUT_OFF);
  expect(await isHeard(since)).toBe(false);

  backend.trouble.add('lost', 1, 'recording_group');
  await expect(sendGroupSos(groupId)).rejects.toMatchObject(CUT_OFF);
  const { incidents } = await seenBy(anna, groupId);
  const { id: incidentId } = incidents.find(({ authorId }) => authorId === anna.id)!;
  // Closed before the app has seen it open: `closedAt` is later than `since`, and that alone makes
  // it count as heard. Measured from the present moment the same closed call no longer counts.
  await act(anna, 'recording_group', 'resolve', { groupId, incidentId });
  expect(await isHeard(since)).toBe(true);
  // The next one has yet to arrive.
  expect(await isHeard(Date.now())).toBe(false);
});

test.each([
  ['full', ['setItem', 'removeItem']],
  ['broken', ['getItem', 'setItem', 'removeItem']],
] as const)(
  'a phone whose storage is %s calls for help all the same, and once',
  async (_, failing) => {
    const { groupId } = await company();
    await sendGroupSos(groupId);
    const [earlier] = (await seenBy(boris, groupId)).incidents;
    // When only writing fails, `getItem` still gives the id of the earlier call, which the group
    // store knows as closed, so a new id is drawn. When reading fails too, there is no stored id
    // and the result is the same. The retry then carries yet another id, because the lost one was
    // never stored. The server still keeps one open call, hence two incidents and not three.
    for (const method of failing) jest.spyOn(keyValue, method).mockRejectedValue(new Error('full'));
    await resolveGroupSos(groupId, earlier!.id);

    backend.trouble.add('lost', 1, 'recording_group');
    await expect(sendGroupSos(groupId)).rejects.toMatchObject(CUT_OFF);
    await sendGroupSos(groupId);
    const { incidents } = await seenBy(boris, groupId);
    expect(incidents.map(({ closedAt }) => closedAt !== undefined)).toEqual([true, false]);
  },
);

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
  // Each repeat has a new command id but meets the call that is still open. One without a place
  // keeps the known place, and one with an infinite time changes nothing, its coordinates 61 and
  // 31 included.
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
  // Leaving takes the alarm out of the inbox, yet the news of the closing still reaches the rider
  // who left.
  expect(news.map(({ kind }) => kind)).toEqual(['group_resolved']);
});

test('a call closed from another phone makes the next one new', async () => {
  const { groupId } = await company();
  await sendGroupSos(groupId);
  const incidentId = useRecordingGroup.getState().group!.incidents[0]!.id;
  // The app isn't told of this, so its store still holds the incident as open and `sendGroupSos`
  // sends that id first. The server refuses it with sos_closed, and the call goes out again under
  // a fresh id, which makes the second incident.
  await act(anna, 'recording_group', 'resolve', { groupId, incidentId });
  await sendGroupSos(groupId);
  expect((await seenBy(boris, groupId)).incidents).toHaveLength(2);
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
  // The refusal also puts the old group, with its open call, into the group store, so the rider
  // can close it from there. Closing clears the binding's error, and the same attachment then
  // succeeds.
  await expect(attachRideGroup(next)).rejects.toMatchObject({ message: 'open_sos' });
  const { id, incidents } = useRecordingGroup.getState().group!;
  expect(id).toBe(groupId);
  await resolveGroupSos(groupId, incidents[0]!.id);
  expect(useRideBinding.getState().error).toBe('');
  await attachRideGroup(next);
  expect((await seenBy(boris, groupId)).incidents[0]?.closedAt).toBeDefined();
});

const NO_ANSWER = 'SOS не подтверждён.';

// The first two messages contain spaces, so they aren't bare codes of the server and end in the
// caller's own text. A bare code gets its specific text if it has one, as open_sos does, or else
// the general one. A sentence already meant for the rider passes unchanged.
test.each([
  ['Network request failed', NO_ANSWER],
  ['upstream connect error', NO_ANSWER],
  ['sos_closed', 'Не удалось выполнить действие. Попробуйте ещё раз.'],
  ['open_sos', 'Сначала закройте активный сигнал помощи.'],
  ['Заезд уже завершён или изменился.', 'Заезд уже завершён или изменился.'],
])('after "%s" the rider who called for help reads "%s"', (message, text) => {
  expect(sosError(new Error(message), NO_ANSWER)).toBe(text);
});
