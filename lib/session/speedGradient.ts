import { isFigure } from '@/lib/history/rideFigures';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { speedToColor } from './speedColors';

/*
 * A track as one line whose colour changes along its length, for maps that draw such lines. Unlike
 * the pieces of `speedRoute`, it can have neither breaks nor unknown speeds.
 */

interface GradientStop {
  /** From 0 at the start of the line to 1 at its end. */
  progress: number;
  color: string;
}

export function pointsToGradientStops(points: readonly TrackPoint[], most = 100): GradientStop[] {
  const speeds = points.map(({ speed }) => (isFigure(speed) ? speed : 0));
  const fastest = speeds.reduce((highest, speed) => Math.max(highest, speed), 1);
  const lengths = [0];
  for (let index = 1; index < points.length; index += 1) {
    const from = points[index - 1]!;
    const to = points[index]!;
    lengths.push(lengths[index - 1]! + Math.hypot(to.lng - from.lng, to.lat - from.lat));
  }
  const total = lengths.at(-1)!;
  if (total === 0) return [];
  const count = Math.min(most, points.length);
  return Array.from({ length: count }, (_, stop) => {
    const index = Math.round((stop * (points.length - 1)) / Math.max(1, count - 1));
    return {
      progress: lengths[index]! / total,
      color: speedToColor(speeds[index]! / fastest),
    };
  });
}

/** A line colour for the map, which wants every stop further along than the one before. */
export function buildGradientExpression(stops: readonly GradientStop[]): [string, ...unknown[]] {
  const rising = stops.filter(
    ({ progress }, index) => index === 0 || progress > stops[index - 1]!.progress,
  );
  return [
    'interpolate',
    ['linear'],
    ['line-progress'],
    ...rising.flatMap(({ progress, color }) => [progress, color]),
  ];
}
