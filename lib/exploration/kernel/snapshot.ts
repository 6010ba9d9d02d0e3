/*
 * Adds up an account's activities in order of start into one snapshot of explored land, visited
 * places and badges. The land book and the `areas` map are shared state: each piece of land that
 * is new to the book is also added to the areas of the places it lies in. Results of an earlier
 * snapshot are kept where its activities still open the list, and only the rest is measured.
 * Places, awards and badges follow last, because they need the finished totals.
 */
import { createDuplicateTest, inOrderOfStart } from '../order';
import type {
  ExplorationActivity,
  ExplorationBadge,
  ExplorationCatalog,
  ExplorationPlace,
  ExplorationSnapshot,
  ExploredActivity,
  ExploredPlace,
} from '../records';
import { awardsOf } from './awards';
import { generalBadges, placeBadges } from './badges';
import { areaOf, onGrid, pathsOf } from './grid';
import { createLandBook, type LandBook, type OnLand } from './landBook';
import { coverageOf } from './outline';
import { placeIndexOf } from './placeIndex';
import type { Rest } from './rest';

/** Metres of route inside a place that make it visited. */
const VISIT_M: Record<ExplorationPlace['kind'], number> = {
  village: 250,
  city: 1000,
  region: 5000,
};
/**
 * A share of exactly 0.7 is enough: 7 km of 10 over land not yet in the book make a new route.
 */
const NEW_ROUTE_SHARE = 0.7;
/** Shorter ones don't count for badges. */
const NEW_ROUTE_M = 10_000;

/**
 * The part of an earlier snapshot's activities that needn't be added up again: all, or none when one
 * has gone or came before them. Own rides never change once they have ended; of imported workouts
 * nobody knows.
 */
function keptActivities(
  activities: readonly ExplorationActivity[],
  previous: ExplorationSnapshot | null,
): ExploredActivity[] {
  const known = previous?.activities ?? [];
  // Compares by position, so the known activities must be the start of the sorted list. With A and
  // B known, A, B, C keeps two, while A, X, B fails at index 1 and keeps none: X may take land
  // that had counted as new for B.
  const isKept = known.every(
    ({ id }, index) => activities[index]?.id === id && activities[index].source === 'velq',
  );
  return isKept ? known : [];
}

/** The share of the route that leads over land which the book doesn't have. */
function newShareOf({ buckets }: ExplorationActivity, book: LandBook): number {
  let ridden = 0;
  let fresh = 0;
  for (const { center, meters } of buckets) {
    ridden += meters;
    // `meters` is capped for each bucket, so riding one stretch over and over hardly moves the
    // share.
    if (!book.has(onGrid(...center))) fresh += meters;
  }
  // An activity without buckets has a share of 0, not NaN.
  return ridden > 0 ? Math.min(1, fresh / ridden) : 0;
}

async function explore(
  activities: readonly ExplorationActivity[],
  kept: readonly ExploredActivity[],
  book: LandBook,
  rest: Rest,
  onNewLand: OnLand,
): Promise<ExploredActivity[]> {
  const isDuplicate = createDuplicateTest();
  const explored: ExploredActivity[] = [];
  for (const [index, activity] of activities.entries()) {
    // Asked for kept activities too, since the test only knows the starts it has been given; a
    // later recording of a kept ride would otherwise pass as a new one.
    const duplicate = isDuplicate(activity);
    const known = kept[index];
    if (known) {
      explored.push({ ...known, duplicate });
      continue;
    }
    // Must come before `book.add`: afterwards the activity's own land would be in the book and its
    // route would look old.
    const newRouteFraction = newShareOf(activity, book);
    await rest();
    const area = activity.coverage ? await book.add(activity.coverage, rest, onNewLand) : 0;
    explored.push({
      id: activity.id,
      newAreaM2: Math.round(area),
      newRouteFraction,
      newRoute: !duplicate && newRouteFraction >= NEW_ROUTE_SHARE,
      duplicate,
    });
  }
  return explored;
}

/** Two recordings of one ride are one visit. */
function metersByPlace(
  activities: readonly ExplorationActivity[],
  explored: readonly ExploredActivity[],
): Map<string, number> {
  const total = new Map<string, number>();
  for (const [index, { placeMeters }] of activities.entries()) {
    // `explored` has one entry for each activity in the same order, so the index fits both.
    if (explored[index]!.duplicate) continue;
    for (const [place, meters] of Object.entries(placeMeters)) {
      total.set(place, (total.get(place) ?? 0) + meters);
    }
  }
  return total;
}

function exploredPlace(place: ExplorationPlace, meters: number, areaM2: number): ExploredPlace {
  // With 500,000 of 2,000,000 square metres the result is 25; the cap keeps small differences in
  // the measured areas from going above 100.
  const percent = Math.min(100, (areaM2 / areaOf(pathsOf(place.boundary))) * 100);
  return { id: place.id, meters, areaM2, percent, visited: meters >= VISIT_M[place.kind] };
}

function badgesFor(
  activities: readonly ExplorationActivity[],
  explored: readonly ExploredActivity[],
  visited: readonly ExplorationPlace[],
): ExplorationBadge[] {
  const areas = explored.map(({ newAreaM2 }) => newAreaM2);
  const ofKind = (kind: ExplorationPlace['kind']) =>
    visited.filter((place) => place.kind === kind).length;
  // Areas go from square metres to square kilometres. `newRoute` is already false for duplicates,
  // so the filter for routes need only look at the length.
  return generalBadges({
    areaKm2: areas.reduce((sum, area) => sum + area, 0) / 1e6,
    largestKm2: areas.reduce((most, area) => Math.max(most, area), 0) / 1e6,
    routes: explored.filter(
      ({ newRoute }, index) => newRoute && activities[index]!.distanceM >= NEW_ROUTE_M,
    ).length,
    cities: ofKind('city'),
    places: visited.length,
    regions: ofKind('region'),
    activities: explored.filter(({ duplicate }) => !duplicate).length,
  });
}

/** Adds up all activities of an account; `previous` spares the work that it has done. */
export async function buildExplorationSnapshot(
  given: readonly ExplorationActivity[],
  catalog: ExplorationCatalog,
  rest: Rest,
  previous: ExplorationSnapshot | null,
): Promise<ExplorationSnapshot> {
  const activities = inOrderOfStart(given);
  const kept = keptActivities(activities, previous);
  // The earlier coverage goes in only along with kept activities; if all are counted again, their
  // land must be new to the book once more.
  const book = createLandBook(kept.length > 0 ? previous!.coverage : null);
  const areas = new Map<string, number>();
  const addAreas: OnLand = (cell, land) => placeIndexOf(catalog).addAreas(cell, land, areas);
  if (previous?.catalogVersion === catalog.version && kept.length > 0) {
    for (const { id, areaM2 } of previous.places) areas.set(id, areaM2);
  } else {
    // Another catalog version has other places, so the book's land is measured against them
    // afresh. This has to happen before `explore`, which reports its own new land; reading later
    // would count that twice. With nothing kept the book is empty and this adds nothing.
    await book.read(rest, addAreas);
  }
  const explored = await explore(activities, kept, book, rest, addAreas);

  const meters = metersByPlace(activities, explored);
  const found = catalog.places.filter(({ id }) => meters.get(id) || areas.get(id));
  const places = found.map((place) =>
    exploredPlace(place, meters.get(place.id) ?? 0, areas.get(place.id) ?? 0),
  );
  const visited = found.filter((_place, index) => places[index]!.visited);
  const ofPlaces = found.flatMap((place, index) =>
    places[index]!.visited ? placeBadges(place, places[index]!) : [],
  );
  const awards = await awardsOf(ofPlaces, catalog, previous?.boundaryAwards ?? [], book, rest);
  // Keyed by badge id, so that an awarded badge takes the place of the one just worked out for the
  // same id.
  const awarded = new Map(awards.map(({ badge }) => [badge.id, badge]));

  return {
    version: 1,
    catalogVersion: catalog.version,
    coverage: await coverageOf(book.pieces(), rest),
    areaM2: explored.reduce((sum, { newAreaM2 }) => sum + newAreaM2, 0),
    processed: activities.length,
    skipped: activities.filter(({ coverage }) => coverage === null).length,
    catalogPending: activities.filter(({ catalogVersion }) => catalogVersion !== catalog.version)
      .length,
    activities: explored,
    places,
    boundaryAwards: awards,
    badges: [
      ...badgesFor(activities, explored, visited),
      ...ofPlaces.filter(({ id }) => !awarded.has(id)),
      ...awarded.values(),
    ],
  };
}
