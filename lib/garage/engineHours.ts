import { instantOf } from '@/lib/time/calendar';

import type { GarageEvent, GarageEventOf } from './garageEvents';
import { roundHours } from './hours';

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

/** The engine hours of one motorcycle, from its events in order. */
export function engineHours(events: readonly GarageEvent[], hasTasks: boolean): EngineHours {
  const reading = latestReading(events)?.payload ?? null;
  const readMs = reading ? instantOf(reading.observedAt)! : -Infinity;
  const covered = new Set(reading?.coveredUsageIds.map((id) => id.toLowerCase()));
  const sums = { ride: 0, manual: 0 };
  for (const { id, payload } of usagesOf(events)) {
    const isCovered = [id, payload.sessionId].some((one) => one && covered.has(one.toLowerCase()));
    if (!isCovered && instantOf(payload.endedAt)! > readMs) sums[payload.source] += payload.hours;
  }
  const total = (reading?.hours ?? 0) + sums.ride + sums.manual;
  return {
    value: reading || hasTasks ? roundHours(total) : null,
    readingValue: reading?.hours ?? null,
    readingAt: reading?.observedAt ?? null,
    estimatedHours: roundHours(sums.ride),
    manualHours: roundHours(sums.manual),
  };
}
