/*
 * Turns the events tab's state for one account into text for the device and back. On the way out,
 * `serializeEventHomeCache` drops positions and replaces views that shouldn't outlast the moment
 * with the one at home. On the way in, `mendRadius` should go first; then `readEventHomeCache`
 * checks the text field by field through `parseCache`, `parseFilters` and `parseArea`, where null
 * means damaged and travels up until it becomes one error for the rider. What the writing side
 * leaves out, the reading side has to restore or accept as absent, so both change together.
 */
import { RiderError } from '@/lib/backend/failureText';
import { fieldsOf, isRecord, type Fields } from '@/lib/backend/record';
import { isSearchRadiusKm } from '@/lib/geo/discoveryRadius';
import { isRaceDate } from '@/lib/races/raceDates';
import type { SearchGeography } from '@/lib/search/geography';
import type { PickedPlace } from '@/lib/search/pickedPlace';
import type { SocialPreferences } from '@/lib/social/preferences';

import {
  defaultDiscoveryFilters,
  LEVEL_LABELS,
  periodLabels,
  withUsableRadius,
} from './discoveryFilters';
import type { DiscoveryFilters } from './discoveryItem';
import {
  homeAreaDiscoveryPatch,
  homeAreaFilters,
  isDiscoveryAtHome,
  isEventHomeArea,
  isName,
  isShortText,
  normalizeHomeArea,
  type EventHomeArea,
} from './homeArea';

/*
 * What the phone remembers of the events tab for one account. Anything in it that makes no sense
 * spoils all of it: the rider then chooses anew, instead of searching where nobody asked for.
 */

/** Home, another place for a while, or the whole country. */
export type ViewScope = 'home' | 'temporary' | 'national';
export type WeekendDiscipline = DiscoveryFilters['discipline'];

export interface EventHomeCache {
  version: 1;
  ownerId: string;
  homeArea: EventHomeArea | null;
  /** The server hasn't confirmed the area yet. */
  pendingSync: boolean;
  filters: DiscoveryFilters;
  viewScope: ViewScope;
  /** What the weekends of notifications show. */
  weekendDiscipline: WeekendDiscipline;
  /** Without it the discipline is of an earlier version, which chose it by other rules. */
  weekendDisciplineSource?: 'notifications';
}

/**
 * The account is part of the key, so riders who share a phone keep separate records.
 */
export function homeAreaStorageKey(accountId: string): string {
  return `velq:events:home:v1:${accountId}`;
}

/**
 * Only a single choice narrows the weekends: ['mx'] gives 'mx', while both disciplines, none or an
 * unknown one give 'all'.
 */
export function savedWeekendDiscipline(
  disciplines: SocialPreferences['disciplines'],
): WeekendDiscipline {
  const [only] = disciplines;
  return disciplines.length === 1 && (only === 'mx' || only === 'enduro') ? only : 'all';
}

/** A position isn't kept: a view around a point becomes the one at home. */
export function persistedDiscoveryFilters(
  filters: DiscoveryFilters,
  homeArea: EventHomeArea | null,
): DiscoveryFilters {
  const { sortOrigin: _sortOrigin, origin: _origin, area, ...kept } = withUsableRadius(filters);
  // Without a stored position there is nothing to measure from, and `parseFilters` accepts only
  // 'date' and 'newest', so an order by distance would spoil the record.
  const stored = { ...kept, sort: kept.sort === 'distance' ? 'date' : kept.sort };
  // Compares the original `filters`, because `stored` has already lost the origin that tells
  // whether the view is at home.
  if (filters.location === 'nearby' || isDiscoveryAtHome(filters, homeArea)) {
    return { ...stored, ...homeAreaDiscoveryPatch(homeArea) };
  }
  if (filters.location !== 'area' || !area) return stored;
  const { city, region, country, label, searchArea } = area;
  // JSON writes NaN as null, and `parseArea` puts NaN back without reading either coordinate.
  const place = { city, region, country, label, searchArea, latitude: NaN, longitude: NaN };
  return { ...stored, area: place };
}

export function serializeEventHomeCache(record: EventHomeCache): string {
  const { filters, homeArea } = record;
  // A weekend view is never written as such; the record gets the plain view at home instead.
  if (filters.weekendOnly) {
    return JSON.stringify({ ...record, viewScope: 'home', filters: homeAreaFilters(homeArea) });
  }
  // The scope must match the filters written below. With a home radius of 100 km, a view 300 km
  // around the same point is stored as the home view, so its scope becomes 'home' too.
  const isElsewhere = filters.location === 'nearby' && !isDiscoveryAtHome(filters, homeArea);
  return JSON.stringify({
    ...record,
    viewScope: isElsewhere ? 'home' : record.viewScope,
    filters: persistedDiscoveryFilters(filters, homeArea),
  });
}

type Check = (value: unknown) => boolean;

const isOneOf =
  (...options: readonly unknown[]): Check =>
  (value) =>
    options.includes(value);
const isTextOf =
  (most: number): Check =>
  (value) =>
    typeof value === 'string' && value.length <= most;
/**
 * Absent passes, null doesn't, unless the inner check takes it.
 */
const isLeftOutOr =
  (check: Check): Check =>
  (value) =>
    value === undefined || check(value);
const isFlag: Check = (value) => typeof value === 'boolean';
const isNames: Check = (value) =>
  Array.isArray(value) && value.length <= 100 && value.every(isShortText);

/**
 * The order is west, south, east, north in degrees, and a box whose west exceeds its east is
 * refused. `Number.isFinite` also keeps out the null that JSON makes of NaN.
 */
function isBounds(value: unknown): boolean {
  if (!Array.isArray(value) || value.length !== 4 || !value.every(Number.isFinite)) return false;
  const [west, south, east, north] = value as SearchGeography['regionBounds'] & object;
  return (
    west >= -180 && west <= east && east <= 180 && south >= -90 && south <= north && north <= 90
  );
}

/** The fields that pass their checks, and no others; null when one doesn't. */
function take<Taken>(value: unknown, checks: { [Key in keyof Taken]-?: Check }): Taken | null {
  if (!isRecord(value)) return null;
  const taken: Fields = {};
  // Goes through the checks, not the value, so unknown fields are dropped silently. The type
  // demands a check for every field, optional ones included.
  for (const [key, check] of Object.entries<Check>(checks)) {
    if (!check(value[key])) return null;
    // An absent field is left out rather than copied as undefined, which would erase a default
    // when the result is spread over it.
    if (value[key] !== undefined) taken[key] = value[key];
  }
  return taken as Taken;
}

function parseSearchGeography(value: unknown): SearchGeography | null {
  return take<SearchGeography>(value, {
    countryCode: isName,
    country: isName,
    regionId: isName,
    region: isName,
    regionAliases: isNames,
    regionMatchAliases: isLeftOutOr(isNames),
    cityId: isLeftOutOr(isName),
    city: isLeftOutOr(isName),
    cityAliases: isLeftOutOr(isNames),
    regionBounds: isLeftOutOr(isBounds),
  });
}

function parseArea(value: unknown, scope: DiscoveryFilters['areaScope']): PickedPlace | null {
  const area = take<Omit<PickedPlace, 'latitude' | 'longitude'>>(value, {
    city: scope === 'city' ? (city) => isShortText(city) && city !== '' : isShortText,
    region: isName,
    country: (country) => country === null || isShortText(country),
    label: isTextOf(250),
    searchArea: isLeftOutOr(isRecord),
  });
  // Undefined means that no search area was stored, which is fine; null means that one was stored
  // but failed its checks, which spoils the place.
  const searchArea = area?.searchArea && parseSearchGeography(area.searchArea);
  if (!area || searchArea === null) return null;
  return { ...area, searchArea, latitude: NaN, longitude: NaN };
}

function parseFilters(value: unknown, homeArea: EventHomeArea | null): DiscoveryFilters | null {
  const stored = take<Omit<DiscoveryFilters, 'area' | 'origin' | 'sortOrigin'>>(value, {
    kind: isOneOf('all', 'race', 'ride'),
    query: isTextOf(500),
    period: isOneOf(...Object.keys(periodLabels)),
    from: isLeftOutOr(isRaceDate),
    to: isLeftOutOr(isRaceDate),
    weekendOnly: isLeftOutOr(isFlag),
    friends: isFlag,
    discipline: isOneOf('all', 'mx', 'enduro'),
    location: isOneOf('anywhere', 'area', 'nearby'),
    areaScope: isOneOf('city', 'region'),
    radiusKm: isSearchRadiusKm,
    sort: isOneOf('date', 'newest'),
    experience: isLeftOutOr(isOneOf(...Object.keys(LEVEL_LABELS))),
    pace: isLeftOutOr(isTextOf(100)),
  });
  if (!stored) return null;
  const filters: DiscoveryFilters = { ...defaultDiscoveryFilters(), ...stored };
  // A missing end means a single day, so a start alone is a valid period. An end without a start
  // isn't.
  const { period, from, to = from, location, areaScope } = filters;
  if (period === 'dates' && !(from && to && from <= to)) return null;
  // The stored view has no point, so it is taken from the home area along with the radius. Without
  // a home area the record is refused.
  if (location === 'nearby') {
    return homeArea && { ...filters, ...homeAreaDiscoveryPatch(homeArea) };
  }
  if (location === 'anywhere') return filters;
  const area = parseArea((value as Fields).area, areaScope);
  return area && { ...filters, area };
}

function viewScopeOf(filters: DiscoveryFilters, homeArea: EventHomeArea | null): ViewScope {
  // Asked first, because without a home area the whole country is the home view: 'anywhere' then
  // gives 'home', and 'national' only when a home exists.
  if (isDiscoveryAtHome(filters, homeArea)) return 'home';
  return filters.location === 'anywhere' ? 'national' : 'temporary';
}

function parseCache(record: unknown, accountId: string): EventHomeCache | null {
  if (!isRecord(record) || record.version !== 1 || record.ownerId !== accountId) return null;
  const { homeArea: area, pendingSync, weekendDisciplineSource: source } = record;
  if (typeof pendingSync !== 'boolean' || !(area === null || isEventHomeArea(area))) return null;
  // A pending sync without an area would have nothing to send.
  if (pendingSync && !area) return null;
  const homeArea = area && normalizeHomeArea(area);
  const filters = parseFilters(record.filters, homeArea);
  if (!filters) return null;
  // A record without a scope gets the one that its filters imply.
  const viewScope = record.viewScope ?? viewScopeOf(filters, homeArea);
  const isKnown = source === 'notifications';
  // A stored 'mx' counts only with its source; without it the weekends show 'all'.
  const weekendDiscipline = (isKnown && record.weekendDiscipline) || 'all';
  if (!isOneOf('home', 'temporary', 'national')(viewScope)) return null;
  if (!isOneOf('all', 'mx', 'enduro')(weekendDiscipline)) return null;
  return {
    version: 1,
    ownerId: accountId,
    homeArea,
    pendingSync,
    filters,
    viewScope: viewScope as ViewScope,
    weekendDiscipline: weekendDiscipline as WeekendDiscipline,
    ...(isKnown && { weekendDisciplineSource: source }),
  };
}

/**
 * Earlier versions stored any radius that had been typed, and then couldn't read it again. It matters
 * only where the filters measure by it.
 */
export function mendRadius(text: string): string {
  try {
    const record = fieldsOf(JSON.parse(text));
    const filters = fieldsOf(record.filters) as unknown as DiscoveryFilters;
    // A bad radius is mended only where nothing is measured by it. For 'nearby' the text stays as
    // it is, and `parseFilters` then refuses the record.
    const isWhole = filters.location === 'nearby' || isSearchRadiusKm(filters.radiusKm);
    return isWhole ? text : JSON.stringify({ ...record, filters: withUsableRadius(filters) });
  } catch {
    // Text that isn't JSON is passed on, so that `readEventHomeCache` reports the damage.
    return text;
  }
}

/** Fails with a text for the rider when the record is damaged or another account's. */
export function readEventHomeCache(text: string, accountId: string): EventHomeCache {
  let record: unknown;
  try {
    record = JSON.parse(text);
  } catch {
    // `parseCache` refuses null, so broken JSON ends in the same error as a record with wrong
    // fields.
    record = null;
  }
  const cache = parseCache(record, accountId);
  if (cache) return cache;
  const message = 'Сохранённые условия повреждены. Выберите место заново.';
  throw new RiderError('home_area_damaged', message);
}
