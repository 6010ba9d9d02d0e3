import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { Transaction } from '@electric-sql/pglite';

import type { CatalogKind } from '@/lib/catalogs/catalogVersion';
import { CATALOG_FILES, catalogContent } from '@/scripts/publishCatalog/catalogFile';

import { trialRaces } from './catalogs/trialRaces';

/* What the app ships with is also what the backend offers; only the races are made up. */

export async function seed(tx: Transaction): Promise<void> {
  for (const kind of Object.keys(CATALOG_FILES) as CatalogKind[]) {
    const json =
      kind === 'races'
        ? JSON.stringify(trialRaces(Date.now()))
        : readFileSync(path.join(__dirname, '../..', CATALOG_FILES[kind]), 'utf8');
    const { metadata, entries } = catalogContent(kind, json);
    await tx.query('select public.publish_catalog($1, $2, $3)', [
      kind,
      JSON.stringify(metadata),
      JSON.stringify(entries),
    ]);
  }
}
