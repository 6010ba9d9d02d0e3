import { haversineDistance, isRecordedStep, type Position } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

import type { ExplorationBucket } from '../records';
import { onGrid } from './grid';
import type { PlaceIndex } from './placeIndex';
import type { Rest } from './rest';

/** A ride as recorded, or an imported workout, whose points know only where and when. */
export interface ExplorationTrack {
  /** That of the activity which comes of it. */
  id: string;
  source: 'velq' | 'apple_health';
  /** ISO-8601. */
  startedAt: string;
  /** ISO-8601. */
  endedAt: string;
  points: (Position & Pick<TrackPoint, 'timestamp'> & Partial<TrackPoint>)[];
}

export interface Route {
  /** Unbroken ways. */
  lines: Position[][];
  distanceM: number;
  buckets: ExplorationBucket[];
  placeMeters: Map<string, number>;
}

/** Beyond it the maps show nothing, and a degree of longitude hardly has a length. */
const MAX_LATITUDE = 85;
const MAX_BUCKET_M = 100;
/** Long steps are counted in pieces, so that each lands in the right bucket and place. */
const PIECE_M = 50;
const BUCKET_LAT = 0.001;
const BUCKET_LNG = 0.002;
const POINTS_AT_ONCE = 500;

function bucketId({ lat, lng }: Position): string {
  return `${Math.floor((lat + 90) / BUCKET_LAT)}:${Math.floor((lng + 180) / BUCKET_LNG)}`;
}

const NOTHING_MEASURED = { alt: 0, speed: 0, bearing: 0, accuracy: 0 };

function isRidden(a: TrackPoint, b: TrackPoint): boolean {
  const isMapped = Math.abs(a.lat) <= MAX_LATITUDE && Math.abs(b.lat) <= MAX_LATITUDE;
  return isMapped && Math.abs(a.lng - b.lng) < 180 && isRecordedStep(a, b);
}

/** Reads off a track where it led, by the rules that also give the ride its distance. */
export async function readRoute(
  { points }: ExplorationTrack,
  places: PlaceIndex,
  rest: Rest,
): Promise<Route> {
  const lines: Position[][] = [];
  const buckets = new Map<string, ExplorationBucket>();
  const placeMeters = new Map<string, number>();
  let distanceM = 0;

  const count = (at: Position, meters: number) => {
    const id = bucketId(at);
    const { x, y } = onGrid(at.lng, at.lat);
    const bucket = buckets.get(id) ?? { id, center: [x / 1e5, y / 1e5], meters: 0 };
    bucket.meters = Math.min(MAX_BUCKET_M, bucket.meters + meters);
    buckets.set(id, bucket);
    for (const place of places.around({ x, y })) {
      placeMeters.set(place.id, (placeMeters.get(place.id) ?? 0) + meters);
    }
  };

  let before: TrackPoint | undefined;
  let line: Position[] | undefined;
  for (const [index, fix] of points.entries()) {
    const point = { ...NOTHING_MEASURED, ...fix };
    if (before && isRidden(before, point)) {
      if (!line) lines.push((line = [before]));
      line.push(point);
      const meters = haversineDistance(before, point);
      const pieces = Math.ceil(meters / PIECE_M);
      for (let piece = 0; piece < pieces; piece += 1) {
        const share = (piece + 0.5) / pieces;
        const lat = before.lat + (point.lat - before.lat) * share;
        const lng = before.lng + (point.lng - before.lng) * share;
        count({ lat, lng }, meters / pieces);
      }
      distanceM += meters;
    } else {
      line = undefined;
    }
    before = point;
    if (index % POINTS_AT_ONCE === 0) await rest();
  }
  return { lines, distanceM, buckets: [...buckets.values()], placeMeters };
}
