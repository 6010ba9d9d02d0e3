import { resetDevice, restartApp } from '@/test/device';
import { passTime, wallTime } from '@/test/platform/clock';
import { emitFix, fixAt } from '@/test/platform/location';
import { interceptStatements } from '@/test/platform/sqlite';
import { ANNA, openApp, rider, settle, type App } from '@/test/recording';
import { METRES_PER_DEGREE } from '@/test/trackPoints';

/** A whole ride in a few seconds. */
async function rideThrough(app: App, anna: ReturnType<typeof rider>): Promise<'finished'> {
  await app.session().startSession();
  await anna.ride(3);
  app.session().pauseSession();
  await anna.ride(1, { channels: 'none' });
  await app.session().resumeSession();
  await anna.ride(3);
  await app.session().stopSession();
  return 'finished';
}

const isRideWrite = (sql: string) =>
  /^\s*(INSERT|UPDATE|DELETE|COMMIT)/.test(sql) && !sql.includes('diagnostic_');

/** Resolves when the app dies, before its nth write: nothing of it ever goes on. */
function deathBeforeWrite(nth: number): Promise<'killed'> {
  let writes = 0;
  return new Promise((resolve) => {
    interceptStatements((sql) => {
      if (isRideWrite(sql)) writes += 1;
      if (writes < nth) return undefined;
      resolve('killed');
      return new Promise<void>(() => {});
    });
  });
}

test('killed before any write of a ride, the app goes on with what it had', async () => {
  let outcome: 'killed' | 'finished' = 'killed';
  let deaths = 0;
  for (; outcome === 'killed'; deaths++) {
    resetDevice();
    restartApp();
    const anna = rider();
    const first = await openApp();
    await first.getActiveRecordingSessionId();
    outcome = await Promise.race([deathBeforeWrite(deaths + 1), rideThrough(first, anna)]);
    const before = anna.fixes.map(({ timestamp }) => timestamp);

    restartApp();
    const app = await openApp();
    const isRecovered = await app.session().recoverSession();
    if (isRecovered) {
      await app.session().resumeSession();
      expect(app.session()).toMatchObject({ isRecording: true, isPaused: false });
      await anna.ride(2);
      await app.session().stopSession();
    }

    const rides = await app.getRecentLocalSessions(20, ANNA);
    expect(await app.getUnfinishedSession(ANNA)).toBeNull();
    // The only ride that can be missing is one that died before it was there.
    expect(rides).toHaveLength(before.length === 0 && !isRecovered ? 0 : 1);
    for (const { id, durationSec } of rides) {
      const track = await app.getSessionPoints(id);
      const times = track.map(({ timestamp }) => timestamp);
      const newest = isRecovered ? before.at(-1) : undefined;
      const all = anna.fixes.map(({ timestamp }) => timestamp);
      // A fix that was on its way to the disk is lost with the app, and no other.
      expect([all, all.filter((time) => time !== newest)]).toContainEqual(times);
      const starts = track.filter(({ segmentStart }) => segmentStart).length;
      expect(Math.abs(durationSec! - (times.length - starts))).toBeLessThanOrEqual(1);
    }
  }
  expect(deaths).toBeGreaterThan(30);
}, 120_000);

const HOUR_MS = 3_600_000;
const HOME = 57.78;

async function openAgain(afterMs: number): Promise<App> {
  restartApp();
  passTime(afterMs);
  const app = await openApp();
  await app.session().recoverSession();
  return app;
}

/** A minute of riding until the phone dies. */
async function rideUntilDeath(): Promise<ReturnType<typeof rider>> {
  resetDevice();
  restartApp();
  const anna = rider();
  await (await openApp()).session().startSession();
  await anna.ride(60);
  return anna;
}

/** The phone is somewhere for some seconds, or carried along, and its position wavers. */
async function stay(
  seconds: number,
  { at = HOME, carriedM = 0, speed = 0.5, accuracy = 15 } = {},
): Promise<void> {
  for (let second = 0; second < seconds; second += 1) {
    passTime(1000);
    const northM = (second % 7) * 3 + (carriedM * second) / seconds;
    const latitude = at + northM / METRES_PER_DEGREE;
    emitFix(fixAt({ latitude, speed, accuracy, timestamp: wallTime() }));
    await new Promise(setImmediate);
  }
  await settle();
}

test.each<[string, () => Promise<unknown>]>([
  ['at once', async () => undefined],
  ['after a while', () => stay(70)],
  [
    'after fixes from elsewhere',
    async () => {
      await stay(3, { at: HOME + 0.05, accuracy: 1500 });
      await stay(30);
      await stay(1, { at: HOME + 0.1 });
    },
  ],
  [
    'after an attempt that failed',
    async () => {
      await stay(10);
      const end = interceptStatements((sql) => {
        if (sql.includes('SET finished_at')) throw new Error('disk I/O error');
      });
      await expect((await openApp()).session().stopSession()).rejects.toThrow('disk I/O error');
      end();
      passTime(HOUR_MS);
    },
  ],
  [
    'after the phone has died there as well',
    async () => {
      await stay(10);
      await openAgain(5000);
      await stay(10);
      await openAgain(8 * HOUR_MS);
      await stay(10);
    },
  ],
])('a ride whose phone died ends there when it is finished at home %s', async (_when, wait) => {
  const anna = await rideUntilDeath();
  const diedAt = anna.fixes.at(-1)!.timestamp;
  await openAgain(3 * HOUR_MS);
  await wait();
  const app = await openApp();
  const id = (await app.session().stopSession())!;
  const track = await app.getSessionPoints(id);
  expect(track.map(({ timestamp }) => timestamp)).toEqual(
    anna.fixes.map(({ timestamp }) => timestamp),
  );
  expect(await app.getLocalSession(id)).toMatchObject({
    durationSec: 60,
    maxSpeedKmh: 36,
    finishedAt: new Date(diedAt).toISOString(),
  });
});

test.each<[string, number, (anna: ReturnType<typeof rider>) => Promise<unknown>]>([
  [
    'rides on and rests',
    HOUR_MS,
    async (anna) => {
      await anna.ride(10);
      await stay(60, { at: anna.fixes.at(-1)!.latitude });
    },
  ],
  ['rides in the yard', HOUR_MS, () => stay(60, { speed: 5 })],
  ['pushes the motorcycle', HOUR_MS, () => stay(300, { carriedM: 300, speed: 1 })],
  ['rides under trees', HOUR_MS, () => stay(300, { carriedM: 900, speed: 0, accuracy: 60 })],
  ['stays there', HOUR_MS, (anna) => stay(60, { at: anna.fixes.at(-1)!.latitude })],
  ['has lost only seconds', 5000, () => stay(60)],
])('who %s after the phone died keeps everything', async (_what, laterMs, goOn) => {
  const anna = await rideUntilDeath();
  await openAgain(laterMs);
  await goOn(anna);
  const app = await openApp();
  const { length } = app.session().points;
  const id = (await app.session().stopSession())!;
  expect(length).toBeGreaterThan(65);
  expect(await app.getSessionPoints(id)).toHaveLength(length);
});

test('killed before any write of a finish at home, the ride ends where it was ridden', async () => {
  let outcome: 'killed' | 'finished' = 'killed';
  let deaths = 0;
  for (; outcome === 'killed'; deaths++) {
    const anna = await rideUntilDeath();
    let app = await openAgain(HOUR_MS);
    await stay(5);
    const id = app.session().sessionId!;
    outcome = await Promise.race([
      deathBeforeWrite(deaths + 1),
      app
        .session()
        .stopSession()
        .then((): 'finished' => 'finished'),
    ]);
    app = await openAgain(HOUR_MS);
    await app.session().stopSession();
    expect(await app.getSessionPoints(id)).toHaveLength(60);
    expect(await app.getLocalSession(id)).toMatchObject({
      durationSec: 60,
      finishedAt: new Date(anna.fixes.at(-1)!.timestamp).toISOString(),
    });
  }
  expect(deaths).toBeGreaterThan(5);
});
