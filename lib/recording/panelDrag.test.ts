/*
 * Pins the limits that decide whether a finger drags the ride panel, how the panel settles once
 * released, and how tall it may grow.
 */
import { isVerticalDrag, mostPanelHeight, opensAfterDrag, pullsDetailsDown } from './panelDrag';

test('only a clear vertical move drags the panel', () => {
  expect(isVerticalDrag({ dx: 0, dy: -9 })).toBe(true);
  expect(isVerticalDrag({ dx: 0, dy: 8 })).toBe(false);
  // 13 is longer than the least length of 8, but 1.3 × 10 is also 13 and the comparison is strict.
  expect(isVerticalDrag({ dx: 10, dy: 13 })).toBe(false);
});

test('the details scroll until they are at their top', () => {
  expect(pullsDetailsDown({ dx: 0, dy: 20 }, 12)).toBe(false);
  expect(pullsDetailsDown({ dx: 0, dy: 20 }, 0)).toBe(true);
  expect(pullsDetailsDown({ dx: 0, dy: -20 }, 0)).toBe(false);
});

test.each([
  ['a short flick up', { dy: -10, velocity: -0.4 }, 10, true],
  ['a flick down after a long way up', { dy: -200, velocity: 0.4 }, 200, false],
  ['a slow move up', { dy: -29, velocity: 0 }, 29, true],
  ['a slow move down', { dy: 29, velocity: 0 }, 271, false],
  ['a slow short move below the middle', { dy: -20, velocity: 0 }, 20, false],
  ['a slow short move above the middle', { dy: 20, velocity: 0 }, 280, true],
])('%s', (_name, release, height, opens) => {
  // With details 300 high the middle is 150; speed decides first, then distance, and height only
  // when both are small.
  expect(opensAfterDrag(release, height, 300)).toBe(opens);
});

test('the panel leaves some map, except on a low window', () => {
  // 0.68 × 844 is less than 844 − 47 − 140 = 657. For 560 the other side wins: 560 − 100 − 140 =
  // 320.
  expect(mostPanelHeight(844, 47)).toBeCloseTo(573.92);
  expect(mostPanelHeight(560, 100)).toBe(320);
  expect(mostPanelHeight(499, 0)).toBe(483);
});
