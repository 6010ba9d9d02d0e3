/*
 * Turns one recorded track into the activity record that is kept of it. The route is read first,
 * against the places of the catalog; its lines then become a band of land and the coverage, while
 * its metres are capped and rounded. `rest` is handed to each long step, so the caller can
 * interrupt the work there.
 */
import type { ExplorationActivity, ExplorationCatalog } from '../records';
import { bandAround } from './band';
import { coverageOf } from './outline';
import { placeIndexOf } from './placeIndex';
import type { Rest } from './rest';
import { readRoute, type ExplorationTrack, type Route } from './route';

/** What the records allow. */
const MAX_SPEED_MPS = 150 / 3.6;
const MAX_DISTANCE_M = 5_000_000;

const KILOMETRE_IN_DEGREES = 0.01;

const toDecimetres = (meters: number) => Math.round(meters * 10) / 10;

/**
 * Two devices that record one ride differ by seconds and metres: only where it began and ended, and
 * roughly how long it was, is the same.
 */
function fingerprintOf({ id }: ExplorationTrack, { lines, distanceM }: Route): string {
  // Without a line there are no ends to compare, and the id keeps such tracks from looking alike.
  const first = lines[0]?.[0];
  const last = lines.at(-1)?.at(-1);
  if (!first || !last) return id;
  const around = [first.lat, first.lng, last.lat, last.lng].map((degrees) =>
    Math.round(degrees / KILOMETRE_IN_DEGREES),
  );
  // Half steps of the logarithm forgive small differences: 10 km and 11 km both give 27, 1 km
  // gives 22.
  return [...around, Math.round(Math.log2(distanceM + 1000) * 2)].join(':');
}

export async function deriveActivity(
  track: ExplorationTrack,
  catalog: ExplorationCatalog,
  rest: Rest,
): Promise<ExplorationActivity> {
  const { id, source, startedAt, endedAt } = track;
  const route = await readRoute(track, placeIndexOf(catalog), rest);
  const seconds = (Date.parse(endedAt) - Date.parse(startedAt)) / 1000;
  // A ride of 60 seconds counts for 2500 m at most, and below no place gets more than the whole
  // ride.
  const distanceM = Math.min(route.distanceM, seconds * MAX_SPEED_MPS, MAX_DISTANCE_M);
  const placeMeters = [...route.placeMeters].map(([place, meters]) => [
    place,
    toDecimetres(Math.min(meters, distanceM)),
  ]);
  return {
    version: 1,
    id,
    source,
    startedAt,
    endedAt,
    fingerprint: fingerprintOf(track, route),
    catalogVersion: catalog.version,
    coverage: await coverageOf(await bandAround(route.lines, rest), rest),
    buckets: route.buckets.map((bucket) => ({ ...bucket, meters: toDecimetres(bucket.meters) })),
    placeMeters: Object.fromEntries(placeMeters) as Record<string, number>,
    distanceM: toDecimetres(distanceM),
  };
}
