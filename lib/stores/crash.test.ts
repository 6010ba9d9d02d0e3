import { resetDevice, restartApp } from '@/test/device';
import { interceptStatements } from '@/test/platform/sqlite';
import { ANNA, openApp, rider, type App } from '@/test/recording';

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
