import type { Fix } from '@/lib/platform/location';
import { getPointStorageIssue } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

/** Of a fix whose accuracy the device doesn't know: kept, but too poor to count. */
const UNKNOWN_ACCURACY_M = 999;

export function locationObjectToTrackPoint(fix: Fix): TrackPoint {
  return {
    lat: fix.latitude,
    lng: fix.longitude,
    alt: fix.altitude ?? 0,
    speed: Math.max(0, (fix.speed ?? 0) * 3.6),
    bearing: fix.heading ?? 0,
    accuracy: fix.accuracy ?? UNKNOWN_ACCURACY_M,
    timestamp: fix.timestamp,
  };
}

/** Whether the point can be stored; a poor one can. */
export function isValidPoint(point: TrackPoint): boolean {
  return getPointStorageIssue(point) === null;
}
