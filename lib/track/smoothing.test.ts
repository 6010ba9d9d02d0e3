/*
 * Pins down what smoothing may change and where it has to stop. One wavering ride of 60 points
 * feeds the first two tests, whole or cut up: if a track equals its separately smoothed parts, no
 * part has influenced another. The last test drives the same generator in slices.
 */
import { pointAt, trackPoint } from '@/test/trackPoints';

import { haversineDistance } from './geometry';
import { runInSlices } from './slices';
import { smoothTrack, smoothTrackFB } from './smoothing';

/** A straight ride north with the same small error of every second fix. */
const noisy = Array.from({ length: 60 }, (_, second) =>
  pointAt(second, second * 10, { lng: 38.2 + (second % 2) * 0.0002, alt: 150 + (second % 2) }),
);

test('the smoothed track is calmer, and keeps everything but place and height', () => {
  const smoothed = smoothTrackFB(noisy);
  // Adds up the longitude steps between neighbours; `i` counts from the sliced list, so
  // `points[i]` is the point before.
  const sideways = (points: typeof noisy) =>
    points.slice(1).reduce((sum, { lng }, i) => sum + Math.abs(lng - points[i]!.lng), 0);
  expect(smoothed).toHaveLength(noisy.length);
  expect(sideways(smoothed)).toBeLessThan(sideways(noisy));
  smoothed.forEach((point, i) => {
    const { lat, lng, alt } = point;
    expect(point).toEqual({ ...noisy[i], lat, lng, alt });
    expect(haversineDistance(point, noisy[i]!)).toBeLessThan(20);
  });
});

test('nothing is smoothed across a cut, and short stretches stay as they are', () => {
  const poor = pointAt(20, 260, { accuracy: 40 });
  // The jump from 39 s to 90 s leaves a stretch of two points, one fewer than smoothing needs.
  const track = [...noisy.slice(0, 20), poor, ...noisy.slice(21, 40), pointAt(90), pointAt(91)];
  expect(smoothTrackFB(track)).toEqual([
    ...smoothTrackFB(noisy.slice(0, 20)),
    poor,
    ...smoothTrackFB(noisy.slice(21, 40)),
    pointAt(90),
    pointAt(91),
  ]);
  const paused = noisy.map((point, i) => (i === 30 ? { ...point, segmentStart: true } : point));
  expect(smoothTrackFB(paused)).toEqual([
    ...smoothTrackFB(paused.slice(0, 30)),
    ...smoothTrackFB(paused.slice(30)),
  ]);
});

test.each([[[]], [[trackPoint()]], [[pointAt(0), pointAt(1)]]])('too short to smooth', (track) => {
  expect(smoothTrackFB(track)).toEqual(track);
});

test('in slices the outcome is the same, and others get their turn', async () => {
  // A slice ends by elapsed time, so the work has to outlast 8 ms or `pause` is never called.
  const track = Array.from({ length: 40_000 }, (_, second) => pointAt(second));
  const pause = jest.fn(async () => {});
  expect(await runInSlices(smoothTrack(track), pause)).toEqual(smoothTrackFB(track));
  expect(pause).toHaveBeenCalled();
});
