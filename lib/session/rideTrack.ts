import type { MapBounds } from '@/lib/geo/coordinate';
import type { Position } from '@/lib/track/geometry';
import type { SlicedWork } from '@/lib/track/slicedWork';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { playbackPoints } from './playback';
import { speedPerColor } from './speedColors';
import { speedRoute, speedScaleTop, unbrokenLines, type SpeedRoute } from './speedRoute';
import { thinLine } from './thinLine';

/** A finished ride as its map shows it and plays it back. */
export interface RideTrack {
  /** The playable ones, all of them. */
  points: TrackPoint[];
  bounds: MapBounds;
  route: SpeedRoute;
}

const MARGIN = 0.1;
const LEAST_MARGIN_DEGREES = 0.001;

function withMargin(values: readonly number[]): [lowest: number, highest: number] {
  let lowest = Infinity;
  let highest = -Infinity;
  for (const value of values) {
    lowest = Math.min(lowest, value);
    highest = Math.max(highest, value);
  }
  const margin = (highest - lowest) * MARGIN || LEAST_MARGIN_DEGREES;
  return [lowest - margin, highest + margin];
}

/** The area around the points with some room on each side. */
export function getBounds(points: readonly Position[]): MapBounds | null {
  if (points.length === 0) return null;
  const [south, north] = withMargin(points.map(({ lat }) => lat));
  const [west, east] = withMargin(points.map(({ lng }) => lng));
  return { sw: [west, south], ne: [east, north] };
}

/** Null when there is too little to draw. */
export function* readRideTrack(recorded: readonly TrackPoint[]): SlicedWork<RideTrack | null> {
  const points = playbackPoints(recorded);
  const bounds = getBounds(points);
  if (points.length < 2 || !bounds) return null;
  const speedStep = speedPerColor(speedScaleTop(points));
  const lines: TrackPoint[][] = [];
  for (const line of unbrokenLines(points)) lines.push(yield* thinLine(line, speedStep));
  return { points, bounds, route: speedRoute(points, lines) };
}
