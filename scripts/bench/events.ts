/*
 * Generates outings by arithmetic on their number, so that runs get the same spread, and times the
 * functions that turn races and outings into the feed. The list is built once under the clock, and
 * that result then goes through the filters and the map markers. One moment, taken at the start,
 * serves the data and the filters alike.
 */
import { buildDiscoveryItems } from '@/lib/events/discovery';
import { defaultDiscoveryFilters } from '@/lib/events/discoveryFilters';
import type { DiscoveryFilters } from '@/lib/events/discoveryItem';
import type { SocialEvent } from '@/lib/events/event';
import { discoveryMapItems } from '@/lib/events/discoveryMarkers';
import { selectDiscoveryItems } from '@/lib/events/selectDiscovery';
import { trialRaces } from '@/supabase/seed/catalogs/trialRaces';
import { eventRecord } from '@/test/events';

import { rounded, type Row } from './report';

/* The feed of the events tab with 2,000 outings and all races: a frame has 16 ms. */

export const OUTINGS = 2000;
const DAY_MS = 86_400_000;
const ZONES = ['Europe/Moscow', 'Asia/Yekaterinburg', 'Asia/Kamchatka'];
const HERE = { latitude: 59.94, longitude: 30.31, label: 'Санкт-Петербург' };

/** Spread over the country and the coming four months. */
export function manyOutings(now: number): SocialEvent[] {
  return Array.from({ length: OUTINGS }, (_, number) =>
    eventRecord({
      id: `5eed0099-0000-4000-8000-${String(number).padStart(12, '0')}`,
      title: `Выезд номер ${number}`,
      starts_at: new Date(now + ((number * 7) % 120) * DAY_MS + number * 60_000).toISOString(),
      timezone: ZONES[number % ZONES.length],
      public_lat: 50 + (number % 100) / 5,
      public_lng: 30 + (number % 900) / 9,
      discipline: number % 3 ? 'enduro' : 'mx',
    }),
  );
}

function median(work: () => unknown): number {
  const times = Array.from({ length: 31 }, () => {
    const start = performance.now();
    work();
    return performance.now() - start;
  });
  // Of 31 sorted times, index 15 is the exact middle, so a few slow runs don't move the figure.
  return rounded(times.sort((a, b) => a - b)[15]!);
}

export function measureFeed(): Row[] {
  const now = Date.now();
  const races = trialRaces(now).events;
  const outings = manyOutings(now);
  // An untimed call with the same races, so the first figure below doesn't include the function's
  // very first run.
  buildDiscoveryItems(races, []);
  const start = performance.now();
  const items = buildDiscoveryItems(races, outings);
  const firstMs = rounded(performance.now() - start);
  // The given filters override the defaults, and both are put together anew in each timed run.
  const select = (filters: Partial<DiscoveryFilters>) =>
    median(() =>
      selectDiscoveryItems(items, { ...defaultDiscoveryFilters(), ...filters }, {}, now),
    );
  const near = { location: 'nearby', origin: HERE, radiusKm: 500 } as const;
  return [
    { step: 'the list for the first time', ms: firstMs },
    { step: 'the same list a minute later', ms: median(() => buildDiscoveryItems(races, outings)) },
    { step: 'all, by date', ms: select({}) },
    {
      step: 'within 500 km, the nearest first',
      ms: select({ ...near, sort: 'distance', sortOrigin: HERE }),
    },
    { step: 'by words', ms: select({ query: 'мотокросс ирбит' }) },
    { step: 'as markers of the map', ms: median(() => discoveryMapItems(items)) },
  ];
}
