import type { GeoPoint } from '@/lib/geo/coordinate';

import { normalizeSearch } from './normalize';

/** The city or region that a search is limited to. Every text has at most 100 characters. */
export interface SearchGeography {
  /** ISO 3166-1 alpha-2, as races have it. */
  countryCode: string;
  country: string;
  /** Unique together with the country code. */
  regionId: string;
  region: string;
  regionAliases: string[];
  /** Replaces `regionAliases` where places are matched by name. */
  regionMatchAliases?: string[];
  /** The three fields of a city are absent for a whole region. */
  cityId?: string;
  city?: string;
  cityAliases?: string[];
  /** West, south, east, north in degrees. */
  regionBounds?: [number, number, number, number];
}

/** What is compared with a geography: an event, a race, or anything else with a place. */
interface LocatedItem {
  /** Races have one; riders' events don't. */
  country?: string;
  region: string;
  city: string;
  point?: GeoPoint;
}

/** 'г. Таганрог' is 'Таганрог', and 'Ростовская обл.' is 'Ростовская область'. */
function nameKey(name: string): string {
  return normalizeSearch(name)
    .replace(/^(g|gorod) /, '')
    .replace(/(?<!\S)obl(?!\S)/g, 'oblast')
    .trim();
}

function isNamed(name: string, candidates: readonly string[]): boolean {
  const key = nameKey(name);
  return key !== '' && candidates.some((candidate) => nameKey(candidate) === key);
}

/** Positions are rough and borders winding: so many degrees around a region still belong to it. */
const BOUNDS_MARGIN = 1;

function isWithin(point: GeoPoint, geography: SearchGeography): boolean {
  if (!geography.regionBounds) return true;
  const [west, south, east, north] = geography.regionBounds;
  const between = (value: number, low: number, high: number) =>
    value >= low - BOUNDS_MARGIN && value <= high + BOUNDS_MARGIN;
  if (!between(point.latitude, south, north)) return false;
  // A region across the 180th meridian has bounds around the whole world.
  return east - west >= 180 || between(point.longitude, west, east);
}

export function matchesGeography(item: LocatedItem, geography: SearchGeography): boolean {
  const { country, countryCode, region, city, cityId } = geography;
  if (item.country && !isNamed(item.country, [country, countryCode])) return false;
  const regionNames = geography.regionMatchAliases ?? geography.regionAliases;
  if (!isNamed(item.region, [region, ...regionNames])) return false;
  if (cityId && !isNamed(item.city, [city ?? '', ...(geography.cityAliases ?? [])])) return false;
  return !item.point || isWithin(item.point, geography);
}
