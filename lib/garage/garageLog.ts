import { storableJson } from '@/lib/backend/storableJson';
import { getDB } from '@/lib/db/rideDatabase';
import type { SqlDatabase, SqlHandle } from '@/lib/platform/sqlite';
import { takeTurns } from '@/lib/platform/turns';
import { instantOf } from '@/lib/time/calendar';

import type { GarageEvent } from './garageEvents';
import { canonical, isGarageEvent, isStoredGarageEvent } from './validateGarageEvent';

/*
 * The one place on this device where garage events live, of every account. Events are added and
 * never changed; only `synced` turns to 1 once the backend has confirmed them.
 */

const TABLE = `
CREATE TABLE IF NOT EXISTS garage_events (
  id TEXT PRIMARY KEY NOT NULL,
  owner_id TEXT NOT NULL,
  motorcycle_id TEXT NOT NULL,
  kind TEXT NOT NULL,
  payload TEXT NOT NULL,
  created_at TEXT NOT NULL,
  synced INTEGER NOT NULL DEFAULT 0 CHECK (synced IN (0, 1))
);
CREATE INDEX IF NOT EXISTS garage_events_owner_moto
  ON garage_events (owner_id, motorcycle_id, created_at, id);
CREATE INDEX IF NOT EXISTS garage_events_pending
  ON garage_events (owner_id, synced, created_at, id);
`;

interface EventRow {
  id: string;
  owner_id: string;
  motorcycle_id: string;
  kind: string;
  payload: string;
  created_at: string;
}

let preparing: Promise<SqlDatabase> | null = null;

async function prepare(): Promise<SqlDatabase> {
  const db = await getDB();
  await db.execAsync(TABLE);
  return db;
}

const inTurn = takeTurns();

/** Reads take their turn as well, and so see every write that was asked for before them. */
function withLog<Result>(work: (db: SqlDatabase) => Promise<Result>): Promise<Result> {
  return inTurn(async () => {
    preparing ??= prepare().catch((error: unknown) => {
      preparing = null;
      throw error;
    });
    return work(await preparing);
  });
}

function invalid(): never {
  throw new Error('invalid_garage_event');
}

function eventOf(row: EventRow): GarageEvent {
  const event = {
    id: row.id,
    ownerId: row.owner_id,
    motorcycleId: row.motorcycle_id,
    kind: row.kind,
    payload: parsed(row.payload),
    createdAt: row.created_at,
  };
  return isStoredGarageEvent(event) ? event : invalid();
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return invalid();
  }
}

/** A copy whose time is written in the one form in which text order is time order. */
function copyOf(event: GarageEvent): GarageEvent {
  const copy = JSON.parse(JSON.stringify(event)) as GarageEvent;
  return { ...copy, createdAt: new Date(instantOf(event.createdAt)!).toISOString() };
}

/** What the backend makes of an event: older ones may hold characters that it can't store. */
const contentOf = (event: GarageEvent) => storableJson(canonical(event));

async function knownEvents(
  transaction: SqlHandle,
  events: readonly GarageEvent[],
): Promise<Map<string, string>> {
  const rows = await transaction.getAllAsync<EventRow>(
    'SELECT * FROM garage_events WHERE id IN (SELECT value FROM json_each(?))',
    [JSON.stringify(events.map(({ id }) => id))],
  );
  return new Map(rows.map((row) => [row.id, contentOf(eventOf(row))]));
}

async function markSynced(
  handle: SqlHandle,
  accountId: string,
  eventIds: readonly string[],
): Promise<void> {
  await handle.runAsync(
    `UPDATE garage_events SET synced = 1
     WHERE owner_id = ? AND synced = 0 AND id IN (SELECT value FROM json_each(?))`,
    [accountId, JSON.stringify(eventIds)],
  );
}

/** Stores all events or none. One that is there already must be the same. */
function write(events: readonly GarageEvent[], confirmedFor: string | null): Promise<void> {
  return withLog((db) =>
    db.withExclusiveTransactionAsync(async (transaction) => {
      const known = await knownEvents(transaction, events);
      const added: (GarageEvent & { text: string })[] = [];
      for (const event of events) {
        const content = contentOf(event);
        const stored = known.get(event.id);
        if (stored === undefined) added.push({ ...event, text: canonical(event.payload) });
        else if (stored !== content) throw new Error('garage_event_id_conflict');
        known.set(event.id, content);
      }
      await transaction.runAsync(
        `INSERT INTO garage_events
           (id, owner_id, motorcycle_id, kind, payload, created_at, synced)
         SELECT value ->> 'id', value ->> 'ownerId', value ->> 'motorcycleId', value ->> 'kind',
           value ->> 'text', value ->> 'createdAt', ?
         FROM json_each(?)`,
        [confirmedFor ? 1 : 0, JSON.stringify(added)],
      );
      if (!confirmedFor) return;
      const ids = events.map(({ id }) => id);
      await markSynced(transaction, confirmedFor, ids);
    }),
  );
}

/** New events of this device, which the backend doesn't know yet. */
export async function appendGarageEvents(events: readonly GarageEvent[]): Promise<void> {
  if (!events.every(isGarageEvent)) invalid();
  await write(events.map(copyOf), null);
}

/** Events as the backend holds them; this device's own among them are thereby confirmed. */
export async function mergeRemoteGarageEvents(
  accountId: string,
  events: readonly GarageEvent[],
): Promise<void> {
  if (!events.every((event) => isStoredGarageEvent(event) && event.ownerId === accountId)) {
    invalid();
  }
  await write(events.map(copyOf), accountId);
}

/** For a confirmation that doesn't bring the event along. */
export function markGarageEventSynced(accountId: string, eventId: string): Promise<void> {
  return withLog((db) => markSynced(db, accountId, [eventId]));
}

async function read(condition: string, params: readonly string[]): Promise<GarageEvent[]> {
  const rows = await withLog((db) =>
    db.getAllAsync<EventRow>(
      `SELECT * FROM garage_events WHERE ${condition} ORDER BY created_at, id`,
      params,
    ),
  );
  return rows.map(eventOf);
}

export function loadGarageEvents(accountId: string, motorcycleId?: string): Promise<GarageEvent[]> {
  if (motorcycleId === undefined) return read('owner_id = ?', [accountId]);
  return read('owner_id = ? AND motorcycle_id = ?', [accountId, motorcycleId]);
}

/** What the backend hasn't confirmed yet, in the order in which it is sent. */
export function loadPendingGarageEvents(accountId: string): Promise<GarageEvent[]> {
  return read('owner_id = ? AND synced = 0', [accountId]);
}

export async function countPendingGarageEvents(accountId: string): Promise<number> {
  const row = await withLog((db) =>
    db.getFirstAsync<{ count: number }>(
      'SELECT count(*) AS count FROM garage_events WHERE owner_id = ? AND synced = 0',
      [accountId],
    ),
  );
  return row?.count ?? 0;
}
