/*
 * Drives GPS tracking from start to stop on a simulated device: the foreground watch, the
 * background task, the stored mark of the active ride and the shared GPS state. Modules are loaded
 * afresh for each test, and again after a simulated restart, so that what lives in memory is gone
 * while stored data has to carry the ride on. Time and app activity are moved by hand.
 */
import { main } from '@/package.json';
import { resetDevice, restartApp } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';
import { passDarkTime, passTimeUntil, wallTime } from '@/test/platform/clock';
import {
  backgroundUpdates,
  emitFix,
  emitLocationError,
  setLocation,
  watchCount,
} from '@/test/platform/location';
import { setRelease } from '@/test/platform/release';
import { runLocationTask } from '@/test/platform/tasks';

const OWNER = 'a0000000-0000-4000-8000-000000000001';
const TASK = 'velq-background-location';

/**
 * Imports at call time, because modules loaded at the top would keep their state over
 * `jest.resetModules` and a restart. After a restart, `app` has to be assigned again.
 */
async function openTracking() {
  const { useRecordingGps } = await import('./recordingGps');
  return {
    ...(await import('./tracking')),
    ...(await import('@/lib/db/points')),
    ...(await import('@/test/rides')),
    ...(await import('./rideListener')),
    sessions: await import('@/lib/db/sessions'),
    // Reads the store at the moment of the call, so a test sees later changes too.
    gps: () => useRecordingGps.getState(),
  };
}

let app: Awaited<ReturnType<typeof openTracking>>;
let ride: string;
beforeEach(async () => {
  resetDevice();
  jest.resetModules();
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  jest.spyOn(console, 'error').mockImplementation(() => {});
  app = await openTracking();
  ride = await app.rideWith(OWNER);
});

const fixNow = () => ({ timestamp: wallTime() });

test('a start hands on fixes until the ride is stopped', async () => {
  const onPoint = jest.fn();
  await app.startTracking(onPoint, ride);
  expect(app.gps()).toMatchObject({ sessionId: ride, background: 'running' });
  expect(await app.getActiveRecordingSessionId()).toBe(ride);
  expect(backgroundUpdates().get(TASK)).toMatchObject({ notificationTitle: 'Запись заезда' });

  emitFix({ ...fixNow(), speed: 10 });
  // A latitude of 91 lies outside the valid range, so this fix reaches neither the listener nor
  // the store. The one before passes, with 10 m/s turned into 36 km/h.
  emitFix({ ...fixNow(), latitude: 91 });
  expect(onPoint.mock.calls).toEqual([[expect.objectContaining({ speed: 36 })]]);
  expect(app.gps().point).toEqual(onPoint.mock.calls[0][0]);

  await app.stopTracking(ride);
  emitFix(fixNow());
  expect(onPoint).toHaveBeenCalledTimes(1);
  expect([watchCount(), backgroundUpdates().size]).toEqual([0, 0]);
  expect(await app.getActiveRecordingSessionId()).toBeNull();
  // The ride's id stays in the store after a stop; only the state of the background channel
  // changes.
  expect(app.gps()).toMatchObject({ sessionId: ride, background: 'stopped' });
});

test('GPS belongs to one ride', async () => {
  const [first, second] = [jest.fn(), jest.fn()];
  await app.startTracking(first, ride);
  const other = await app.rideWith(OWNER);
  await expect(app.startTracking(second, other)).rejects.toThrow('GPS_ALREADY_OWNED');
  // A stop for a ride that doesn't hold GPS does nothing, so the first ride still gets its fix.
  await app.stopTracking(other);
  emitFix(fixNow());
  expect(first).toHaveBeenCalledTimes(1);

  // The same ride may start again: the new listener replaces the old one and the earlier watch is
  // removed, hence one call each and a single watch.
  await app.startTracking(second, ride);
  emitFix(fixNow());
  expect([first, second].map((onPoint) => onPoint.mock.calls.length)).toEqual([1, 1]);
  expect(watchCount()).toBe(1);

  restartApp();
  app = await openTracking();
  // The hold in memory is gone after the restart, but the stored mark still names the first ride.
  // Another ride is refused until that one has been stopped.
  await expect(app.startTracking(first, other)).rejects.toThrow('GPS_RECOVERY_REQUIRED');
  await app.stopTracking(ride);
  expect(backgroundUpdates().size).toBe(0);
  await app.startTracking(first, other);
});

test('the background channel starts only with the app open and its service running', async () => {
  setAppActivity('background');
  await expect(app.startTracking(jest.fn(), ride)).rejects.toMatchObject({
    code: 'FOREGROUND_START_NOT_ALLOWED',
  });
  expect(app.gps().background).toBe('unavailable');
  // The failed start left the hold and the mark in place, so a retry is possible at all; with the
  // app in the background it returns without trying.
  await app.retryBackgroundTracking(ride);
  expect(app.gps().background).toBe('unavailable');

  setAppActivity('active');
  setRelease({ isServiceRunning: false });
  // The wait for the service gives up by the clock, which stands still unless the test moves it.
  await expect(passTimeUntil(app.retryBackgroundTracking(ride))).rejects.toMatchObject({
    code: 'FOREGROUND_SERVICE_NOT_RUNNING',
  });
  setRelease({ isServiceRunning: null });
  await app.retryBackgroundTracking(ride);
  expect(app.gps().background).toBe('running');

  setLocation({ servicesEnabled: false });
  await expect(app.startTracking(jest.fn(), ride)).rejects.toMatchObject({
    code: 'LOCATION_SERVICES_DISABLED',
  });
});

test('a phone that goes into a pocket right after the start records', async () => {
  setRelease({ isServiceRunning: false });
  const start = app.startTracking(jest.fn(), ride);
  // The state is 'starting' before the updates are registered, so both are awaited. Going to the
  // background any earlier would test a refused start instead.
  while (app.gps().background !== 'starting' || backgroundUpdates().size === 0) {
    await new Promise(setImmediate);
  }
  await new Promise(setImmediate);
  setAppActivity('background');
  setRelease({ isServiceRunning: true });
  // Ten seconds exceed the 2000 ms allowed for the service to appear. The start still succeeds,
  // because the service is asked once more before the deadline is checked.
  passDarkTime(10_000);
  await passTimeUntil(start);
  expect(app.gps().background).toBe('running');
});

test('an account keeps GPS only for its own unfinished ride', async () => {
  await app.startTracking(jest.fn(), ride);
  await app.reconcileTrackingAccount(OWNER);
  expect(watchCount()).toBe(1);
  // Without an account no ride counts as one's own, so GPS stops.
  await app.reconcileTrackingAccount(null);
  expect([watchCount(), backgroundUpdates().size]).toEqual([0, 0]);

  await app.startTracking(jest.fn(), ride);
  // The owner is right this time; that the ride is finished is reason enough to stop.
  await app.sessions.finishLocalSession(ride, app.SUMMARY, new Date(wallTime()).toISOString());
  await app.reconcileTrackingAccount(OWNER);
  expect([watchCount(), backgroundUpdates().size]).toEqual([0, 0]);
});

describe('the background task', () => {
  // The second and the fifth fix are invalid, so an invalid one stands both amid the batch and at
  // its end.
  const fixes = [1, 2, 3, 4, 5].map((second) => ({
    timestamp: Date.UTC(2026, 4, 2, 7) + second * 1000,
    latitude: second === 2 || second === 5 ? 91 : 54,
  }));

  test('queues what is valid for the ride that runs and shares the newest point', async () => {
    const publish = jest.fn();
    app.listenToRides({ onPoint: publish, needsPausedGps: () => false, onFinish: jest.fn() });
    const onPoint = jest.fn();
    await app.startTracking(onPoint, ride);
    await app.sessions.checkpointSessionClock(ride, 0, wallTime(), 1);
    await runLocationTask(TASK, fixes);
    const times = [fixes[0]!, fixes[2]!, fixes[3]!].map(({ timestamp }) => timestamp);
    expect(onPoint.mock.calls.map(([point]) => point.timestamp)).toEqual(times);
    // The listener gets the three valid points, the others in the company just the newest: the
    // fourth fix, as the fifth is invalid.
    expect(publish.mock.calls.map(([point]) => point.timestamp)).toEqual(times.slice(-1));

    // The system starts the app again, only for the task.
    restartApp();
    app = await openTracking();
    // Delivers the same fixes again plus one from second 6. The queue gains only that one,
    // `times[2]` being second 4, so repeated fixes aren't stored twice.
    await runLocationTask(TASK, [...fixes, { timestamp: fixes[4]!.timestamp + 1000 }]);
    const queued = await app.drainBackgroundPoints(ride);
    expect(queued.map(({ timestamp }) => timestamp)).toEqual([...times, times[2]! + 2000]);
  });

  test('is there in a process that has no screen', async () => {
    await app.startTracking(jest.fn(), ride);
    await app.sessions.checkpointSessionClock(ride, 0, wallTime(), 1);
    restartApp();
    jest.doMock('expo-router/entry', () => ({}));
    jest.doMock('@/lib/platform/atStart', () => ({}));
    // Loads the app's real entry point with the router and start-up work mocked away. The task has
    // to be registered by what the entry imports itself.
    await import(`@/${main}`);
    await runLocationTask(TASK, fixes.slice(0, 1));
    // Comes after the task has run: opened earlier, it would load the tracking modules itself and
    // hide a missing import in the entry.
    app = await openTracking();
    expect(await app.drainBackgroundPoints(ride)).toHaveLength(1);
  });

  test('drops what belongs to no ride', async () => {
    // No ride was started, so the fixes have nowhere to go, valid or not.
    await runLocationTask(TASK, fixes);
    expect(await app.drainBackgroundPoints(ride)).toEqual([]);
    expect(app.gps().point).toBeNull();
  });

  test('shows errors of either channel without stopping the ride', async () => {
    await app.startTracking(jest.fn(), ride);
    emitLocationError('no satellites');
    // An error of the watch is just noted for diagnosis; one of the task marks the background
    // channel unavailable, which is what lets the retry start it again.
    expect(app.gps().background).toBe('running');
    await runLocationTask(TASK, { error: { code: 1, message: 'denied' } });
    expect(app.gps().background).toBe('unavailable');
    await app.retryBackgroundTracking(ride);
    expect(app.gps().background).toBe('running');
  });
});
