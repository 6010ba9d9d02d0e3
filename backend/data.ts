import path from 'node:path';

import type { PGlite } from '@electric-sql/pglite';

import { openDatabase } from './database/database';
import { lockFolder } from './database/folderLock';
import { seed } from './database/seed';
import { folderFiles, memoryFiles, type Files } from './storage/files';

export interface DataOptions {
  /** Keeps database and files here; without it, everything lives in memory. */
  readonly dataDir?: string;
  /** A database that is ready already; it is closed in the end as well. */
  readonly db?: PGlite;
  /** Adds riders, rides and whatever else `supabase/seed` has. */
  readonly seeded?: boolean;
}

interface Data {
  readonly db: PGlite;
  readonly files: Files;
  close(): Promise<void>;
}

export async function openData({ dataDir, db: given, seeded }: DataOptions): Promise<Data> {
  const release = dataDir ? lockFolder(dataDir) : () => {};
  try {
    const files = dataDir ? folderFiles(path.join(dataDir, 'files')) : memoryFiles();
    const db = given ?? (await openDatabase(dataDir && path.join(dataDir, 'database')));
    const close = () => db.close().finally(release);
    try {
      // Guards that count on the stack of a real server come too late within Node's.
      await db.exec(`set max_stack_depth = '250kB'`);
      // Nobody reads this log, and writing 4 MB of a wrong value into it keeps everybody waiting for 2 s.
      await db.exec('set log_min_messages = panic');
      if (seeded) await seed(db, files);
    } catch (error) {
      await close();
      throw error;
    }
    return { db, files, close };
  } catch (error) {
    release();
    throw error;
  }
}
