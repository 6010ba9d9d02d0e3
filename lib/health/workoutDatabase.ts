/*
 * Keeps imported workouts in an SQLite file, by owner, each as a full snapshot and as a summary
 * without the route. Triggers note a change for each insert, update and delete, so the writing
 * methods needn't do it and exploration can page through the notes. Work on the database takes
 * turns in one queue over one shared connection, opened at first use. `guarded` puts the caller's
 * guard around it, and writes run the guard inside their transaction as well, where a throw rolls
 * them back. A purge leaves the owner's id behind, by which triggers refuse later writes.
 */
import { documentDirectory } from '@/lib/platform/files';
import { openDatabase, type SqlDatabase } from '@/lib/platform/sqlite';
import { takeTurns } from '@/lib/platform/turns';

import { healthImportNative } from './healthStore';
import type { HealthWorkoutSnapshot, HealthWorkoutSummary } from './workouts';

/** Throws once the caller's work isn't wanted any more. */
type Guard = () => void;

/** What happened last to an imported workout. */
export interface WorkoutChange {
  /**
   * The names are those of the columns, because rows are handed on as they come from the query.
   */
  workout_id: string;
  action: 'upsert' | 'delete';
  /** Grows with every change of this workout. */
  revision: number;
  /** ISO-8601. */
  changed_at: string;
}

const CHANGES_IN_PAGE = 25;
const LONGEST_LIST = 1000;

/** One row for each workout that was ever saved; it outlives the workout. */
const noteChange = (row: 'NEW' | 'OLD', action: WorkoutChange['action'], time: string) => `
  INSERT INTO health_exploration_changes (owner_id, workout_id, action, revision, changed_at)
  VALUES (${row}.owner_id, ${row}.workout_id, '${action}', 1, ${time})
  ON CONFLICT (owner_id, workout_id) DO UPDATE SET
    action = excluded.action, revision = revision + 1, changed_at = excluded.changed_at;`;
/**
 * The snapshot is the JSON written by `saveSnapshot`, so a saved workout's change bears its
 * refresh time. A deletion has no NEW row and takes SQLite's clock in the same ISO-8601 form.
 */
const REFRESHED = `json_extract(NEW.snapshot, '$.refreshedAt')`;
/**
 * Completes a BEFORE trigger, so neither the workout nor its change note comes about. The error
 * reaches the caller of `writeSaved` as a rejection.
 */
const REFUSE_DELETED = `
  WHEN EXISTS (SELECT 1 FROM deleted_health_owners WHERE owner_id = NEW.owner_id)
  BEGIN SELECT RAISE(ABORT, 'account_deleted'); END;`;

/** A rollback journal and overwritten pages: what is deleted leaves nothing in the file. */
export const HEALTH_SCHEMA = `
  PRAGMA secure_delete = ON;
  PRAGMA journal_mode = DELETE;
  CREATE TABLE IF NOT EXISTS deleted_health_owners (owner_id TEXT PRIMARY KEY);
  CREATE TABLE IF NOT EXISTS health_workouts (
    owner_id TEXT NOT NULL,
    provider TEXT NOT NULL DEFAULT 'apple_health',
    workout_id TEXT NOT NULL,
    started_at TEXT NOT NULL,
    snapshot TEXT NOT NULL,
    summary TEXT NOT NULL,
    PRIMARY KEY (owner_id, provider, workout_id)
  );
  CREATE INDEX IF NOT EXISTS health_workouts_owner_date
    ON health_workouts (owner_id, started_at DESC);
  CREATE TABLE IF NOT EXISTS health_exploration_changes (
    owner_id TEXT NOT NULL,
    workout_id TEXT NOT NULL,
    action TEXT NOT NULL,
    revision INTEGER NOT NULL,
    changed_at TEXT NOT NULL,
    PRIMARY KEY (owner_id, workout_id)
  );
  INSERT OR IGNORE INTO health_exploration_changes
    SELECT owner_id, workout_id, 'upsert', 1, json_extract(snapshot, '$.refreshedAt')
    FROM health_workouts;
  CREATE TRIGGER IF NOT EXISTS health_exploration_insert AFTER INSERT ON health_workouts
    BEGIN ${noteChange('NEW', 'upsert', REFRESHED)} END;
  CREATE TRIGGER IF NOT EXISTS health_exploration_update AFTER UPDATE ON health_workouts
    BEGIN ${noteChange('NEW', 'upsert', REFRESHED)} END;
  CREATE TRIGGER IF NOT EXISTS health_exploration_delete AFTER DELETE ON health_workouts
    BEGIN ${noteChange('OLD', 'delete', `strftime('%Y-%m-%dT%H:%M:%fZ', 'now')`)} END;
  CREATE TRIGGER IF NOT EXISTS health_owner_insert BEFORE INSERT ON health_workouts
    ${REFUSE_DELETED}
  CREATE TRIGGER IF NOT EXISTS health_owner_update BEFORE UPDATE ON health_workouts
    ${REFUSE_DELETED}
`;

/** All that touches the database, in the order of the calls. */
export const serializeHealth = takeTurns();
/**
 * Holds the promise and not the database, so that callers who come during the opening share it.
 */
let opening: Promise<SqlDatabase> | undefined;

async function connect(): Promise<SqlDatabase> {
  if (!healthImportNative) throw new Error('health_unavailable');
  const folder = `${documentDirectory}health-import`;
  // If this fails, no database is opened in an unprotected folder.
  await healthImportNative.protectDatabaseDirectory(folder);
  const database = await openDatabase('workouts.db', folder);
  try {
    // Runs at each opening, as `secure_delete` holds only for a connection. The rest can be
    // repeated: tables and triggers are created only if absent, and the INSERT OR IGNORE gives a
    // first change to workouts that have none, leaving known revisions alone.
    await database.execAsync(HEALTH_SCHEMA);
    // Now that its files are there.
    await healthImportNative.protectDatabaseDirectory(folder);
    return database;
  } catch (error) {
    // `open` forgets a failed attempt and the next call opens anew, so this connection would
    // otherwise stay open with nobody to close it.
    await database.closeAsync();
    throw error;
  }
}

function open(): Promise<SqlDatabase> {
  opening ??= connect().catch((error: unknown) => {
    // Without this the rejected promise would be kept, and every later call would fail with the
    // same error.
    opening = undefined;
    throw error;
  });
  return opening;
}

/** One after another, with the guard before and after each step. */
function guarded<Result>(
  guard: Guard,
  work: (database: SqlDatabase) => Promise<Result>,
): Promise<Result> {
  return serializeHealth(async () => {
    // The call may have waited long for its turn, and the account may have changed meanwhile.
    guard();
    const database = await open();
    guard();
    const result = await work(database);
    // Holds back a result that came too late. It can't undo a write, which is committed by now;
    // that is why `saveSnapshot` and `removeSaved` also run the guard within their transactions.
    guard();
    return result;
  });
}

async function readSummaryRows(
  database: SqlDatabase,
  owner: string,
  limit: number,
): Promise<HealthWorkoutSummary[]> {
  // Takes whole numbers from 1 to 1000. The lower bound matters because SQLite reads a negative
  // LIMIT as no limit.
  if (!Number.isInteger(limit) || limit < 1 || limit > LONGEST_LIST) {
    throw new Error('health_invalid_limit');
  }
  // Workouts that start at the same time are ordered by id, so the list keeps its order between
  // reads. The summary column spares loading routes, which can be long.
  const rows = await database.getAllAsync<{ summary: string }>(
    `SELECT summary FROM health_workouts WHERE owner_id = ?
     ORDER BY started_at DESC, workout_id LIMIT ?`,
    [owner, limit],
  );
  return rows.map(({ summary }) => JSON.parse(summary) as HealthWorkoutSummary);
}

/** The latest first. */
export function listSaved(
  owner: string,
  guard: Guard,
  limit: number,
): Promise<HealthWorkoutSummary[]> {
  return guarded(guard, (database) => readSummaryRows(database, owner, limit));
}

/** The saved copies of a workout: none or one. */
export function readSaved(
  owner: string,
  guard: Guard,
  workoutId: string,
): Promise<HealthWorkoutSnapshot[]> {
  return guarded(guard, async (database) => {
    // `provider` is part of the primary key but not of this query. No write here sets it, so each
    // row has the default and at most one matches.
    const rows = await database.getAllAsync<{ snapshot: string }>(
      'SELECT snapshot FROM health_workouts WHERE owner_id = ? AND workout_id = ?',
      [owner, workoutId],
    );
    return rows.map(({ snapshot }) => JSON.parse(snapshot) as HealthWorkoutSnapshot);
  });
}

function saveSnapshot(
  database: SqlDatabase,
  snapshot: HealthWorkoutSnapshot,
  guard: Guard,
): Promise<void> {
  const { ownerId, workout } = snapshot;
  // Looking up the old copy and writing the new one share a transaction, so nothing can change the
  // row in between.
  return database.withExclusiveTransactionAsync(async (transaction) => {
    const known = await transaction.getFirstAsync<{ summary: string }>(
      'SELECT summary FROM health_workouts WHERE owner_id = ? AND workout_id = ?',
      [ownerId, workout.id],
    );
    guard();
    // Imported at 10:00 and again at 12:00, a workout keeps 10:00 as `importedAt` and gets 12:00
    // as `refreshedAt`. The summary is enough to learn this.
    const { importedAt } = known ? (JSON.parse(known.summary) as HealthWorkoutSummary) : snapshot;
    const saved = { ...snapshot, importedAt };
    // A known workout is updated in place, which fires the update trigger and raises its revision
    // by one. `route: undefined` makes `JSON.stringify` leave the route out of the summary.
    await transaction.runAsync(
      `INSERT INTO health_workouts (owner_id, workout_id, started_at, snapshot, summary)
       VALUES (?, ?, ?, ?, ?)
       ON CONFLICT (owner_id, provider, workout_id) DO UPDATE SET
         started_at = excluded.started_at,
         snapshot = excluded.snapshot,
         summary = excluded.summary`,
      [
        ownerId,
        workout.id,
        workout.startedAt,
        JSON.stringify(saved),
        JSON.stringify({ ...saved, route: undefined }),
      ],
    );
    // The last chance to take the write back: a throw here rolls it back, change note included.
    guard();
  });
}

/** A copy that is there already keeps the time of its first import. */
export function writeSaved(snapshot: HealthWorkoutSnapshot, guard: Guard): Promise<void> {
  return guarded(guard, (database) => saveSnapshot(database, snapshot, guard));
}

/** Deletes one workout of the account, or all of them. */
export function removeSaved(owner: string, guard: Guard, workoutId?: string): Promise<void> {
  return guarded(guard, (database) =>
    database.withExclusiveTransactionAsync(async (transaction) => {
      // Without an id, ?2 is null and `ifnull` compares `workout_id` with itself, which holds for
      // each workout of the owner. The delete trigger notes a change for each row that goes.
      await transaction.runAsync(
        'DELETE FROM health_workouts WHERE owner_id = ?1 AND workout_id = ifnull(?2, workout_id)',
        [owner, workoutId ?? null],
      );
      guard();
    }),
  );
}

/** At most 25, from the first workout id after `after` on. */
export async function readExplorationChanges(
  owner: string,
  guard: Guard,
  after = '',
): Promise<WorkoutChange[]> {
  if (!healthImportNative) return [];
  // The empty default sorts before any other id, so reading starts at the first. With 60 changes,
  // calls that pass on the last id received get 25, 25 and 10.
  return guarded(guard, (database) =>
    database.getAllAsync<WorkoutChange>(
      `SELECT workout_id, action, revision, changed_at FROM health_exploration_changes
       WHERE owner_id = ? AND workout_id > ? ORDER BY workout_id LIMIT ${CHANGES_IN_PAGE}`,
      [owner, after],
    ),
  );
}

function purgeHealthRows(database: SqlDatabase, owner: string): Promise<void> {
  // The mark and both deletions succeed or fail together, so no owner is refused while rows
  // remain, or cleared but still able to save.
  return database.withExclusiveTransactionAsync(async (transaction) => {
    await transaction.runAsync(
      'INSERT OR IGNORE INTO deleted_health_owners (owner_id) VALUES (?)',
      [owner],
    );
    // The first deletion notes changes, which go with the second.
    for (const table of ['health_workouts', 'health_exploration_changes']) {
      // A table name can't be bound as a parameter; it comes from the fixed list above.
      await transaction.runAsync(`DELETE FROM ${table} WHERE owner_id = ?`, [owner]);
    }
  });
}

/** Deletes every trace of the account's workouts for good: later ones are refused. */
export async function purgeHealthImportOwner(owner: string): Promise<void> {
  if (!healthImportNative) return;
  // Runs without a guard, so a sign-out doesn't stop it, but still in its turn: a write queued
  // earlier is deleted with the rest, and one queued later meets the trigger.
  await serializeHealth(async () => purgeHealthRows(await open(), owner));
}
