/*
 * Narrows the discovery feed to what the rider's filters allow and puts it in order. The filters
 * are validated first, then turned once into a list of predicates, and each item has to pass all
 * of them before its distance is looked at. The distance is stored on the selected item, and the
 * order by distance reads it from there, so measuring has to come before sorting.
 */
import { raceSearchText } from '@/lib/races/raceLabels';
import { weekendRaceAvailable } from '@/lib/races/raceWeekend';
import { eventSearchText } from '@/lib/search/eventSearchText';
import { matchesGeography } from '@/lib/search/geography';
import { searchTest } from '@/lib/search/score';
import { serverTime } from '@/lib/time/serverTime';

import { byDay, compareTexts, distanceKm, itemIsPast, validPoint } from './discovery';
import { discoveryRange, discoveryValidation } from './discoveryFilters';
import type { DiscoveryFilters, DiscoveryItem } from './discoveryItem';
import { matchesAttendance, type OwnMarks } from './matchesAttendance';

/** What the rider and friends plan, by the key of the item. */
export type AttendanceRows = Readonly<Record<string, OwnMarks>>;

type Test = (item: DiscoveryItem) => boolean;

function areaTest({ location, area, areaScope }: DiscoveryFilters): Test | null {
  // Null means that the filter isn't set, and the caller drops it instead of running a test that
  // would pass everything.
  if (location !== 'area' || !area) return null;
  const { searchArea } = area;
  if (searchArea) {
    // Without the cityId the same geography covers more than the town; only the scope 'city' keeps
    // it.
    const geography = areaScope === 'city' ? searchArea : { ...searchArea, cityId: undefined };
    return (item) => matchesGeography(item, geography);
  }
  // Both sides go through raceSearchText, so case and doubled spaces make no difference: «МОСКВА»
  // finds «Москва».
  const [region, city] = [raceSearchText(area.region), raceSearchText(area.city)];
  return (item) =>
    raceSearchText(item.region) === region &&
    (areaScope === 'region' || raceSearchText(item.city) === city);
}

/** Races have no level and no pace: a rider who asks for them looks for company. */
function companyTest({ experience, pace }: DiscoveryFilters): Test | null {
  if (!experience && !pace) return null;
  // Normalised once here, not for each item; «быстрый » with its trailing space then equals
  // «Быстрый».
  const wanted = pace && raceSearchText(pace);
  return (item) =>
    item.source === 'event' &&
    item.kind === 'ride' &&
    (!experience || item.event.experiences.includes(experience)) &&
    (!wanted || raceSearchText(item.event.pace) === wanted);
}

function timeTest(filters: DiscoveryFilters, now: number): Test {
  const { period } = filters;
  const { from, to } = discoveryRange(filters, now);
  // An item passes when its days overlap the range, not only when it starts within it: a camp from
  // the 12th to the 15th is found by a range that is just the 13th. Days are compared as texts,
  // which works for YYYY-MM-DD.
  return (item) =>
    (period !== 'past' || itemIsPast(item, now)) &&
    (period !== 'upcoming' || !itemIsPast(item, now)) &&
    (!from || item.endDay >= from) &&
    (!to || item.day <= to);
}

function textTest(query: string): Test | null {
  if (!query) return null;
  const matches = searchTest(query);
  return (item) => matches(eventSearchText(item));
}

/**
 * Besides the country and the source, the race itself must qualify: a postponed one without a
 * known date stays out.
 */
const isInWeekendDigest: Test = (item) =>
  item.source === 'race' && item.country === 'RU' && weekendRaceAvailable(item.race);

/** The tests of the filters that are set, the quickest first. */
function testsOf(filters: DiscoveryFilters, attendance: AttendanceRows, now: number): Test[] {
  const { weekendOnly, kind, discipline, friends, query } = filters;
  // A filter that isn't set leaves false or null in its place, removed below. Since the first
  // failed test ends the check of an item, the text search runs only for what passed all the
  // others.
  const tests: (Test | null | false | undefined)[] = [
    kind !== 'all' && ((item) => item.kind === kind),
    discipline !== 'all' && ((item) => item.discipline === discipline),
    timeTest(filters, now),
    weekendOnly && isInWeekendDigest,
    friends && (({ key }) => matchesAttendance(attendance[key], 'friends')),
    companyTest(filters),
    areaTest(filters),
    textTest(query),
  ];
  return tests.filter((test) => !!test);
}

function orderOf({ sort, period }: DiscoveryFilters) {
  // For the past the latest day comes first, but the keys of one day still ascend, so the order is
  // the same each time.
  const byDate = (left: DiscoveryItem, right: DiscoveryItem) =>
    period === 'past'
      ? compareTexts(right.day, left.day) || compareTexts(left.key, right.key)
      : byDay(left, right);
  if (sort === 'date') return byDate;
  if (sort === 'newest') {
    return (left: DiscoveryItem, right: DiscoveryItem) =>
      right.added - left.added || compareTexts(left.key, right.key);
  }
  return (left: DiscoveryItem, right: DiscoveryItem) => {
    // What has no distance counts as infinitely far and goes last. Equality is checked before
    // subtracting because Infinity - Infinity is NaN, which is no valid answer for a comparator.
    const [near = Infinity, far = Infinity] = [left.distanceKm, right.distanceKm];
    return near === far ? byDate(left, right) : near - far;
  };
}

/** The items that pass the filters, in their order, with the distance where one is measured. */
export function selectDiscoveryItems(
  items: readonly DiscoveryItem[],
  filters: DiscoveryFilters,
  attendance: AttendanceRows,
  now = serverTime(),
): DiscoveryItem[] {
  // Filters that can't be applied, such as days in disorder or a search nearby without an origin,
  // show nothing rather than everything.
  if (discoveryValidation(filters)) return [];
  const { location, radiusKm, sort, sortOrigin } = filters;
  const tests = testsOf(filters, attendance, now);
  const origin = validPoint(filters.origin) ? filters.origin : undefined;
  // Measured from where the rider searches, but shown from where the order begins.
  const shownFrom = sort === 'distance' ? sortOrigin : origin;

  const selected: DiscoveryItem[] = [];
  for (const item of items) {
    if (!tests.every((test) => test(item))) continue;
    const { point } = item;
    // The radius binds only for a search nearby; an item without a point is never near and drops
    // out there.
    const isNear = origin && point && distanceKm(origin, point) <= radiusKm;
    if (location === 'nearby' && !isNear) continue;
    const distance = shownFrom && point ? distanceKm(shownFrom, point) : undefined;
    // The distance goes on a copy, so the caller's items stay as they were and another search can
    // measure from elsewhere.
    selected.push(distance === undefined ? item : { ...item, distanceKm: distance });
  }
  return selected.sort(orderOf(filters));
}
