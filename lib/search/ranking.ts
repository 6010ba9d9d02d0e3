import type { Coordinate } from '@/lib/geo/coordinate';
import { haversineDistance } from '@/lib/track/geometry';

import { normalizeSearch, queryVariants } from './normalize';
import { scoreText } from './score';
import type { RankedDocument, SearchDocument, SearchKind } from './searchDocument';

export type SearchTab = 'all' | 'cities' | 'events' | 'places';

const KINDS: Record<SearchTab, readonly SearchKind[]> = {
  all: ['place', 'event', 'race', 'city', 'region'],
  cities: ['city', 'region'],
  events: ['event', 'race'],
  places: ['place'],
};

export function distanceKm([lngA, latA]: Coordinate, [lngB, latB]: Coordinate): number {
  return haversineDistance({ lat: latA, lng: lngA }, { lat: latB, lng: lngB }) / 1000;
}

/** The matching documents, best first. Of documents with one key, the first counts. */
export function rankResults(
  documents: readonly SearchDocument[],
  query: string,
  tab: SearchTab = 'all',
  origin?: Coordinate,
): RankedDocument[] {
  if (normalizeSearch(query).length < 2) return [];
  const variants = queryVariants(query);
  const partVariants = new Map<string, string[]>();
  const variantsOf = ({ matchedQuery }: SearchDocument) => {
    if (matchedQuery === undefined) return variants;
    const known = partVariants.get(matchedQuery) ?? queryVariants(matchedQuery);
    partVariants.set(matchedQuery, known);
    return known;
  };

  const seen = new Set<string>();
  const ranked: { document: RankedDocument; distance: number }[] = [];
  for (const document of documents) {
    if (seen.has(document.key)) continue;
    seen.add(document.key);
    if (!KINDS[tab].includes(document.kind)) continue;
    const result = scoreText(document, variantsOf(document), true);
    if (result.score === 0) continue;
    const distance =
      origin && document.coordinate ? distanceKm(origin, document.coordinate) : Infinity;
    ranked.push({ document: { ...document, ...result }, distance });
  }

  ranked.sort(
    ({ document: a, distance: distanceA }, { document: b, distance: distanceB }) =>
      b.score - a.score ||
      // Two infinite distances are equal, yet their difference is not a number.
      (distanceA === distanceB ? 0 : distanceA - distanceB) ||
      (b.population ?? 0) - (a.population ?? 0) ||
      // Only for a steady order. Collation would be a call into the system for each comparison.
      (a.key < b.key ? -1 : 1),
  );
  return withRegionNearTop(ranked.map(({ document }) => document));
}

/** 'Ростов' may mean the town or its region: the region must not hide behind other towns. */
function withRegionNearTop(ranked: RankedDocument[]): RankedDocument[] {
  const first = ranked[0];
  if (first?.kind !== 'city') return ranked;
  const position = ranked.findIndex(({ kind, score }) => kind === 'region' && score >= first.score);
  const region = ranked[position];
  if (!region || position < 2) return ranked;
  return [first, region, ...ranked.slice(1, position), ...ranked.slice(position + 1)];
}
