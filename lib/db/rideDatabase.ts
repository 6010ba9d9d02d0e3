import { preparedDatabase } from '@/lib/platform/preparedDatabase';
import type { SqlHandle } from '@/lib/platform/sqlite';

import {
  ADDED_SESSION_COLUMNS,
  RETIRED_RIDES_CLEANUP,
  RETIRED_SESSION_COLUMNS,
  RIDE_SCHEMA,
  UPLOAD_SCHEMA,
} from './schema';

/**
 * The one handle of the ride database. Its statements and transactions run one after another, in the
 * order of the calls. Inside a transaction every statement goes to the transaction's handle; a call
 * on this one would wait for ever.
 */
export const getDB = preparedDatabase('velq', (database) =>
  database.withExclusiveTransactionAsync(upgrade),
);

/** Brings a new file and one of any earlier version to the current tables. */
async function upgrade(transaction: SqlHandle): Promise<void> {
  await transaction.execAsync(RIDE_SCHEMA);
  await transaction.execAsync(UPLOAD_SCHEMA);
  await addMissingColumns(transaction);
  await transaction.execAsync(RETIRED_RIDES_CLEANUP);
  await dropRetiredColumns(transaction);
}

async function sessionColumns(transaction: SqlHandle): Promise<Set<string>> {
  const columns = await transaction.getAllAsync<{ name: string }>(
    'PRAGMA table_info(local_sessions)',
  );
  return new Set(columns.map(({ name }) => name));
}

async function addMissingColumns(transaction: SqlHandle): Promise<void> {
  const present = await sessionColumns(transaction);
  for (const [name, declaration] of ADDED_SESSION_COLUMNS) {
    if (!present.has(name)) {
      await transaction.execAsync(`ALTER TABLE local_sessions ADD COLUMN ${name} ${declaration}`);
    }
  }
}

async function dropRetiredColumns(transaction: SqlHandle): Promise<void> {
  const present = await sessionColumns(transaction);
  for (const name of RETIRED_SESSION_COLUMNS) {
    if (present.has(name)) {
      await transaction.execAsync(`ALTER TABLE local_sessions DROP COLUMN ${name}`);
    }
  }
}
