import { openDatabase, type SqlDatabase } from '@/lib/platform/sqlite';

import {
  ADDED_SESSION_COLUMNS,
  RETIRED_RIDES_CLEANUP,
  RETIRED_SESSION_COLUMNS,
  RIDE_SCHEMA,
  UPLOAD_SCHEMA,
} from './schema';
import { serializeRecordingDatabase, type RideDatabase } from './serialDatabase';

export type { RideDatabase } from './serialDatabase';

let opening: Promise<RideDatabase> | null = null;

/**
 * The one handle of the ride database, opened on first use and never closed. Inside a transaction
 * every statement goes to the transaction's handle; a call on this one would wait for ever.
 */
export function getDB(): Promise<RideDatabase> {
  opening ??= open().catch((error: unknown) => {
    opening = null;
    throw error;
  });
  return opening;
}

async function open(): Promise<RideDatabase> {
  const connection = await openDatabase('velq');
  await initialise(connection);
  return serializeRecordingDatabase(connection);
}

async function initialise(connection: SqlDatabase): Promise<void> {
  try {
    await connection.execAsync('BEGIN IMMEDIATE');
    await connection.execAsync(RIDE_SCHEMA);
    await connection.execAsync(UPLOAD_SCHEMA);
    await addMissingColumns(connection);
    await connection.execAsync(RETIRED_RIDES_CLEANUP);
    await dropRetiredColumns(connection);
    await connection.execAsync('COMMIT');
  } catch (error) {
    await connection.execAsync('ROLLBACK').catch(() => undefined);
    await connection.closeAsync().catch(() => undefined);
    throw error;
  }
}

async function sessionColumns(connection: SqlDatabase): Promise<Set<string>> {
  const columns = await connection.getAllAsync<{ name: string }>(
    'PRAGMA table_info(local_sessions)',
  );
  return new Set(columns.map(({ name }) => name));
}

async function addMissingColumns(connection: SqlDatabase): Promise<void> {
  const present = await sessionColumns(connection);
  for (const [name, declaration] of ADDED_SESSION_COLUMNS) {
    if (!present.has(name)) {
      await connection.execAsync(`ALTER TABLE local_sessions ADD COLUMN ${name} ${declaration}`);
    }
  }
}

async function dropRetiredColumns(connection: SqlDatabase): Promise<void> {
  const present = await sessionColumns(connection);
  for (const name of RETIRED_SESSION_COLUMNS) {
    if (present.has(name)) {
      await connection.execAsync(`ALTER TABLE local_sessions DROP COLUMN ${name}`);
    }
  }
}
