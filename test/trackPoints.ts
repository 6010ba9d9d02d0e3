import type { TrackPoint } from '@/lib/track/trackPoint';

/** Some open country far from any road; one second of latitude is about 31 m. */
const START: TrackPoint = {
  lat: 54.9,
  lng: 38.2,
  alt: 150,
  speed: 36,
  bearing: 0,
  accuracy: 5,
  timestamp: Date.UTC(2026, 4, 2, 7),
};

export const METRES_PER_DEGREE = 111_194.92664455873;

export function trackPoint(changes: Partial<TrackPoint> = {}): TrackPoint {
  return { ...START, ...changes };
}

/** A good point that many metres north of the start and that many seconds after it. */
export function pointAt(
  second: number,
  northM = second * 10,
  changes: Partial<TrackPoint> = {},
): TrackPoint {
  return trackPoint({
    lat: START.lat + northM / METRES_PER_DEGREE,
    timestamp: START.timestamp + second * 1000,
    ...changes,
  });
}
