/*
 * Runs the rider subscription against a test backend. Before each test one rider signs in while
 * the other opens his audience and publishes a position, and every list handed over is collected.
 * The tests then move the clock and read the newest list.
 */
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { eventually } from '@/test/eventually';
import { passTime, setWallTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import { subscribeToRiders, type VisibleRider } from './visibleRiders';

let backend: TestBackend;
let maria: TestRider;
let oleg: TestRider;
let lists: VisibleRider[][];
let stop: () => void;
beforeAll(async () => {
  backend = await startTestBackend();
  maria = await backend.createRider('Мария');
  oleg = await backend.createRider('Олег');
});
afterAll(() => backend.close());
beforeEach(async () => {
  await signIn(maria);
  const { data } = await oleg.client.rpc('geo_set_audience', {
    p_audience: 'everyone',
    p_expected_owner: oleg.id,
  });
  const measuredAt = Date.now();
  // Clock and measurement start at the same moment, so the position's age equals the time passed.
  setWallTime(measuredAt);
  await oleg.client.rpc('geo_publish', {
    p_session_id: data.id,
    p_lat: 55,
    p_lng: 37,
    p_accuracy: 5,
    p_measured_at: new Date(measuredAt).toISOString(),
  });
  lists = [];
  stop = subscribeToRiders((riders) => lists.push(riders));
  await eventually(() => expect(names()).toEqual(['Олег']));
});
afterEach(() => {
  stop();
  backend.trouble.clear();
});

const names = () => lists.at(-1)?.map(({ name }) => name);

test('a rider goes from the map as the position grows old, without a new answer', () => {
  backend.trouble.add('hang', 100);
  const before = lists.length;
  // At 119 s the position is within the 120 s limit; at 121 s the check made each second drops it.
  passTime(119_000);
  expect(lists).toHaveLength(before);
  passTime(2000);
  expect(names()).toEqual([]);
});

test('nobody stays on the map who can not be confirmed, or for another account', async () => {
  backend.trouble.add('offline', 1);
  passTime(30_000);
  // A failed poll counts as an empty answer; the next one, 30 s later, restores the rider.
  await eventually(() => expect(names()).toEqual([]));
  passTime(30_000);
  await eventually(() => expect(names()).toEqual(['Олег']));
  await signIn(null);
  passTime(1000);
  expect(names()).toEqual([]);
});
