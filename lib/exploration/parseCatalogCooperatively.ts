import { interfacePauses } from '@/lib/track/slices';

import { catalogHeader, parsePlace } from './parsers';
import type { ExplorationCatalog, ExplorationPlace } from './records';

/**
 * Parses a catalog of thousands of boundaries without holding up the interface. `guard` throws when
 * the work isn't wanted any more.
 */
export async function parseCatalogCooperatively(
  value: unknown,
  guard: () => void,
): Promise<ExplorationCatalog> {
  const header = catalogHeader(value);
  const pauseWhenDue = interfacePauses();
  const seen = new Set<string>();
  const places: ExplorationPlace[] = [];
  for (const place of header.places) {
    guard();
    places.push(parsePlace(place, seen));
    await pauseWhenDue();
  }
  guard();
  return { ...header, places };
}
