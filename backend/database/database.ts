import { mkdirSync } from 'node:fs';

import { PGlite } from '@electric-sql/pglite';

import { exactTime } from './clock';
import { migrate } from './migrations';

/** A file database that survives restarts, or one in memory without a folder. */
export async function openDatabase(folder?: string): Promise<PGlite> {
  if (folder) mkdirSync(folder, { recursive: true });
  const db = await PGlite.create({ dataDir: folder, extensions: { exactTime } });
  try {
    await migrate(db);
  } catch (error) {
    await db.close();
    throw error;
  }
  return db;
}
