import type { SqlDatabase, SqlHandle } from '@/lib/platform/sqlite';

/** Rows that belong to an account through their ride. */
const RIDE_TABLES = ['local_points', 'local_background_points', 'local_recording_breaks'];

/** Rows that name their account. The garage makes its tables itself, so they can be missing. */
const OWNER_TABLES = [
  'local_sessions',
  'local_session_uploads',
  'local_session_upload_chunks',
  'local_session_sync_queue',
  'local_session_deletions',
  'local_ride_data',
  'local_watch_heart',
  'garage_events',
  'garage_notification_log',
  'garage_notification_schedule',
];

/** Refuses what a background task or an upload under way would still write for the account. */
async function refuseWrites(transaction: SqlHandle, table: string, purged: string): Promise<void> {
  for (const event of ['INSERT', 'UPDATE']) {
    await transaction.execAsync(
      `CREATE TRIGGER IF NOT EXISTS deleted_${table}_${event} BEFORE ${event} ON ${table}
       WHEN ${purged} BEGIN SELECT RAISE(ABORT, 'account_deleted'); END`,
    );
  }
}

/** Deletes everything the ride database holds of an account, and keeps it from coming back. */
export async function purgeAccountRows(db: SqlDatabase, accountId: string): Promise<void> {
  await db.withExclusiveTransactionAsync(async (transaction) => {
    await transaction.execAsync(
      `CREATE TABLE IF NOT EXISTS deleted_local_owners (owner_id TEXT PRIMARY KEY);
       CREATE TABLE IF NOT EXISTS deleted_local_sessions (id TEXT PRIMARY KEY);`,
    );
    await transaction.runAsync('INSERT OR IGNORE INTO deleted_local_owners (owner_id) VALUES (?)', [
      accountId,
    ]);
    await transaction.runAsync(
      `INSERT OR IGNORE INTO deleted_local_sessions (id)
       SELECT id FROM local_sessions WHERE owner_id = ?`,
      [accountId],
    );
    for (const table of RIDE_TABLES) {
      await transaction.execAsync(
        `DELETE FROM ${table} WHERE session_id IN (SELECT id FROM deleted_local_sessions)`,
      );
      await refuseWrites(
        transaction,
        table,
        'NEW.session_id IN (SELECT id FROM deleted_local_sessions)',
      );
    }
    await transaction.execAsync(
      `DELETE FROM local_recording_state
       WHERE key = 'active_session_id' AND value IN (SELECT id FROM deleted_local_sessions)`,
    );
    const existing = await transaction.getAllAsync<{ name: string }>(
      `SELECT name FROM sqlite_master WHERE type = 'table'`,
    );
    for (const { name } of existing) {
      if (!OWNER_TABLES.includes(name)) continue;
      await transaction.runAsync(`DELETE FROM ${name} WHERE owner_id = ?`, [accountId]);
      await refuseWrites(
        transaction,
        name,
        'NEW.owner_id IN (SELECT owner_id FROM deleted_local_owners)',
      );
    }
  });
}
