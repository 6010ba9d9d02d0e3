/*
 * Starts the ride runtime and drives it through the stores, the app's activity and simulated
 * position fixes, then checks the notification, the reported presence, the published points and
 * the request for participants. The begin helper leaves the stop function in a shared variable,
 * which the clean-up calls after each test. Changes whose effect is asynchronous are followed by
 * settle before anything is expected.
 */
import { resetDevice } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';
import { passTime } from '@/test/platform/clock';
import { emitFix, locationPermission, setLocation, watchCount } from '@/test/platform/location';
import { shownRecordingStatus } from '@/test/platform/recordingStatus';
import { ANNA, BORIS, settle } from '@/test/recording';
import { useSessionStore } from '@/lib/stores/sessionStore';

import * as groupCommand from './groupCommand';
import * as groups from './groups';
import * as groupSharing from './groupSharing';
import { useParticipantsPanel } from './participantsPanel';
import { startRecordingRuntime } from './recordingRuntime';
import { useRideBinding } from './rideBinding';
import * as sharingMarker from './sharingMarker';

const GROUP = { id: 'g', ownerId: BORIS, title: '', members: [], incidents: [] };
const RIDE = { isRecording: true, isPaused: false, sessionId: 'ride', ownerId: ANNA, elapsed: 0 };

let stop: () => void;
const begin = (accountId = ANNA) => {
  stop = startRecordingRuntime(accountId);
};

beforeEach(() => {
  resetDevice();
  useSessionStore.setState({ ...RIDE, distance: 0 });
});
afterEach(() => {
  // Comes before the group is emptied, so that the runtime's subscriptions don't react to the
  // clean-up.
  stop();
  groups.useRecordingGroup.setState({ group: null, error: '' });
  jest.restoreAllMocks();
});

test('the notification follows the ride every 5 s, and only for its owner', async () => {
  begin();
  await settle();
  // 4 s falls into the same step as 0, since floor(4 / 5) is 0, so the new distance alone sends
  // nothing. 5 s opens step 1 and carries both values.
  useSessionStore.setState({ elapsed: 4, distance: 40 });
  await settle();
  expect(shownRecordingStatus()).toMatchObject({ sessionId: 'ride', elapsedSec: 0 });
  useSessionStore.setState({ elapsed: 5, distance: 50 });
  await settle();
  expect(shownRecordingStatus()).toMatchObject({ elapsedSec: 5, distanceM: 50 });

  stop();
  // The stored ride still runs but belongs to the other rider, so this account has nothing to
  // show.
  begin(BORIS);
  await settle();
  expect(shownRecordingStatus()).toBeNull();
});

test('the group hears what the rider does, while the app is in front', async () => {
  const report = jest.spyOn(groupCommand, 'updateGroupPresence').mockResolvedValue();
  const reported = async () => {
    await settle();
    // Taking the calls out of the mock leaves each expectation with only what was reported since
    // the one before.
    return report.mock.calls.splice(0).map(([, activity]) => activity);
  };
  groups.useRecordingGroup.setState({ group: GROUP });
  begin();
  // Another group's ride: this rider is only there.
  useRideBinding.setState({ binding: null, hydrated: true });
  expect(await reported()).toEqual(['ready']);

  const binding = { ownerId: ANNA, sessionId: 'ride', groupId: 'g', revision: 1, generation: 1 };
  useRideBinding.setState({ binding });
  expect(await reported()).toEqual(['recording']);
  useSessionStore.setState({ isPaused: true });
  expect(await reported()).toEqual(['paused']);
  // In the background even 20 s bring no report. Coming back to the front repeats the activity,
  // although it hasn't changed.
  setAppActivity('background');
  passTime(20_000);
  expect(await reported()).toEqual([]);
  setAppActivity('active');
  expect(await reported()).toEqual(['paused']);
  useSessionStore.setState({ isRecording: false, isPaused: false });
  expect(await reported()).toEqual(['finished']);
});

describe('a paused ride of a rider who shares the position', () => {
  let publish: jest.SpyInstance;
  beforeEach(() => {
    jest.spyOn(sharingMarker, 'isSharingLocally').mockReturnValue(true);
    publish = jest.spyOn(groupSharing, 'publishGroupPoint').mockResolvedValue();
    groups.useRecordingGroup.setState({ group: GROUP });
  });

  test('goes on telling the group where the rider is', async () => {
    begin();
    await settle();
    expect(watchCount()).toBe(0);
    useSessionStore.setState({ isPaused: true });
    await settle();
    // 101 m is just over the limit and null is unknown, so only the third fix goes out. Its speed
    // is converted from 10 m/s to 36 km/h.
    emitFix({ accuracy: 101 });
    emitFix({ accuracy: null });
    emitFix({ accuracy: 100, speed: 10 });
    expect(publish.mock.calls).toEqual([[expect.objectContaining({ accuracy: 100, speed: 36 })]]);
    useSessionStore.setState({ isPaused: false });
    // Needs no settle: the store calls its listeners at once, and the check ends the watch in the
    // same turn.
    expect(watchCount()).toBe(0);
  });

  test('says when it may not', async () => {
    setLocation({ answers: { ...permissions('denied') } });
    // The pause is there before the runtime begins, so its first check, not a store change, asks
    // for permission.
    useSessionStore.setState({ isPaused: true });
    begin();
    await settle();
    expect(groups.useRecordingGroup.getState().error).toMatch(/^Разрешите геопозицию/);
  });
});

/**
 * May stand below its use, because the test body runs only after the whole module has been
 * evaluated.
 */
const permissions = (status: 'denied') => ({
  foreground: locationPermission(status),
  background: locationPermission(status),
});

test('the end of the ride closes the participants', () => {
  begin();
  // Set directly, since open does nothing without a signed-in identity.
  useParticipantsPanel.setState({ request: { owner: ANNA, epoch: 1, eventId: null, serial: 1 } });
  useSessionStore.setState({ isRecording: false });
  expect(useParticipantsPanel.getState().request).toBeNull();
});
