import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

import type { PGlite } from '@electric-sql/pglite';

const SEED = path.resolve(__dirname, '../../supabase/seed');

/** Fills a database with life; each file once, so that an older one gets what is new. */
export async function seed(db: PGlite): Promise<void> {
  await db.exec(
    'create table if not exists supabase_migrations.seed_files (path text primary key)',
  );
  const { rows } = await db.query<{ path: string }>(
    'select path from supabase_migrations.seed_files',
  );
  const known = new Set(rows.map((row) => row.path));
  const files = readdirSync(SEED).filter((file) => file.endsWith('.sql') && !known.has(file));
  for (const file of files.sort()) {
    await db.transaction(async (tx) => {
      await tx.exec(readFileSync(path.join(SEED, file), 'utf8'));
      await tx.query('insert into supabase_migrations.seed_files values ($1)', [file]);
    });
  }
}
