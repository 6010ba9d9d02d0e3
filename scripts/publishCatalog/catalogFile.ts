import { validateSnapshot } from '@/lib/catalogs/catalogSnapshot';
import type { CatalogKind } from '@/lib/catalogs/catalogVersion';

export const CATALOG_FILES = {
  places: 'assets/places/places.json',
  motorcycles: 'assets/catalogs/motorcycles.json',
  maintenance: 'assets/catalogs/maintenance.json',
  race_locations: 'assets/catalogs/race-locations.json',
  races: 'assets/races/races.json',
} as const satisfies Record<CatalogKind, string>;

interface CatalogContent {
  metadata: Record<string, unknown>;
  entries: unknown[];
}

/** What to publish of a file like those that ship with the app; fails when phones would refuse it. */
export function catalogContent(kind: CatalogKind, json: string): CatalogContent {
  const file = JSON.parse(json) as Record<string, unknown>;
  const { events, ...dataset } = file;
  const { metadata, entries } =
    kind === 'races'
      ? { metadata: dataset, entries: events }
      : { metadata: file.metadata, entries: kind === 'places' ? file.places : file.entries };
  return validateSnapshot(kind, { revision: 1, metadata, entries });
}
