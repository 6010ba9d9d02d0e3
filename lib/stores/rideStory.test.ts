/*
 * Plays one long ride through a pause, a killed app and a recovery, then compares the stored track
 * and figures with the fixes that the simulated rider produced.
 */
import { resetDevice, restartApp } from '@/test/device';
import { passTime } from '@/test/platform/clock';
import { openApp, rider } from '@/test/recording';

beforeEach(() => {
  resetDevice();
  jest.resetModules();
});

const HOUR = 3600;
/**
 * One fix in ten seconds, so an hour gives 360 fixes.
 */
const slow = { every: 10 };

test('a day of riding with pauses and a crash keeps every point once and the right figures', async () => {
  const anna = rider();
  let app = await openApp();
  await app.session().startSession({ type: 'enduro' });
  await anna.ride(HOUR, slow);

  app.session().pauseSession();
  passTime(30 * 60_000);
  await app.session().resumeSession();
  await anna.ride(HOUR, slow);
  // The second stretch counts from its first fix, ten seconds after the resume: 7200 - 10 = 7190.
  expect(app.session()).toMatchObject({ elapsed: 2 * HOUR - 10, isPaused: false });

  // The screen is off when the phone kills the app; its service goes on with the next fixes.
  restartApp();
  app = await openApp();
  // These 60 fixes reach only the background queue, so the recovery has to fetch them from there.
  await anna.ride(10 * 60, { ...slow, channels: 'background' });
  expect(await app.session().recoverSession()).toBe(true);
  expect(app.session()).toMatchObject({ recoveryStatus: 'resumed', recoveryNotice: true });
  await anna.ride(HOUR, slow);

  const id = (await app.session().stopSession())!;
  const track = await app.getSessionPoints(id);
  // Comparing the whole list catches lost, doubled and misplaced points alike.
  expect(track.map(({ timestamp }) => timestamp)).toEqual(
    anna.fixes.map(({ timestamp }) => timestamp),
  );
  const starts = track.filter(({ segmentStart }) => segmentStart).map(({ timestamp }) => timestamp);
  // The first hour fills indexes 0 to 359. The second hour and the queued fixes add 360 + 60, so
  // the resume after the crash starts at 780.
  expect(starts).toEqual([360, 780].map((index) => anna.fixes[index]!.timestamp));

  const ride = (await app.getLocalSession(id))!;
  // Three stretches, each without the way and the time up to its first fix.
  expect(ride).toMatchObject({ type: 'enduro', avgSpeedKmh: 36, maxSpeedKmh: 36 });
  expect(ride.durationSec).toBe(3 * HOUR + 600 - 2 * 10);
  // At 10 metres a second this is 113700 metres; the precision of -2 allows a difference of 50.
  expect(ride.distanceM).toBeCloseTo((3 * HOUR + 600 - 3 * 10) * 10, -2);
  expect(app.session()).toMatchObject({ isRecording: false, sessionId: id });
  expect(await app.session().recoverSession()).toBe(false);
});
