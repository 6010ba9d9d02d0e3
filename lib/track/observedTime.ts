import { MAX_UNOBSERVED_MS } from './geometry';
import type { TrackPoint } from './trackPoint';

function capped(ms: number): number {
  return Math.min(MAX_UNOBSERVED_MS, Math.max(0, ms));
}

/**
 * How much of a ride's time GPS has seen. It grows point by point, so that the clock on the screen
 * costs the same in the tenth hour as in the first minute.
 */
export class ObservedTime {
  private observedMs = 0;
  private lastAt: number | null = null;

  constructor(private readonly startMs: number) {}

  /** Points from before the start, and those that are no newer than the last one, don't count. */
  add({ timestamp, segmentStart }: TrackPoint): void {
    if (!Number.isFinite(timestamp) || timestamp < this.startMs) return;
    if (this.lastAt === null) {
      this.observedMs += capped(timestamp - this.startMs);
    } else {
      if (timestamp <= this.lastAt) return;
      // What lies before a segment start is a pause.
      if (!segmentStart) this.observedMs += capped(timestamp - this.lastAt);
    }
    this.lastAt = timestamp;
  }

  /** The active seconds that GPS backs, up to the given time. */
  bound(activeSec: number, endMs: number): number {
    if (![activeSec, this.startMs, endMs].every(Number.isFinite)) return 0;
    const total = this.observedMs + capped(endMs - (this.lastAt ?? this.startMs));
    return Math.max(0, Math.min(activeSec, total / 1000));
  }
}

/** Seconds of a ride from `startMs` to `endMs`; each stretch without GPS counts 30 s at most. */
export function boundRecordedDuration(
  activeSec: number,
  points: readonly TrackPoint[],
  startMs: number,
  endMs: number,
): number {
  const observed = new ObservedTime(startMs);
  for (const point of points) {
    if (!(point.timestamp > endMs)) observed.add(point);
  }
  return observed.bound(activeSec, endMs);
}
