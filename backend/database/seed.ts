import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

import type { PGlite, Transaction } from '@electric-sql/pglite';

const SEED = path.resolve(__dirname, '../../supabase/seed');

/** A seed is plain SQL, or a module for what SQL can't invent. */
async function plant(tx: Transaction, file: string): Promise<void> {
  const seedPath = path.join(SEED, file);
  if (file.endsWith('.sql')) {
    await tx.exec(readFileSync(seedPath, 'utf8'));
  } else {
    const module = (await import(seedPath)) as { seed: (tx: Transaction) => Promise<void> };
    await module.seed(tx);
  }
}

/** Fills a database with life; each file once, so that an older one gets what is new. */
export async function seed(db: PGlite): Promise<void> {
  await db.exec(
    'create table if not exists supabase_migrations.seed_files (path text primary key)',
  );
  const { rows } = await db.query<{ path: string }>(
    'select path from supabase_migrations.seed_files',
  );
  const known = new Set(rows.map((row) => row.path));
  const files = readdirSync(SEED).filter((file) => /\.(sql|ts)$/.test(file) && !known.has(file));
  for (const file of files.sort()) {
    await db.transaction(async (tx) => {
      await plant(tx, file);
      await tx.query('insert into supabase_migrations.seed_files values ($1)', [file]);
    });
  }
}
