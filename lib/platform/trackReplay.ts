import type { Fix } from './location.types';

export interface ReplayPoint {
  latitude: number;
  longitude: number;
  altitude: number | null;
  /** Epoch milliseconds; null in a track without times. */
  timeMs: number | null;
  /** GPS was silent between the point before and this one. */
  afterSilence?: boolean;
}

/** The pose of the replayed rider at each point, by the time since the replay began. */
interface Stage extends ReplayPoint {
  atMs: number;
  speedMps: number;
  heading: number;
}

/** Faster steps look like GPS faults, and the ride would drop them. */
const MOST_MPS = 130 / 3.6;
const SPEED_WITHOUT_TIMES_MPS = 25 / 3.6;
const METRES_PER_DEGREE = 111_195;

interface Position {
  latitude: number;
  longitude: number;
}

/** Good enough for neighbouring points. */
export function stepBetween(from: Position, to: Position): { metres: number; heading: number } {
  const north = (to.latitude - from.latitude) * METRES_PER_DEGREE;
  const east =
    (to.longitude - from.longitude) * METRES_PER_DEGREE * Math.cos((from.latitude * Math.PI) / 180);
  const heading = ((Math.atan2(east, north) * 180) / Math.PI + 360) % 360;
  return { metres: Math.hypot(north, east), heading };
}

/**
 * Plans the replay of a track, `speed` times faster than it was ridden. Fixes keep the true time,
 * since a ride drops points from the future and never takes more time than has passed. What grows
 * is the rider's speed: the ride has the track's length and takes a fraction of its time. A silence
 * of GPS lasts as long as it did, since its length decides what a ride makes of it.
 */
export function planReplay(
  track: ReplayPoint[],
  speed: number,
): (elapsedMs: number) => Omit<Fix, 'timestamp'> | null {
  const stages: Stage[] = [];
  for (const point of track) {
    const last = stages.at(-1);
    if (!last) {
      stages.push({ ...point, atMs: 0, speedMps: 0, heading: 0 });
      continue;
    }
    const { metres, heading } = stepBetween(last, point);
    const ridden =
      point.timeMs !== null && last.timeMs !== null
        ? point.timeMs - last.timeMs
        : (metres / SPEED_WITHOUT_TIMES_MPS) * 1000;
    const shortest = (metres / MOST_MPS) * 1000;
    const duration = Math.max(point.afterSilence ? ridden : ridden / speed, shortest);
    if (duration <= 0) continue;
    stages.push({
      ...point,
      atMs: last.atMs + duration,
      speedMps: (metres / duration) * 1000,
      heading: metres > 0 ? heading : last.heading,
    });
  }

  return (elapsedMs) => {
    const next = stages.findIndex(({ atMs }) => atMs > elapsedMs);
    const to = stages[next] ?? stages.at(-1);
    if (!to) return null;
    if (next > 0 && to.afterSilence) return null;
    const from = stages[next - 1] ?? to;
    const part = next > 0 ? (elapsedMs - from.atMs) / (to.atMs - from.atMs) : 1;
    const between = (a: number, b: number) => a + (b - a) * part;
    return {
      latitude: between(from.latitude, to.latitude),
      longitude: between(from.longitude, to.longitude),
      altitude:
        from.altitude === null || to.altitude === null
          ? to.altitude
          : between(from.altitude, to.altitude),
      accuracy: 5,
      altitudeAccuracy: 5,
      heading: to.heading,
      // After the end the rider stands at the finish.
      speed: next > 0 ? to.speedMps : 0,
    };
  };
}
