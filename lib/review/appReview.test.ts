/*
 * Tests when a review is asked for, in two ways. The first tests run the whole app module on a
 * simulated device: they finish rides in the local database, move the clock and count the reviews
 * asked. The later ones call the pure rules directly with made-up states, to pin their exact
 * limits.
 */
import { randomUuid } from '@/lib/platform/crypto';
import { resetDevice, restartApp } from '@/test/device';
import { passTime, wallTime } from '@/test/platform/clock';
import { openedUrls } from '@/test/platform/links';
import { setRelease } from '@/test/platform/release';
import { reviewsAsked } from '@/test/platform/storeReview';

import { canRequestReview, readReviewState } from './reviewController';

const DAY_MS = 86_400_000;
const ANNA = randomUuid();
const always = () => true;

beforeEach(() => {
  resetDevice();
  install('1.0.0');
});

function install(version: string, installer: string | null = 'ru.vk.store'): void {
  const installation = { platform: 'android', applicationId: 'com.velq.app', build: '1' };
  setRelease({ installation: { ...installation, version, installer, debug: false } });
}

async function startApp() {
  restartApp();
  const { appReview } = await import('./appReview');
  const { createLocalSession, finishLocalSession } = await import('@/lib/db/sessions');
  await appReview.initialize();
  // The ride finishes at the present test time, so it is fresh until the clock is moved.
  const ride = async (ownerId = ANNA) => {
    const id = randomUuid();
    await createLocalSession({ id, ownerId, type: 'enduro' });
    const figures = { durationSec: 1, distanceM: 1, maxSpeedKmh: 1, avgSpeedKmh: 1 };
    await finishLocalSession(
      id,
      { ...figures, elevationGainM: 0 },
      new Date(wallTime()).toISOString(),
    );
    return id;
  };
  return { ...appReview, ride };
}

test('asks after the third ride and a week, once for each version and 120 days', async () => {
  const app = await startApp();
  await app.ride();
  await app.ride(randomUuid());
  passTime(7 * DAY_MS);
  // Another rider's ride doesn't count: this is only the second one of this owner, though the week
  // is over.
  await app.request(ANNA, await app.ride(), always);
  expect(reviewsAsked()).toBe(0);
  const third = await app.ride();
  await app.request(ANNA, third, () => false);
  await app.request(randomUuid(), third, always);
  expect(reviewsAsked()).toBe(0);
  // The two requests take turns, so the second already finds the attempt of the first for this
  // version.
  await Promise.all([app.request(ANNA, third, always), app.request(ANNA, third, always)]);
  expect(reviewsAsked()).toBe(1);

  install('1.1.0');
  // The version is new, but 119 days are less than the pause of 120; the day added below makes it
  // exactly 120, which is enough.
  passTime(119 * DAY_MS);
  await app.request(ANNA, await app.ride(), always);
  expect(reviewsAsked()).toBe(1);
  passTime(DAY_MS);
  await app.request(ANNA, await app.ride(), always);
  expect(reviewsAsked()).toBe(2);
});

test('whoever has been to the store by himself is not asked, and neither are testers', async () => {
  const app = await startApp();
  for (let ride = 0; ride < 3; ride += 1) await app.ride();
  passTime(7 * DAY_MS);
  install('1.0.0', 'com.other.store');
  const last = await app.ride();
  await app.request(ANNA, last, always);
  install('1.0.0');
  // The visit is stored as an attempt for 1.0.0, so the request below is refused although the
  // installer is now the right one.
  await app.openStore();
  await app.request(ANNA, last, always);
  expect(openedUrls()).toEqual(['https://www.rustore.ru/catalog/app/com.velq.app']);
  expect(reviewsAsked()).toBe(0);
});

test('a moment that passes while the app looks counts for nothing', async () => {
  const app = await startApp();
  for (let ride = 0; ride < 3; ride += 1) await app.ride();
  passTime(7 * DAY_MS);
  const last = await app.ride();
  // With 1, 2 or 3 true answers the request stops at its second, third or fourth question, each
  // before the attempt is stored. That is why the last request can still ask; a fourth true answer
  // would have used up this version.
  for (let answers = 1; answers < 4; answers += 1) {
    let left = answers;
    await app.request(ANNA, last, () => left-- > 0);
  }
  expect(reviewsAsked()).toBe(0);
  await app.request(ANNA, last, always);
  expect(reviewsAsked()).toBe(1);
});

test('a ride is fresh for half an hour', () => {
  const now = wallTime();
  const state = { firstSeenAt: now - 8 * DAY_MS, attempts: [] };
  const minutesAgo = (minutes: number) =>
    canRequestReview(
      state,
      { finishedAt: new Date(now - minutes * 60_000).toISOString(), completedCount: 3 },
      '1.0.0',
      now,
    );
  // A ride that ends a minute in the future is refused, and 30 minutes is still within the limit.
  expect([-1, 0, 30, 31].map(minutesAgo)).toEqual([false, true, true, false]);
});

test('no more than three times in a year', () => {
  const now = wallTime();
  const ride = { finishedAt: new Date(now).toISOString(), completedCount: 3 };
  const after = (...days: number[]) =>
    canRequestReview(
      {
        firstSeenAt: 0,
        attempts: days.map((day) => ({ at: now - day * DAY_MS, version: `0.${day}` })),
      },
      ride,
      '1.0.0',
      now,
    );
  // An attempt exactly 365 days old has left the year, which leaves two.
  expect([after(364, 240, 120), after(365, 240, 120)]).toEqual([false, true]);
});

test.each([
  null,
  '{',
  '[]',
  JSON.stringify({ firstSeenAt: 11, attempts: [] }),
  JSON.stringify({ firstSeenAt: 1, attempts: [{ at: 1, version: '' }] }),
])('begins anew with %s', (text) => {
  // The fourth text has its first start at 11, later than the present 10; the last has an attempt
  // without a version.
  expect(readReviewState(text, 10)).toEqual({ firstSeenAt: 10, attempts: [] });
});
