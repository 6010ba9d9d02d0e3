/*
 * Puts whole rides through a simulated device and checks that time, distance and points survive
 * jumping clocks, lost GPS, killed apps, account changes and failing database statements. A
 * typical test opens the app, lets a rider send one fix a second about 10 m apart, finishes
 * through the session store and compares the stored ride with the fixes that the rider kept.
 * Expected figures are therefore counts of seconds and of gaps between fixes. After restartApp the
 * app is opened again and has to go on from what was stored.
 */
import { resetDevice, restartApp } from '@/test/device';
import { emitPressure, setBarometerPresent } from '@/test/platform/barometer';
import { passTime, setWallTime, wallTime } from '@/test/platform/clock';
import { backgroundUpdates, emitFix, fixAt, watchCount } from '@/test/platform/location';
import { interceptStatements } from '@/test/platform/sqlite';
import { runLocationTask } from '@/test/platform/tasks';
import { ANNA, BORIS, openApp, rider, settle } from '@/test/recording';

beforeEach(() => {
  // The session store and its engine live at module level, so the module registry is emptied along
  // with the device; otherwise a ride could leak into the next test.
  resetDevice();
  jest.resetModules();
});

/** Makes the next statement that contains the words fail, as often as told. */
function failStatements(words: string, times: number): void {
  // Statements without the words don't use up the count, since the decrement runs after the match;
  // once it is spent, matching statements pass again.
  interceptStatements((sql) => {
    if (sql.includes(words) && times-- > 0) throw new Error('disk I/O error');
  });
}

// Of the 300 silent seconds 30 count, so the clock shows 60 + 30 = 90. The second stretch counts
// from its first fix, which makes 59 s of 60 fixes. Each stretch has 59 gaps of 10 m, 1180 m
// together, and the precision of -1 allows a difference below 5 m.
test('minutes without GPS count 30 s and no distance', async () => {
  const app = await openApp();
  const anna = rider();
  await app.session().startSession();
  await anna.ride(60);
  await anna.ride(300, { channels: 'none' });
  expect(app.session().elapsed).toBe(90);
  await anna.ride(60);
  const id = await app.session().stopSession();
  const { durationSec, distanceM } = (await app.getLocalSession(id!))!;
  expect(durationSec).toBe(60 + 30 + 59);
  expect(distanceM).toBeCloseTo(2 * 59 * 10, -1);
});

// The clock goes back an hour after the first minute, yet the finish is dated 120 s after the
// start and not an hour earlier. 120 fixes have 119 gaps, so the step across the jump counts
// towards the distance as well.
test('a clock that is set back loses neither time nor points', async () => {
  const app = await openApp();
  const anna = rider();
  await app.session().startSession();
  await anna.ride(60);
  setWallTime(wallTime() - 3_600_000);
  await anna.ride(60);
  const id = await app.session().stopSession();

  const ride = (await app.getLocalSession(id!))!;
  expect(ride).toMatchObject({ durationSec: 120, finishedAt: '2026-05-02T07:02:00.000Z' });
  expect(ride.distanceM).toBeCloseTo(119 * 10, -1);
  const track = await app.getSessionPoints(id!);
  expect(track.map(({ lat }) => lat)).toEqual(anna.fixes.map(({ latitude }) => latitude));
});

test('a fast clock that is set right leaves every satellite fix once, at its time', async () => {
  const AHEAD_MS = 9000;
  setWallTime(wallTime() + AHEAD_MS);
  const anna = rider();
  const app = await openApp();
  await app.session().startSession();
  await anna.ride(30, { clockAheadMs: AHEAD_MS });
  setWallTime(wallTime() - AHEAD_MS);
  await anna.ride(5);
  // The last three fixes come a second time, now through the background task. The track must still
  // hold 30 + 5 + 25 = 60 timestamps, with none repeated.
  await runLocationTask('velq-background-location', anna.fixes.slice(-3));
  await anna.ride(25);
  const id = (await app.session().stopSession())!;
  const track = await app.getSessionPoints(id);
  expect(track.map(({ timestamp }) => timestamp)).toEqual(
    anna.fixes.map(({ timestamp }) => timestamp),
  );
  expect((await app.getLocalSession(id))!.durationSec).toBeCloseTo(60, -1);
});

// The second ten fixes are dated ten minutes before the first ten, so sorting by timestamp alone
// would mix up the track; latitude shows the true order. The 80 fixes have 79 gaps, 790 m, and the
// bound of 770 m lets less than 20 m go missing.
test('fixes dated by a clock that was set back stay in order when the app is killed', async () => {
  const anna = rider();
  let app = await openApp();
  await app.session().startSession();
  await anna.ride(10);
  setWallTime(wallTime() - 600_000);
  await anna.ride(10);
  restartApp();
  app = await openApp();
  await anna.ride(50, { channels: 'background' });
  await app.session().recoverSession();
  await anna.ride(10);
  const id = (await app.session().stopSession())!;
  const track = await app.getSessionPoints(id);
  expect(track.map(({ lat }) => lat)).toEqual(anna.fixes.map(({ latitude }) => latitude));
  expect((await app.getLocalSession(id))!.distanceM).toBeGreaterThan(770);
});

test.each([
  ['while the app is open', false],
  ['when the app is killed right after it', true],
])('a ride lets go of the place that the phone remembered: %s', async (_name, isKilled) => {
  let app = await openApp();
  await app.session().startSession();
  const id = app.session().sessionId!;
  // This fix is three hours older than the ride. It arrives over both channels and still makes one
  // point, which stays until the rider's own fixes take its place.
  const home = fixAt({ latitude: 55, timestamp: wallTime() - 3 * 3_600_000 });
  emitFix(home);
  await runLocationTask('velq-background-location', [home]);
  await settle();
  expect(app.session().points).toHaveLength(1);
  const anna = rider();
  if (isKilled) {
    restartApp();
    app = await openApp();
    await anna.ride(5, { channels: 'background' });
    await app.session().recoverSession();
  }
  await anna.ride(60);
  expect(app.session().points[0]!.lat).toBe(anna.fixes[0]!.latitude);
  await app.session().stopSession();
  const track = await app.getSessionPoints(id);
  expect(track.map(({ lat }) => lat)).toEqual(anna.fixes.map(({ latitude }) => latitude));
});

test('fixes without an altitude add no climb', async () => {
  const app = await openApp();
  const anna = rider();
  await app.session().startSession();
  for (let second = 0; second < 100; second += 1) {
    // Altitude climbs from 200 to 299 m, but seconds 5, 15, 25 and so on report 0. Taken as a
    // height, each 0 would add over 200 m on the way back up; left out, the climb stays just under
    // 100 m.
    await anna.ride(1, { altitude: second % 10 === 5 ? 0 : 200 + second });
  }
  const id = (await app.session().stopSession())!;
  const { elevationGainM } = (await app.getLocalSession(id))!;
  expect(elevationGainM).toBeGreaterThan(80);
  expect(elevationGainM).toBeLessThan(100);
});

// By the phone's clock these fixes look three hours old, like the remembered place in an earlier
// test, but here they belong to the ride. There are 10 + 600 + 10 = 620 of them, and 618 s is that
// less one second for each stretch.
test('a clock that runs ahead of the satellites loses nothing, not even when the app is killed', async () => {
  const AHEAD_MS = 3 * 3_600_000;
  setWallTime(wallTime() + AHEAD_MS);
  const anna = rider();
  let app = await openApp();
  await app.session().startSession();
  await anna.ride(10, { clockAheadMs: AHEAD_MS });
  restartApp();
  app = await openApp();
  await anna.ride(600, { clockAheadMs: AHEAD_MS, channels: 'background' });
  await app.session().recoverSession();
  await anna.ride(10, { clockAheadMs: AHEAD_MS });
  const id = (await app.session().stopSession())!;
  const track = await app.getSessionPoints(id);
  expect(track.map(({ timestamp }) => timestamp)).toEqual(
    anna.fixes.map(({ timestamp }) => timestamp),
  );
  // Each of the two stretches lacks the way to its first fix.
  expect((await app.getLocalSession(id))!.durationSec).toBeGreaterThanOrEqual(618);
});

test('a bundle of old fixes takes its place in the finished ride', async () => {
  setBarometerPresent(true);
  const app = await openApp();
  const anna = rider();
  await app.session().startSession();
  // The satellites begin to read 12 m too high once the barometer is calibrated.
  for (const altitude of [150, 162]) {
    for (let i = 0; i < 60; i++) {
      emitPressure(995);
      await anna.ride(1, { channels: 'foreground', altitude });
    }
  }
  // Built before the time passes: the fixes are dated for the 60 seconds ahead and lie 0.00009
  // degrees of latitude apart, about 10 m, to fill the silence that follows.
  const late = Array.from({ length: 60 }, (_, second) =>
    fixAt({
      altitude: 162,
      latitude: anna.fixes.at(-1)!.latitude + (second + 1) * 0.00009,
      speed: 10,
      timestamp: wallTime() + (second + 1) * 1000,
    }),
  );
  await anna.ride(60, { channels: 'none' });
  await anna.ride(10, { channels: 'foreground', altitude: 162 });
  // The bundle comes after ten newer fixes, so it belongs in the middle of the track. 120 + 60 +
  // 10 = 190 points have 189 gaps, 1890 m, and the steady pressure keeps the 12 m step of the
  // satellites out of the climb.
  await runLocationTask('velq-background-location', late);
  const id = await app.session().stopSession();
  const { distanceM, elevationGainM } = (await app.getLocalSession(id!))!;
  expect(distanceM).toBeCloseTo(189 * 10, -1);
  expect(elevationGainM).toBeLessThan(1);
  expect(app.session().points).toHaveLength(190);
});

// The pressure stays at about 1011.8 throughout, so a climb would have to come from calibration or
// from the satellite altitudes. Rounds 14 and 29 have a poor accuracy of 60, and even they must
// leave the climb at 0.
test('a level ride by the barometer has no climb', async () => {
  setBarometerPresent(true);
  const app = await openApp();
  const anna = rider();
  await app.session().startSession();
  for (let i = 0; i < 40; i++) {
    // 150 m under high pressure, which an uncalibrated barometer takes for 12 m.
    emitPressure(1030 * (1 - 150 / 44_330) ** 5.255);
    await anna.ride(1, { accuracy: i % 15 === 14 ? 60 : 5 });
  }
  const id = await app.session().stopSession();
  expect((await app.getLocalSession(id!))!.elevationGainM).toBeCloseTo(0, 6);
});

test('a ride that has lost its GPS gets it back when the rider returns to the app', async () => {
  const app = await openApp();
  const anna = rider();
  await app.session().startSession();
  await anna.ride(10);
  // Imported here because the registry was reset: an import at the top of the file would give a
  // separate copy of the module, not the one that the app uses.
  const { stopTracking } = await import('@/lib/tracking/tracking');
  await stopTracking(app.session().sessionId!);
  await anna.ride(60);
  await app.session().recoverSession();
  await anna.ride(10);
  expect(app.session()).toMatchObject({ isPaused: false, recoveryNotice: true });
  // The 60 seconds without GPS leave no points, and the way between the two stretches isn't
  // bridged: each has 9 gaps of 10 m, 180 m together.
  expect(app.session().points).toHaveLength(20);
  expect(app.session().distance).toBeCloseTo(2 * 9 * 10, -1);
});

test('a ride stays with its rider when accounts change', async () => {
  const app = await openApp(ANNA);
  const [anna, boris] = [rider(), rider()];
  await app.session().startSession();
  await anna.ride(10);
  app.signIn(BORIS);
  await app.session().reconcileAccount(BORIS);
  await boris.ride(2);
  expect(app.session()).toMatchObject({ isRecording: false, sessionId: null, points: [] });
  expect(watchCount()).toBe(0);

  expect(await app.session().recoverSession()).toBe(false);
  await app.session().startSession();
  await boris.ride(20);
  const his = (await app.session().stopSession())!;

  app.signIn(ANNA);
  await app.session().reconcileAccount(ANNA);
  expect(await app.session().recoverSession()).toBe(true);
  await app.session().resumeSession();
  await anna.ride(5);
  const hers = (await app.session().stopSession())!;

  expect(await app.getLocalSession(his)).toMatchObject({ ownerId: BORIS, durationSec: 20 });
  // Her time is 10 s up to the account change and 4 s after the resume, since that stretch counts
  // from the first of its 5 fixes.
  expect(await app.getLocalSession(hers)).toMatchObject({ ownerId: ANNA, durationSec: 14 });
  expect(await app.getSessionPoints(hers)).toHaveLength(15);
});

test('a finish that an account change overtakes keeps the figures of the ride', async () => {
  const app = await openApp(ANNA);
  await app.session().startSession();
  await rider().ride(10);
  app.signIn(BORIS);
  // The change isn't awaited: the loop below lets promises advance turn by turn until the ride is
  // paused, so the finish begins while the change is still under way. If no pause came, the loop
  // would never end.
  const change = app.session().reconcileAccount(BORIS);
  while (!app.session().isPaused) await Promise.resolve();
  const id = (await app.session().stopSession())!;
  await change;
  expect(await app.getLocalSession(id)).toMatchObject({ ownerId: ANNA, durationSec: 10 });
  expect((await app.getLocalSession(id))!.distanceM).toBeCloseTo(90, 1);
  expect(app.session()).toMatchObject({ isRecording: false, sessionId: null });
});

describe('a database that fails', () => {
  beforeEach(() => jest.spyOn(console, 'warn').mockImplementation(() => {}));

  test('once while riding: the finish stores what is missing', async () => {
    const app = await openApp();
    const anna = rider();
    await app.session().startSession();
    failStatements('INSERT OR IGNORE INTO local_points', 1);
    // With the foreground channel alone, no background copy of a fix can stand in for the write
    // that failed; the finish has to repeat it.
    await anna.ride(10, { channels: 'foreground' });
    expect(app.session()).toMatchObject({ isPaused: false, elapsed: 10 });
    const id = (await app.session().stopSession())!;
    expect(await app.getSessionPoints(id)).toHaveLength(10);
  });

  test.each([
    ['the clock', 'SET elapsed_sec'],
    ['the end of GPS', 'DELETE FROM local_recording_state'],
  ])(
    'at a pause, with %s: the ride still stands after the app was killed',
    async (_what, words) => {
      let app = await openApp();
      const anna = rider();
      await app.session().startSession();
      await anna.ride(10);
      // Two failures against three rounds of a second each give the repeats time to get through
      // before the app is killed. Those 3 s belong to the pause, so elapsed stays 10.
      failStatements(words, 2);
      app.session().pauseSession();
      for (let second = 0; second < 3; second += 1) {
        await settle();
        passTime(1000);
      }
      await settle();
      expect(backgroundUpdates().size).toBe(0);
      restartApp();
      app = await openApp();
      await app.session().recoverSession();
      expect(app.session()).toMatchObject({
        isPaused: true,
        recoveryStatus: 'paused',
        elapsed: 10,
      });
    },
  );

  test('at the finish: the ride stays, and the next finish keeps its time', async () => {
    const app = await openApp();
    await app.session().startSession();
    await rider().ride(10);
    failStatements('SET finished_at', 1);
    await expect(app.session().stopSession()).rejects.toThrow('disk I/O error');
    expect(app.session()).toMatchObject({ isRecording: true, isPaused: true });
    // A minute passes between the finishes, yet the stored end stays at 07:00:10, where the first
    // attempt ended the ride, and not at 07:01:10.
    passTime(60_000);
    const id = (await app.session().stopSession())!;
    expect(await app.getLocalSession(id)).toMatchObject({
      durationSec: 10,
      finishedAt: '2026-05-02T07:00:10.000Z',
    });
  });

  test('with the end of GPS at the finish: it ends all the same, and the ride stays', async () => {
    const app = await openApp();
    await app.session().startSession();
    await rider().ride(10);
    failStatements('DELETE FROM local_recording_state', 2);
    // The finish fails, but GPS must not stay on because of it: a second later no background
    // updates are left, while the ride is still loaded and paused.
    await expect(app.session().stopSession()).rejects.toThrow('disk I/O error');
    await settle();
    passTime(1000);
    await settle();
    expect(backgroundUpdates().size).toBe(0);
    expect(app.session()).toMatchObject({ isRecording: true, isPaused: true });
  });

  test('for a ride that is deleted then: the next ride finishes all the same', async () => {
    const app = await openApp(ANNA);
    await app.session().startSession();
    failStatements('INSERT OR IGNORE INTO local_points', 3);
    await rider().ride(3, { channels: 'foreground' });
    // The failed point writes lose their ride's row here. A retry drops the writes of a ride that
    // it can't find, so they can't hold up what follows.
    await app.purgeAccountRows(await app.getDB(), ANNA);
    app.signIn(BORIS);
    await app.session().reconcileAccount(BORIS);
    await app.session().startSession();
    await rider().ride(3);
    expect(await app.session().stopSession()).not.toBeNull();
  });

  test.each([1, 3, 6, 12, 24])(
    'with the end of GPS, repeated while the ride goes on (after %i turns): GPS stays on',
    async (turns) => {
      const app = await openApp();
      const anna = rider();
      await app.session().startSession();
      await anna.ride(10);
      failStatements('DELETE FROM local_recording_state', 1);
      app.session().pauseSession();
      await settle();
      const resumed = app.session().resumeSession();
      // The second that passes below sets off the repeat of the failed DELETE. Varying the promise
      // turns before it lets the repeat land at different stages of the resume, and at none of
      // them may it end the GPS of the resumed ride: 10 + 10 points must arrive.
      for (let i = 0; i < turns; i += 1) await Promise.resolve();
      passTime(1000);
      await resumed;
      await settle();
      await anna.ride(10);
      expect(app.session().points).toHaveLength(20);
    },
  );

  test('for lack of space: says so, writes everything once there is some, and goes on', async () => {
    let app = await openApp();
    const anna = rider();
    await app.session().startSession();
    const id = app.session().sessionId!;
    await anna.ride(10);
    let attempts = 0;
    const free = interceptStatements((sql) => {
      if (!/^\s*(INSERT|UPDATE)/.test(sql) || sql.includes('diagnostic')) return;
      if (sql.includes('INTO local_background_points')) attempts += 1;
      throw new Error('Error code 13: database or disk is full');
    });
    await anna.ride(20);
    expect(app.session()).toMatchObject({ isStorageFull: true, isPaused: false });
    expect(app.session().points).toHaveLength(30);
    // 20 attempts for 20 fixes: the growing backlog must not multiply the inserts.
    expect(attempts).toBe(20);

    app.session().pauseSession();
    await settle();
    // While nothing can be written, resuming leaves the ride paused and no GPS watch running.
    await app.session().resumeSession();
    expect(app.session()).toMatchObject({ isPaused: true, isStorageFull: true });
    expect(watchCount()).toBe(0);

    free();
    passTime(1000);
    await settle();
    expect(app.session().isStorageFull).toBe(false);
    await app.session().resumeSession();
    await anna.ride(5);
    // Reading after a restart shows what reached the database and not just memory: 10 + 20 + 5
    // points.
    restartApp();
    app = await openApp();
    expect(await app.getSessionPoints(id)).toHaveLength(35);
  });

  test('for lack of space in a pause that others follow: the ride takes nothing of it', async () => {
    const app = await openApp();
    const { listenToRides } = await import('@/lib/tracking/rideListener');
    const nothing = async () => {};
    // This listener asks for GPS during a pause, so fixes keep coming that the ride itself must
    // not take.
    listenToRides({ onPoint: nothing, needsPausedGps: () => true, onFinish: nothing });
    const anna = rider();
    await app.session().startSession();
    await anna.ride(10);
    const free = interceptStatements((sql) => {
      if (/^\s*(INSERT|UPDATE)/.test(sql)) throw new Error('database or disk is full');
    });
    await anna.ride(5);
    app.session().pauseSession();
    await anna.ride(5);
    free();
    // With a dark screen nothing but the next batch comes.
    await runLocationTask('velq-background-location', [fixAt({ timestamp: wallTime() + 1 })]);
    const id = (await app.session().stopSession())!;
    // The 15 points are 10 from before the disk filled and 5 from after. The 5 of the pause
    // couldn't be stored either, and they must stay out once writing works again.
    expect(await app.getSessionPoints(id)).toHaveLength(15);
  });

  test('in the background: the next batch brings the lost fixes along', async () => {
    const app = await openApp();
    const anna = rider();
    await app.session().startSession();
    const id = app.session().sessionId!;
    // The points are read while the ride is still on, so no finish can have rescued the lost fix;
    // a later batch has to bring it.
    failStatements('INSERT INTO local_background_points', 1);
    await anna.ride(3, { channels: 'background' });
    await settle();
    expect(await app.getSessionPoints(id)).toHaveLength(3);
  });
});
