import { passTime } from '@/test/platform/clock';
import { ANNA, openApp, rider, type App } from '@/test/recording';

import { measure, type Measured } from './measure';
import { longRide } from './rides';

/** Fixes of an open app, from the device to the stored track. */
export async function measureRecording(points = 10_000): Promise<Measured> {
  const app = await openApp();
  const anna = rider();
  await app.session().startSession();
  const measured = await measure(points, async () => {
    await anna.ride(points, { channels: 'foreground' });
    await app.flushRecordingPersistence();
  });
  await app.session().stopSession();
  return measured;
}

/** An unfinished ride of that length, loaded and paused as after a restart of the app. */
async function loadLongRide(app: App, points: number): Promise<void> {
  const ride = await longRide(ANNA, points);
  const db = await app.getDB();
  await db.runAsync('UPDATE local_sessions SET finished_at = NULL, elapsed_sec = ? WHERE id = ?', [
    points,
    ride,
  ]);
  passTime(points * 1000);
  await app.session().recoverSession();
}

/** From the touch on "finish" to the stored figures. */
export async function measureFinish(points: number): Promise<Measured> {
  const app = await openApp();
  await loadLongRide(app, points);
  return measure(points, () => app.session().stopSession());
}
