/*
 * Turns unknown values into typed records, or throws one and the same error. Small checks return
 * the value they were given or refuse it, and the parsers above them build new objects from the
 * fields they name, so extra fields fall away; activities and buckets refuse them instead.
 * Coordinates are the exception to the copying: they are checked in place and handed on as the
 * same arrays. Coverage and snapshots are read by generators that pause between steps, and
 * `parseCoverage` and `parseSnapshot` run these to their end in one go.
 */
import type { Polygon, Position } from 'geojson';

import { isRecord, type Fields } from '@/lib/backend/record';
import type { Coordinate } from '@/lib/geo/coordinate';
import { wallTime } from '@/lib/platform/clock';
import { serverTime } from '@/lib/time/serverTime';
import { runAtOnce, type SlicedWork } from '@/lib/track/slicedWork';

import { foldActivity } from './fold';
import type {
  BoundaryAward,
  ExplorationActivity,
  ExplorationBadge,
  ExplorationBucket,
  ExplorationCatalog,
  ExplorationCoverage,
  ExplorationPlace,
  ExplorationSnapshot,
  ExplorationUnit,
  ExploredActivity,
  ExploredPlace,
} from './records';

/*
 * Every record that comes from the server, the cache or the worker passes here. One bad value
 * rejects all of it: half a map would show land as unexplored that the rider has seen.
 */

export const INVALID_DATA = 'exploration_invalid_data';

/** A clock that runs a little ahead is no reason to lose a ride. */
const CLOCK_LEAD_MS = 300_000;
/**
 * For all rings of one coverage together; a single ring has its own limit of 200,000.
 */
const MAX_POSITIONS = 300_000;
const POSITIONS_AT_ONCE = 1000;
/**
 * 150 km/h in metres per second, about 41.67.
 */
const MAX_SPEED_MPS = 150 / 3.6;

/**
 * The exact set of fields: an activity with one more or one less is refused. A new field has to be
 * added here as well as to the result of `parseActivity`.
 */
const ACTIVITY_FIELDS = new Set([
  'version',
  'id',
  'source',
  'startedAt',
  'endedAt',
  'fingerprint',
  'catalogVersion',
  'coverage',
  'buckets',
  'placeMeters',
  'distanceM',
]);
const BUCKET_FIELDS = 3;
/**
 * `satisfies` checks that each text here is a unit, but not that each unit is here. One that is
 * added to the type alone would be refused at run time.
 */
const UNITS: readonly string[] = [
  'km²',
  'мест',
  'городов',
  'регионов',
  '%',
  'активностей',
] satisfies ExplorationUnit[];
const KINDS: readonly string[] = ['city', 'village', 'region'] satisfies ExplorationPlace['kind'][];

/**
 * Returns `never`, so that it can stand as the other branch of an expression that yields a value.
 */
function refuse(): never {
  throw new Error(INVALID_DATA);
}

/**
 * Narrows types as well: after `demand(type === 'MultiPolygon')` the compiler knows the literal.
 */
function demand(condition: boolean): asserts condition {
  if (!condition) refuse();
}

export function object(value: unknown): Fields {
  return isRecord(value) ? value : refuse();
}

/** A text that isn't empty and has less than 2000 characters. */
export function string(value: unknown): string {
  return typeof value === 'string' && value.length > 0 && value.length < 2000 ? value : refuse();
}

/**
 * NaN fails both comparisons and Infinity the upper one, so neither needs a check of its own.
 * Negative numbers are refused unless the caller passes a lower `least`.
 */
export function finite(value: unknown, least = 0, most = Number.MAX_SAFE_INTEGER): number {
  return typeof value === 'number' && value >= least && value <= most ? value : refuse();
}

function flag(value: unknown): boolean {
  return typeof value === 'boolean' ? value : refuse();
}

/**
 * Checks the length alone; the items are left to the caller.
 */
function list(value: unknown, most: number): unknown[] {
  return Array.isArray(value) && value.length <= most ? value : refuse();
}

/**
 * Longitude first, then latitude. Exactly two numbers: a position with an altitude is refused.
 */
function coordinate(value: unknown): Coordinate {
  demand(Array.isArray(value) && value.length === 2);
  finite(value[0], -180, 180);
  finite(value[1], -90, 90);
  return value as Coordinate;
}

function* readRings(
  value: unknown,
  count: (positions: number) => void,
): SlicedWork<Polygon['coordinates']> {
  // `count` gets the length of each ring, so that the caller can keep a total over several
  // polygons.
  const rings = list(value, 50_000);
  demand(rings.length > 0);
  for (const ring of rings) {
    // Checked where they are: a copy of all that a rider has seen is a lot to clean up.
    const positions = list(ring, 200_000) as Position[];
    for (const [index, position] of positions.entries()) {
      coordinate(position);
      // Pauses at the first position of each ring and at each thousandth after it: a ring of 2500
      // pauses at 0, 1000 and 2000.
      if (index % POSITIONS_AT_ONCE === 0) yield;
    }
    count(positions.length);
    const [first, last] = [positions[0], positions.at(-1)];
    // The length is tested first, since an empty ring has neither a first nor a last position. The
    // numbers are compared one by one because two arrays with the same content are not equal to
    // `===`.
    demand(positions.length >= 4 && first![0] === last![0] && first![1] === last![1]);
  }
  return rings as Polygon['coordinates'];
}

function* readCoverage(value: unknown): SlicedWork<ExplorationCoverage | null> {
  // Null is a valid answer here and means that there is no land. Where land is required,
  // `parseLand` refuses it.
  if (value === null) return null;
  const feature = object(value);
  const { type, coordinates } = object(feature.geometry);
  demand(feature.type === 'Feature');
  // Lives outside `readRings`, so that it adds up over all polygons: two of 150,000 positions
  // pass, one position more is refused.
  let positions = 0;
  const count = (more: number) => {
    positions += more;
    demand(positions <= MAX_POSITIONS);
  };
  if (type === 'Polygon') {
    const rings = yield* readRings(coordinates, count);
    return { type: 'Feature', properties: {}, geometry: { type, coordinates: rings } };
  }
  demand(type === 'MultiPolygon');
  const polygons = list(coordinates, 50_000) as Polygon['coordinates'][];
  demand(polygons.length > 0);
  // The returned rings can be ignored, since they are the very arrays in `polygons`.
  for (const rings of polygons) yield* readRings(rings, count);
  return { type: 'Feature', properties: {}, geometry: { type, coordinates: polygons } };
}

export function parseCoverage(value: unknown): ExplorationCoverage | null {
  return runAtOnce(readCoverage(value));
}

function parseLand(value: unknown): ExplorationCoverage {
  return parseCoverage(value) ?? refuse();
}

/** `seen` holds the ids that the catalog has so far. */
export function parsePlace(value: unknown, seen: Set<string>): ExplorationPlace {
  // `seen` is changed here: the id goes in before the remaining fields are checked, and stays
  // there if one of them is refused. Places of one catalog must share one set, or duplicates pass
  // unnoticed.
  const place = object(value);
  const id = string(place.id);
  demand(!seen.has(id) && KINDS.includes(place.kind as string));
  seen.add(id);
  // `regionId` has to be there: null means no region, while a missing field reaches `string` and
  // is refused.
  return {
    id,
    boundary: parseLand(place.boundary),
    name: string(place.name),
    kind: place.kind as ExplorationPlace['kind'],
    country: string(place.country),
    regionId: place.regionId === null ? null : string(place.regionId),
    center: coordinate(place.center),
    source: string(place.source),
    boundaryVersion: string(place.boundaryVersion),
  };
}

/** The catalog with its places as they came. */
export function catalogHeader(
  value: unknown,
): Omit<ExplorationCatalog, 'places'> & { places: unknown[] } {
  const catalog = object(value);
  // The places are only counted, so that a caller can check them one at a time with `parsePlace`.
  // `map` also passes an index, which `string` ignores; `finite` used in this way would take it
  // for its lower bound.
  return {
    version: string(catalog.version),
    attribution: string(catalog.attribution),
    completeCountries: list(catalog.completeCountries, 300).map(string),
    places: list(catalog.places, 50_000),
  };
}

export function parseCatalog(value: unknown): ExplorationCatalog {
  const header = catalogHeader(value);
  const seen = new Set<string>();
  // `places` comes after the spread, so that the checked places replace the raw ones.
  return { ...header, places: header.places.map((place) => parsePlace(place, seen)) };
}

function parseBucket(value: unknown): ExplorationBucket {
  const bucket = object(value);
  // With three fields in all and each of the three below required, there is no room for an unknown
  // one.
  demand(Object.keys(bucket).length === BUCKET_FIELDS);
  return {
    id: string(bucket.id),
    center: coordinate(bucket.center),
    meters: finite(bucket.meters, 0, 100),
  };
}

function time(value: string): number {
  // `Date.parse` gives NaN for a text it can't read, and NaN would make the comparisons of the
  // caller meaningless.
  const parsed = Date.parse(value);
  return Number.isNaN(parsed) ? refuse() : parsed;
}

function parsePlaceMeters(value: unknown, most: number): Record<string, number> {
  const entries = Object.entries(object(value));
  demand(entries.length <= 10_000);
  // Each place is held against the limit by itself; the sum over the places is not limited.
  return Object.fromEntries(
    entries.map(([place, meters]) => [string(place), finite(meters, 0, most)]),
  );
}

/** Of an activity, only the text of its corners is kept. */
export function parseActivity(value: unknown): ExplorationActivity {
  const activity = object(value);
  const fields = Object.keys(activity);
  // Keys of an object are unique, so an equal count together with known names means that exactly
  // these fields are present.
  demand(fields.length === ACTIVITY_FIELDS.size);
  demand(fields.every((field) => ACTIVITY_FIELDS.has(field)));
  const { version, source } = activity;
  demand(version === 1 && (source === 'velq' || source === 'apple_health'));

  const startedAt = string(activity.startedAt);
  const endedAt = string(activity.endedAt);
  const [start, end] = [time(startedAt), time(endedAt)];
  // A ride has the time of its phone, whose clock may run ahead by hours.
  const now = Math.max(serverTime(), wallTime());
  // Start and end may be the same moment, in which case the speed check below leaves at most one
  // metre.
  demand(start <= end && end <= now + CLOCK_LEAD_MS);

  const buckets = list(activity.buckets, 100_000).map(parseBucket);
  // A repeated id makes the set smaller than the list.
  demand(new Set(buckets.map(({ id }) => id)).size === buckets.length);

  const distanceM = finite(activity.distanceM, 0, 5_000_000);
  // Twenty minutes allow 1200 × 41.67 + 1, about 50,001 m.
  demand(distanceM <= ((end - start) / 1000) * MAX_SPEED_MPS + 1);
  // The fields are checked while the argument is built, so nothing is folded unless all of them
  // pass. A place may have one metre more than the ride: with 1000 m ridden, 1001 passes and
  // 1001.5 doesn't.
  return foldActivity({
    version,
    id: string(activity.id),
    source,
    startedAt,
    endedAt,
    fingerprint: string(activity.fingerprint),
    catalogVersion: string(activity.catalogVersion),
    coverage: parseCoverage(activity.coverage),
    buckets,
    placeMeters: parsePlaceMeters(activity.placeMeters, distanceM + 1),
    distanceM,
  });
}

function parseBadge(value: unknown): ExplorationBadge {
  const badge = object(value);
  demand(UNITS.includes(badge.unit as string));
  // The target is at least 0.001, so a share of it never divides by zero. Optional fields are left
  // out rather than set to undefined; spreading `false` adds nothing.
  return {
    id: string(badge.id),
    name: string(badge.name),
    value: finite(badge.value),
    target: finite(badge.target, 0.001),
    unit: badge.unit as ExplorationUnit,
    earned: flag(badge.earned),
    ...(badge.placeId !== undefined && { placeId: string(badge.placeId) }),
    ...(badge.historicalBoundary === true && { historicalBoundary: true }),
  };
}

function parseExploredActivity(value: unknown): ExploredActivity {
  const activity = object(value);
  // The fraction runs from 0 to 1, unlike the percent of a place, which runs from 0 to 100.
  return {
    id: string(activity.id),
    newAreaM2: finite(activity.newAreaM2),
    newRouteFraction: finite(activity.newRouteFraction, 0, 1),
    newRoute: flag(activity.newRoute),
    duplicate: flag(activity.duplicate),
  };
}

function parseExploredPlace(value: unknown): ExploredPlace {
  const place = object(value);
  return {
    id: string(place.id),
    meters: finite(place.meters),
    areaM2: finite(place.areaM2),
    percent: finite(place.percent, 0, 100),
    visited: flag(place.visited),
  };
}

function parseAward(value: unknown): BoundaryAward {
  const award = object(value);
  const boundary = parseLand(award.boundary);
  const badge = parseBadge(award.badge);
  // The type of a badge leaves `placeId` optional and allows other units, so this line is what
  // ties an award to an earned share of one place.
  demand(badge.placeId !== undefined && badge.unit === '%' && badge.earned);
  return { badge, boundary };
}

/** In steps, since a rider of many years has seen more than can be checked within a frame. */
export function* readSnapshot(value: unknown): SlicedWork<ExplorationSnapshot> {
  const snapshot = object(value);
  demand(snapshot.version === 1);
  const coverage = yield* readCoverage(snapshot.coverage);
  const boundaryAwards: BoundaryAward[] = [];
  // A snapshot without this field counts as one without awards. Null is not the same as missing
  // and is refused.
  for (const award of list(
    snapshot.boundaryAwards === undefined ? [] : snapshot.boundaryAwards,
    50_000,
  )) {
    boundaryAwards.push(parseAward(award));
    // One step per award: its boundary is checked in one go by `parseLand`, however large it is.
    yield;
  }
  // From here on nothing pauses; activities, places and badges are checked in a single last step.
  return {
    version: 1,
    catalogVersion: string(snapshot.catalogVersion),
    coverage,
    areaM2: finite(snapshot.areaM2),
    processed: finite(snapshot.processed),
    skipped: finite(snapshot.skipped),
    catalogPending: finite(snapshot.catalogPending),
    activities: list(snapshot.activities, 100_000).map(parseExploredActivity),
    places: list(snapshot.places, 50_000).map(parseExploredPlace),
    boundaryAwards,
    badges: list(snapshot.badges, 200_000).map(parseBadge),
  };
}

export function parseSnapshot(value: unknown): ExplorationSnapshot {
  return runAtOnce(readSnapshot(value));
}
