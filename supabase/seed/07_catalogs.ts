/*
 * Publishes each kind of catalog that CATALOG_FILES lists. Races are made relative to the present
 * moment, places are the shipped file with one track added, and other kinds go out as their file
 * has them. Each passes as JSON text through catalogContent, which yields the metadata and entries
 * to publish.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { Transaction } from '@electric-sql/pglite';

import type { CatalogKind } from '@/lib/catalogs/catalogVersion';
import type { PlaceSnapshot } from '@/lib/places/place';
import { CATALOG_FILES, catalogContent } from '@/scripts/publishCatalog/catalogFile';

import { trialRaces } from './catalogs/trialRaces';
import { TRIAL_TRACK } from './catalogs/trialTrack';

/* What the app ships with is also what the backend offers; the races and one track are made up. */

function publishedFile(kind: CatalogKind): string {
  if (kind === 'races') return JSON.stringify(trialRaces(Date.now()));
  const json = readFileSync(path.join(__dirname, '../..', CATALOG_FILES[kind]), 'utf8');
  if (kind !== 'places') return json;
  const { metadata, places } = JSON.parse(json) as PlaceSnapshot;
  // The count has to include the added track: 200 places in the file are published as 201.
  return JSON.stringify({
    metadata: { ...metadata, count: places.length + 1 },
    places: [...places, TRIAL_TRACK],
  });
}

export async function seed(tx: Transaction): Promise<void> {
  for (const kind of Object.keys(CATALOG_FILES) as CatalogKind[]) {
    const { metadata, entries } = catalogContent(kind, publishedFile(kind));
    await tx.query('select public.publish_catalog($1, $2, $3)', [
      kind,
      JSON.stringify(metadata),
      JSON.stringify(entries),
    ]);
  }
}
