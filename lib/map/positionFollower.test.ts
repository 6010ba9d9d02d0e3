/*
 * Runs the follower against a simulated device whose clock, permission, app state and fixes the
 * tests control. Each test opens a map, sends fixes or changes the app's state, and then looks at
 * the store and at what the callback received. Because permission and services are answered
 * asynchronously, a test has to let pending work settle before it expects the watch to run.
 */
import { resetDevice } from '@/test/device';
import { setAppActivity, subscribeAppActivity } from '@/test/platform/appState';
import { passTime, wallTime } from '@/test/platform/clock';
import { emitFix, locationPermission, setLocation, watchCount } from '@/test/platform/location';

import { createPositionFollower } from './positionFollower';

beforeEach(resetDevice);

const TAGANROG = { latitude: 47.24, longitude: 38.9 };
const AZOV = { latitude: 47.11, longitude: 39.42 };
/**
 * Lets the promise callbacks that are already waiting run first, such as the follower's way from
 * the permission to the watch.
 */
const settle = () => new Promise(setImmediate);

/**
 * Leaves the map not ready, so a request waits until the test calls setMapReady.
 */
async function openMap() {
  const delivered: object[] = [];
  const follower = createPositionFollower((position) => delivered.push(position));
  const stop = follower.start();
  follower.setActive(true);
  await settle();
  return { ...follower, stop, delivered, state: follower.store.getState };
}

/**
 * The fix is spread last, so a test can replace the current time with a timestamp of its own.
 */
const emit = (fix: Parameters<typeof emitFix>[0]) => emitFix({ timestamp: wallTime(), ...fix });

test('follows the position, and hands it over when the map has loaded', async () => {
  const map = await openMap();
  expect(map.state().enabled).toBe(true);
  emit(TAGANROG);
  map.locate();
  expect(map.delivered).toEqual([]);
  map.setMapReady(true);
  expect(map.delivered).toEqual([TAGANROG]);
  emit(AZOV);
  expect(map.state()).toMatchObject({ position: AZOV, locating: false });
  // The first delivery used up the request: the second position reaches the store but not the
  // callback.
  expect(map.delivered).toHaveLength(1);
  map.stop();
  await settle();
  expect(watchCount()).toBe(0);
});

test('ignores positions that are old, older than the last, or nowhere', async () => {
  const map = await openMap();
  // One second old is still fresh and becomes the held position. Each fix after it breaks one
  // rule: older than the last, no accuracy, a latitude beyond 90, a time still to come.
  emit({ ...TAGANROG, timestamp: wallTime() - 1000 });
  emit({ ...AZOV, timestamp: wallTime() - 2000 });
  emit({ ...AZOV, accuracy: null });
  emit({ ...AZOV, latitude: 91 });
  emit({ ...AZOV, timestamp: wallTime() + 1 });
  expect(map.state().position).toEqual(TAGANROG);
});

test('gives up after 15 seconds, and not after it has delivered', async () => {
  const map = await openMap();
  map.setMapReady(true);
  map.locate();
  passTime(15_000);
  expect(map.state()).toMatchObject({
    locating: false,
    error: 'Позиция пока не определилась. Попробуйте ещё раз.',
  });
  emit(TAGANROG);
  expect(map.delivered).toEqual([]);
  map.locate();
  // The position is already held, so the request was answered at once. Had the delivery left its
  // timer running, an error would show up now.
  passTime(15_000);
  expect(map.state().error).toBeNull();
  expect(map.delivered).toEqual([TAGANROG]);
});

test('the background ends a request and forgets the position', async () => {
  const map = await openMap();
  emit(TAGANROG);
  map.locate();
  setAppActivity('inactive');
  // Being inactive for a moment doesn't count as leaving, so the watch goes on.
  expect(map.state().enabled).toBe(true);
  setAppActivity('background');
  expect(map.state()).toEqual({ position: null, enabled: false, locating: false, error: null });
  await settle();
  expect(watchCount()).toBe(0);
  setAppActivity('active');
  await settle();
  expect(map.state().enabled).toBe(true);
});

test('takes one answer: the question itself makes the app leave the front and come back', async () => {
  setLocation({ foreground: locationPermission('undetermined') });
  let returns = 0;
  const stop = subscribeAppActivity((activity) => void (returns += Number(activity === 'active')));
  const map = await openMap();
  await settle();
  expect(map.state().enabled).toBe(true);
  // One question means one return to the front. If that return set the follower up again, it would
  // ask again and the count would grow.
  expect(returns).toBe(1);
  stop();
});

test('asks for the permission again when the rider asks for the position again', async () => {
  const granted = locationPermission('granted');
  const denied = locationPermission('denied');
  setLocation({ answers: { foreground: denied, background: denied } });
  const map = await openMap();
  expect(map.state()).toMatchObject({
    enabled: false,
    error: 'Разрешите доступ к геопозиции в настройках телефона.',
  });
  setLocation({ answers: { foreground: granted, background: granted } });
  map.setMapReady(true);
  // The set-up failed before, so this request also repeats it, now with the permission granted.
  map.locate();
  await settle();
  emit(TAGANROG);
  expect(map.delivered).toEqual([TAGANROG]);
});
