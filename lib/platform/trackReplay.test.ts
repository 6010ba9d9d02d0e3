import { planReplay } from '@/lib/platform/trackReplay';

/** A point each second, 10 m further north: 36 km/h. */
const track = Array.from({ length: 61 }, (_, index) => ({
  latitude: 55 + (index * 10) / 111_195,
  longitude: 37,
  altitude: 100 + index,
  timeMs: 1_000_000 + index * 1000,
}));

const metresAt = (speed: number, elapsedMs: number) => {
  const pose = planReplay(track, speed)(elapsedMs);
  return Math.round(((pose?.latitude ?? 0) - 55) * 111_195);
};

it.each([
  ['as it was ridden', 1, 30_000, 300],
  ['twice as fast', 2, 15_000, 300],
  ['no faster than a ride accepts', 100, 10_000, 361],
  ['to its end and no further', 1, 90_000, 600],
])('replays a track %s', (_how, speed, elapsedMs, metres) => {
  expect(metresAt(speed, elapsedMs)).toBe(metres);
});

it('tells the speed and the way of the replayed rider', () => {
  const poseAt = planReplay(track, 2);
  expect(poseAt(10_250)).toMatchObject({ altitude: 120.5, heading: 0, speed: expect.closeTo(20) });
  expect(poseAt(60_000)).toMatchObject({ altitude: 160, speed: 0 });
});

it('rides a track without times at a steady pace', () => {
  const timeless = track.map((point) => ({ ...point, timeMs: null }));
  expect(planReplay(timeless, 1)(10_000)?.speed).toBeCloseTo(25 / 3.6);
});

it('is silent for as long as GPS was, however fast the rider', () => {
  const tunnel = track.map((point, index) => ({ ...point, afterSilence: index === 40 }));
  tunnel.splice(21, 19);
  const poseAt = planReplay(tunnel, 2);
  const heard = [9000, 10_500, 29_500, 30_500].map((elapsedMs) => poseAt(elapsedMs) !== null);
  expect(heard).toEqual([true, false, false, true]);
});
