import { preparedDatabase } from '@/lib/platform/preparedDatabase';
import type { SqlDatabase } from '@/lib/platform/sqlite';
import { takeTurns } from '@/lib/platform/turns';
import { purgeSupportPhotos } from '@/lib/support/supportPhotos';

/** The batch is the whole schema: on an existing file it changes nothing. */
const SCHEMA = `
PRAGMA journal_mode=WAL;
PRAGMA busy_timeout=5000;
CREATE TABLE IF NOT EXISTS messenger_outbox (
  owner TEXT NOT NULL, id TEXT NOT NULL, payload TEXT NOT NULL,
  PRIMARY KEY (owner, id)
);
CREATE TABLE IF NOT EXISTS messenger_history (
  owner TEXT NOT NULL, context TEXT NOT NULL, id TEXT NOT NULL,
  seq INTEGER NOT NULL, payload TEXT NOT NULL,
  PRIMARY KEY (owner, context, id)
);
CREATE TABLE IF NOT EXISTS dm_queue (
  owner TEXT NOT NULL, id TEXT NOT NULL, payload TEXT NOT NULL,
  PRIMARY KEY (owner, id)
);
CREATE TABLE IF NOT EXISTS dm_drafts (
  owner TEXT NOT NULL, peer TEXT NOT NULL, body TEXT NOT NULL,
  PRIMARY KEY (owner, peer)
);
CREATE TABLE IF NOT EXISTS dm_cache (
  owner TEXT NOT NULL, key TEXT NOT NULL, payload TEXT NOT NULL,
  PRIMARY KEY (owner, key)
);
CREATE TABLE IF NOT EXISTS dm_history (
  owner TEXT NOT NULL, conversation TEXT NOT NULL, id TEXT NOT NULL,
  seq INTEGER NOT NULL, payload TEXT NOT NULL,
  PRIMARY KEY (owner, id)
);
CREATE TABLE IF NOT EXISTS dm_pending_reads (
  owner TEXT NOT NULL, conversation TEXT NOT NULL, seq INTEGER NOT NULL,
  PRIMARY KEY (owner, conversation)
);
CREATE INDEX IF NOT EXISTS messenger_history_page ON messenger_history (owner, context, seq);
CREATE INDEX IF NOT EXISTS dm_history_page ON dm_history (owner, conversation, seq);
`;

const ACCOUNT_TABLES = [
  'dm_queue',
  'dm_drafts',
  'dm_cache',
  'dm_history',
  'dm_pending_reads',
  'messenger_outbox',
  'messenger_history',
] as const;

const inTurn = takeTurns();
const purgeGenerations = new Map<string, number>();

const openMessages = preparedDatabase('velq-messages', (database) => database.execAsync(SCHEMA));

/**
 * Runs the write after all writes asked for before it, also when one of them failed. Only deletions
 * use it directly: whatever adds rows goes through `withMessagingWrite`.
 */
export function queueMessagingWrite<Result>(
  task: (database: SqlDatabase) => Promise<Result>,
): Promise<Result> {
  return inTurn(async () => task(await openMessages()));
}

/** Grows with each purge of the account, so that work begun before it can tell it is stale. */
export function messagingPurgeGeneration(owner: string): number {
  return purgeGenerations.get(owner) ?? 0;
}

/** Drops the write without an error when the account is purged before its turn comes. */
export function withMessagingWrite<Result>(
  owner: string,
  task: (database: SqlDatabase) => Promise<Result>,
): Promise<Result | undefined> {
  const generation = messagingPurgeGeneration(owner);
  return queueMessagingWrite<Result | undefined>(async (database) =>
    messagingPurgeGeneration(owner) === generation ? task(database) : undefined,
  );
}

/** For reads: sees every write asked for before it. */
export function readMessagingDB(): Promise<SqlDatabase> {
  return inTurn(openMessages);
}

export function purgeMessagingAccount(owner: string): Promise<void> {
  purgeGenerations.set(owner, messagingPurgeGeneration(owner) + 1);
  return queueMessagingWrite(async (database) => {
    await purgeSupportPhotos(owner);
    await database.withExclusiveTransactionAsync(async (transaction) => {
      for (const table of ACCOUNT_TABLES) {
        await transaction.runAsync(`DELETE FROM ${table} WHERE owner = ?`, [owner]);
      }
    });
  });
}
