import { wallTime } from '@/lib/platform/clock';
import { preparedDatabase } from '@/lib/platform/preparedDatabase';
import type { SqlDatabase } from '@/lib/platform/sqlite';
import { takeTurns } from '@/lib/platform/turns';
import { isRecent } from '@/lib/time/isRecent';

import {
  diagnosticId,
  EVENTS,
  sanitizeDiagnosticData,
  type DiagnosticData,
  type DiagnosticEventName,
} from './events';

/*
 * What happened around the recording of rides, for reports to support. Writing never fails its
 * caller: an event that can't be kept is only counted.
 */

export const MAX_EVENTS = 1000;
export const MAX_AGE_MS = 259_200_000;

const SIGN_IN_FIRST = 'Войдите в аккаунт для отправки диагностики.';
/** A later clock than this belongs to a clock that was set back since. */
const MAX_AHEAD_MS = 60_000;
const MAX_QUEUED = 64;
const REPEAT_MS = 5000;
const MAX_REMEMBERED = 128;

export interface DiagnosticEvent {
  ownerId: string;
  sessionId: string | null;
  /** One start of the app. */
  runId: string;
  /** Epoch milliseconds. */
  at: number;
  event: DiagnosticEventName;
  data: DiagnosticData;
}

export const DIAGNOSTIC_SCHEMA = `
CREATE TABLE IF NOT EXISTS diagnostic_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  owner_id TEXT NOT NULL,
  at INTEGER NOT NULL,
  payload TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS diagnostic_owner ON diagnostic_events (owner_id, id);
CREATE TABLE IF NOT EXISTS diagnostic_deleted_owners (owner_id TEXT PRIMARY KEY);
`;

const runId = `${wallTime().toString(36)}-${Math.random().toString(36).slice(2, 10)}`;

const inTurn = takeTurns();
let queued = 0;
let lostEvents = 0;
/** When each event was last taken, so that a failure in a loop fills one row. */
const taken = new Map<string, number>();

export const getDiagnosticDB = preparedDatabase('velq-diagnostics', (database) =>
  database.execAsync(DIAGNOSTIC_SCHEMA),
);

export async function pruneDiagnostics(database: SqlDatabase, now: number): Promise<void> {
  await database.runAsync('DELETE FROM diagnostic_events WHERE at < ? OR at > ?', [
    now - MAX_AGE_MS,
    now + MAX_AHEAD_MS,
  ]);
  await database.runAsync(
    `DELETE FROM diagnostic_events
     WHERE id NOT IN (SELECT id FROM diagnostic_events ORDER BY id DESC LIMIT ?)`,
    [MAX_EVENTS],
  );
}

/** Keeps the event, unless its account was deleted on this device. */
export async function insertDiagnostic(
  database: SqlDatabase,
  event: DiagnosticEvent,
): Promise<void> {
  await database.runAsync(
    `INSERT INTO diagnostic_events (owner_id, at, payload)
     SELECT ?, ?, ?
     WHERE NOT EXISTS (SELECT 1 FROM diagnostic_deleted_owners WHERE owner_id = ?)`,
    [event.ownerId, event.at, JSON.stringify(event), event.ownerId],
  );
  await pruneDiagnostics(database, wallTime());
}

export async function deleteOwnerDiagnostics(
  database: SqlDatabase,
  ownerId: string,
): Promise<void> {
  await database.withExclusiveTransactionAsync(async (transaction) => {
    await transaction.runAsync(
      'INSERT OR IGNORE INTO diagnostic_deleted_owners (owner_id) VALUES (?)',
      [ownerId],
    );
    await transaction.runAsync('DELETE FROM diagnostic_events WHERE owner_id = ?', [ownerId]);
  });
}

function write(task: (database: SqlDatabase) => Promise<void>): Promise<void> {
  return inTurn(async () => task(await getDiagnosticDB()));
}

function isRepeated(key: string): boolean {
  return isRecent(taken.get(key) ?? -Infinity, REPEAT_MS);
}

function remember(key: string, now: number): void {
  taken.set(key, now);
  const [oldest] = taken.keys();
  if (taken.size > MAX_REMEMBERED && oldest !== undefined) taken.delete(oldest);
}

/** Writes one event down. Never fails; nobody needs to wait for it. */
export async function recordDiagnostic(
  ownerId: string,
  sessionId: string | null,
  event: DiagnosticEventName,
  data?: DiagnosticData,
): Promise<void> {
  const owner = diagnosticId(ownerId);
  if (!owner || !EVENTS.includes(event)) return;
  const at = wallTime();
  const entry: DiagnosticEvent = {
    ownerId: owner,
    sessionId: diagnosticId(sessionId),
    runId,
    at,
    event,
    data: sanitizeDiagnosticData(data),
  };
  const key = [owner, entry.sessionId, event, JSON.stringify(entry.data)].join(':');
  if (isRepeated(key)) return;
  if (queued >= MAX_QUEUED) {
    lostEvents += 1;
    return;
  }
  remember(key, at);
  queued += 1;
  try {
    await write((database) => insertDiagnostic(database, entry));
  } catch {
    lostEvents += 1;
  } finally {
    queued -= 1;
  }
}

function parseEvent(payload: string, ownerId: string): DiagnosticEvent[] {
  try {
    const value = JSON.parse(payload) as Partial<DiagnosticEvent> | null;
    const { event, at, runId: run, sessionId, data } = value ?? {};
    if (value?.ownerId !== ownerId || !event || !EVENTS.includes(event) || !Number.isFinite(at)) {
      return [];
    }
    return [
      {
        ownerId,
        sessionId: diagnosticId(sessionId),
        runId: typeof run === 'string' && /^[a-z0-9-]{1,50}$/.test(run) ? run : 'unknown',
        at: Number(at),
        event,
        data: sanitizeDiagnosticData(data),
      },
    ];
  } catch {
    return [];
  }
}

/** The account's events, oldest first, and how many were lost on this device since the start. */
export async function readDiagnostics(
  ownerId: string,
): Promise<{ events: DiagnosticEvent[]; lostEvents: number }> {
  if (!diagnosticId(ownerId)) throw new Error(SIGN_IN_FIRST);
  // What was noted before belongs to the answer.
  await inTurn(() => undefined);
  const database = await getDiagnosticDB();
  await pruneDiagnostics(database, wallTime());
  const rows = await database.getAllAsync<{ payload: string }>(
    'SELECT payload FROM diagnostic_events WHERE owner_id = ? ORDER BY id',
    [ownerId],
  );
  return { events: rows.flatMap(({ payload }) => parseEvent(payload, ownerId)), lostEvents };
}

/** Deletes the account's events and refuses those that are still on their way. */
export function purgeDiagnosticOwner(ownerId: string): Promise<void> {
  return write((database) => deleteOwnerDiagnostics(database, ownerId));
}
