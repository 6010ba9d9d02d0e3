import type { BoundaryAward, ExplorationBadge, ExplorationCatalog } from '../records';
import { areaOf, pathsOf } from './grid';
import type { LandBook } from './landBook';
import { createPlaceIndex } from './placeIndex';
import type { Rest } from './rest';

/**
 * The badges that places have given. When a boundary is drawn anew, a rider keeps what was earned
 * within the former one, as long as the land that earned it is still there.
 */
export async function awardsOf(
  badges: readonly ExplorationBadge[],
  { places }: ExplorationCatalog,
  former: readonly BoundaryAward[],
  book: LandBook,
  rest: Rest,
): Promise<BoundaryAward[]> {
  const byId = new Map(places.map((place) => [place.id, place]));
  const awards = badges
    .filter(({ earned }) => earned)
    .map((badge): BoundaryAward => ({ badge, boundary: byId.get(badge.placeId!)!.boundary }));
  const given = new Set(awards.map(({ badge }) => badge.id));

  for (const { badge, boundary } of former) {
    const place = byId.get(badge.placeId!);
    if (!place || given.has(badge.id)) continue;
    const index = createPlaceIndex([{ ...place, boundary }]);
    const areas = new Map<string, number>();
    await book.read(rest, (cell, land) => index.addAreas(cell, land, areas));
    const percent = ((areas.get(place.id) ?? 0) / areaOf(pathsOf(boundary))) * 100;
    if (percent < badge.target) continue;
    awards.push({ badge: { ...badge, historicalBoundary: true }, boundary });
  }
  return awards;
}
