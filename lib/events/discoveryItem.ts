import type { GeoPoint } from '@/lib/geo/coordinate';
import type { Race } from '@/lib/races/race';
import type { PickedPlace } from '@/lib/search/pickedPlace';

import type { EventExperience, SocialEvent } from './event';

/*
 * The records of the events tab, which the map and the search read as well.
 */

/** A point with the name that the rider knows it by. */
export interface LabelledPoint extends GeoPoint {
  label: string;
}

interface DiscoveryFields {
  /** "race:<id>" or "event:<id>", as attendance has it. */
  key: string;
  kind: 'race' | 'ride';
  title: string;
  /** First and last local day, YYYY-MM-DD. */
  day: string;
  endDay: string;
  city: string;
  region: string;
  place: string;
  discipline: 'mx' | 'enduro';
  /** When it was announced, in epoch milliseconds; 0 when unknown. */
  added: number;
  cancelled: boolean;
  point?: LabelledPoint;
  /** The point stands for a town or a district, not for the spot itself. */
  approximate: boolean;
  /** From where the filters measure. */
  distanceKm?: number;
}

/** A race of the calendar, or an event that riders organise (which may be a race as well). */
export type DiscoveryItem =
  | (DiscoveryFields & { source: 'race'; race: Race; country: string; endTime?: undefined })
  | (DiscoveryFields & {
      source: 'event';
      event: SocialEvent;
      country?: undefined;
      /** The exact end in epoch milliseconds. */
      endTime: number;
    });

export type DiscoveryPeriod = 'upcoming' | 'today' | 'tomorrow' | 'weekend' | 'dates' | 'past';
export type DiscoverySort = 'date' | 'newest' | 'distance';

/** Days are written YYYY-MM-DD and compare as texts. */
export interface DiscoveryFilters {
  kind: 'all' | 'race' | 'ride';
  query: string;
  period: DiscoveryPeriod;
  /** Of the period "dates"; without `to` it is one day. */
  from?: string;
  to?: string;
  /** Only the races that the notification of a weekend tells of. */
  weekendOnly?: boolean;
  /** Only where friends of the rider go. */
  friends: boolean;
  discipline: 'all' | 'mx' | 'enduro';
  location: 'anywhere' | 'area' | 'nearby';
  area?: PickedPlace;
  areaScope: 'city' | 'region';
  /** The centre of "nearby". */
  origin?: LabelledPoint;
  radiusKm: number;
  sort: DiscoverySort;
  /** From where the order by distance measures. */
  sortOrigin?: LabelledPoint;
  experience?: EventExperience;
  pace?: string;
}
