import { instantOf } from '@/lib/time/calendar';

import type { GarageEvent, GarageEventOf } from './garageEvents';
import { roundHours } from './hours';

const HOUR_MS = 3_600_000;

export interface EngineHours {
  /** The latest reading and the usage after it; null while there is neither a reading nor a task. */
  value: number | null;
  readingValue: number | null;
  readingAt: string | null;
  /** From rides after the latest reading. */
  estimatedHours: number;
  /** Entered by hand after the latest reading. */
  manualHours: number;
}

function latestReading(events: readonly GarageEvent[]): GarageEventOf<'reading'> | null {
  let latest: GarageEventOf<'reading'> | null = null;
  for (const event of events) {
    if (event.kind !== 'reading') continue;
    const isEarlier =
      latest && instantOf(event.payload.observedAt)! < instantOf(latest.payload.observedAt)!;
    if (!isEarlier) latest = event;
  }
  return latest;
}

/** A ride counts once, whatever number of events tells of it. */
function usagesOf(events: readonly GarageEvent[]): GarageEventOf<'usage'>[] {
  const usages = new Map<string, GarageEventOf<'usage'>>();
  for (const event of events) {
    if (event.kind !== 'usage') continue;
    const { source, sessionId } = event.payload;
    const key = `${source}:${(sessionId ?? event.id).toLowerCase()}`;
    if (!usages.has(key)) usages.set(key, event);
  }
  return [...usages.values()];
}

/** A motorcycle is ridden once at a time: what two phones have recorded of a ride counts once. */
function riddenHours(rides: readonly { hours: number; endedAt: string }[]): number {
  const spans = rides.map(({ hours, endedAt }) => {
    const end = instantOf(endedAt)! / HOUR_MS;
    return { start: end - hours, end, hours };
  });
  let sum = 0;
  let until = -Infinity;
  for (const { start, end, hours } of spans.sort((a, b) => a.start - b.start)) {
    sum += start >= until ? hours : Math.max(0, end - until);
    until = Math.max(until, end);
  }
  return sum;
}

/** The engine hours of one motorcycle, from its events in order. */
export function engineHours(events: readonly GarageEvent[], hasTasks: boolean): EngineHours {
  const reading = latestReading(events)?.payload ?? null;
  const readMs = reading ? instantOf(reading.observedAt)! : -Infinity;
  const covered = new Set(reading?.coveredUsageIds.map((id) => id.toLowerCase()));
  const counted = usagesOf(events).filter(({ id, payload }) => {
    const isCovered = [id, payload.sessionId].some((one) => one && covered.has(one.toLowerCase()));
    return !isCovered && instantOf(payload.endedAt)! > readMs;
  });
  const from = (source: string) =>
    counted.map(({ payload }) => payload).filter((usage) => usage.source === source);
  const rideHours = riddenHours(from('ride'));
  const manualHours = from('manual').reduce((sum, { hours }) => sum + hours, 0);
  const total = (reading?.hours ?? 0) + rideHours + manualHours;
  return {
    value: reading || hasTasks ? roundHours(total) : null,
    readingValue: reading?.hours ?? null,
    readingAt: reading?.observedAt ?? null,
    estimatedHours: roundHours(rideHours),
    manualHours: roundHours(manualHours),
  };
}
