import { readFileSync } from 'node:fs';
import path from 'node:path';

import { callService, connect } from '@/backend/phone/accounts';
import type { CatalogKind } from '@/lib/catalogs/catalogVersion';

import { CATALOG_FILES, catalogContent } from './catalogFile';

/*
 * Puts a catalog in force for all phones: the one that ships with the app, or another file.
 *
 *     SUPABASE_URL=… SUPABASE_SERVICE_ROLE_KEY=… npx tsx scripts/publishCatalog KIND [FILE]
 */

async function main(): Promise<void> {
  const [kind = '', file] = process.argv.slice(2);
  const url = process.env.SUPABASE_URL;
  const key = process.env.SUPABASE_SERVICE_ROLE_KEY;
  if (!Object.hasOwn(CATALOG_FILES, kind)) {
    throw new Error(`Name a catalog: ${Object.keys(CATALOG_FILES).join(', ')}.`);
  }
  if (kind === 'races' && !file)
    throw new Error('Name a file of races: the app ships without any.');
  if (!url || !key) throw new Error('Set SUPABASE_URL and SUPABASE_SERVICE_ROLE_KEY.');
  const shipped = path.join(__dirname, '../..', CATALOG_FILES[kind as CatalogKind]);
  const content = catalogContent(kind as CatalogKind, readFileSync(file ?? shipped, 'utf8'));
  const revision = await callService(connect({ url, serviceKey: key }), 'publish_catalog', {
    p_kind: kind,
    p_metadata: content.metadata,
    p_entries: content.entries,
  });
  console.log(`${kind}: ${content.entries.length} entries are in force as revision ${revision}.`);
}

main().catch((error: unknown) => {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
});
