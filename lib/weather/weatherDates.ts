import type { EventPeriod } from '@/lib/events/eventPeriod';
import { eventLocalParts } from '@/lib/events/eventZone';

/** The days themselves, or a start and how long it takes from there. */
export type WeatherPeriod = EventPeriod | { startsAt: string; durationMinutes: number };

/** The first and the last local day. What ends at midnight has no part of the next one. */
export function weatherDates(period: WeatherPeriod, zone: string): EventPeriod {
  if ('startDate' in period) return period;
  const { startsAt, durationMinutes } = period;
  const last = Date.parse(startsAt) + Math.max(0, durationMinutes * 60_000 - 1);
  return {
    startDate: eventLocalParts(startsAt, zone).date,
    endDate: eventLocalParts(last, zone).date,
  };
}
