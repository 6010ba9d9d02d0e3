/*
 * Checks the three steps of playback: filtering the recorded points, finding the one that shows at
 * a time, and placing the rider between two of them.
 */
import { pointAt, trackPoint } from '@/test/trackPoints';

import { playbackIndex, playbackMoment, playbackPoints } from './playback';

it('plays only what lies on the map and comes later than the point before', () => {
  const track = [
    pointAt(0),
    pointAt(0, 50),
    pointAt(1, 10, { lat: 91 }),
    pointAt(2, 10, { lng: NaN }),
    pointAt(-5),
    pointAt(1),
    pointAt(3, 30, { timestamp: NaN }),
    pointAt(4),
  ];
  // Point 5 stays although the one at latitude 91 had the same time: a rejected point doesn't move
  // the time that later ones must exceed.
  expect(playbackPoints(track)).toEqual([track[0], track[5], track[7]]);
});

// A point shows from its own time until the next one's; times outside the track go to its ends.
it.each([
  [-1000, 0],
  [0, 0],
  [999, 0],
  [1000, 1],
  [9999, 1],
  [10_000, 2],
  [1e9, 2],
])('%d ms after the start, point %d shows', (timeMs, index) => {
  expect(playbackIndex([pointAt(0), pointAt(1), pointAt(10)], timeMs)).toBe(index);
});

it('moves the rider between joined points and holds him where GPS was lost', () => {
  const track = [
    pointAt(0, 0, { speed: 20 }),
    pointAt(10, 100, { speed: 30 }),
    pointAt(130, 900, { speed: 40 }),
  ];
  const at = (second: number) => {
    const { coordinate, speed, isSilent } = playbackMoment(track, second * 1000);
    const [, lat] = coordinate;
    // The first two points are 100 m apart, which turns latitude into metres.
    const northM = ((lat - track[0]!.lat) / (track[1]!.lat - track[0]!.lat)) * 100;
    return [Math.round(northM), speed, isSilent];
  };
  expect(at(5)).toEqual([50, 20, false]);
  // 30 seconds after the last point is not silence yet, 31 is. The gap of 120 seconds is a break,
  // so the rider waits at 100 m.
  expect(at(40)).toEqual([100, 30, false]);
  expect(at(41)).toEqual([100, 30, true]);
  expect(at(130)).toEqual([900, 40, false]);
});

it('holds the rider during a pause, however short it was', () => {
  // The gap of 20 seconds alone would be joined; segmentStart is what breaks it.
  const track = [trackPoint(), pointAt(20, 500, { segmentStart: true })];
  expect(playbackMoment(track, 10_000).coordinate).toEqual([track[0]!.lng, track[0]!.lat]);
});
