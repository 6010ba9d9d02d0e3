import type { SqlHandle } from '@/lib/platform/sqlite';
import { takeTurnsByKey } from '@/lib/platform/turns';

import { getDB } from './rideDatabase';

/*
 * Small JSON documents of a ride, one for each account, ride and kind. The area that owns a kind
 * knows what its documents hold; a missing document reads as null.
 */

type Statements = Pick<SqlHandle, 'runAsync' | 'getFirstAsync'>;
type Key = readonly [ownerId: string, sessionId: string, kind: string];

async function read<Value>(handle: Statements, key: Key): Promise<Value | null> {
  const row = await handle.getFirstAsync<{ data: string }>(
    'SELECT data FROM local_ride_data WHERE owner_id = ? AND session_id = ? AND kind = ?',
    key,
  );
  return row && (JSON.parse(row.data) as Value);
}

async function write(handle: Statements, key: Key, value: unknown): Promise<void> {
  if (value === null) {
    await handle.runAsync(
      'DELETE FROM local_ride_data WHERE owner_id = ? AND session_id = ? AND kind = ?',
      key,
    );
    return;
  }
  await handle.runAsync(
    'INSERT OR REPLACE INTO local_ride_data (owner_id, session_id, kind, data) VALUES (?, ?, ?, ?)',
    [...key, JSON.stringify(value)],
  );
}

export async function readRideData<Value>(
  ownerId: string,
  sessionId: string,
  kind: string,
): Promise<Value | null> {
  return read<Value>(await getDB(), [ownerId, sessionId, kind]);
}

interface RideData<Value> {
  sessionId: string;
  value: Value;
}

export async function listRideData<Value>(
  ownerId: string,
  kind: string,
): Promise<RideData<Value>[]> {
  const db = await getDB();
  const rows = await db.getAllAsync<{ session_id: string; data: string }>(
    'SELECT session_id, data FROM local_ride_data WHERE owner_id = ? AND kind = ?',
    [ownerId, kind],
  );
  return rows.map((row) => ({ sessionId: row.session_id, value: JSON.parse(row.data) as Value }));
}

/** Changes of one document follow each other. */
const inTurn = takeTurnsByKey();

/**
 * Replaces a document by what `update` makes of it; null deletes it. With a `guard`, which throws
 * once the caller's account is no longer current, all of it is one transaction that leaves nothing
 * behind when the guard throws, and that writes nothing when `update` returns the value it got.
 */
export function mutateRideData<Value>(
  ownerId: string,
  sessionId: string,
  kind: string,
  update: (value: Value | null) => Value | null,
  guard?: () => void,
): Promise<Value | null> {
  const key: Key = [ownerId, sessionId, kind];
  return inTurn(key.join(':'), () =>
    guard ? changeGuarded(key, update, guard) : changePlain(key, update),
  );
}

async function changePlain<Value>(
  key: Key,
  update: (value: Value | null) => Value | null,
): Promise<Value | null> {
  const db = await getDB();
  const value = await read<Value>(db, key);
  const next = update(value);
  // `update` may have changed the value in place.
  await write(db, key, next);
  return next;
}

async function changeGuarded<Value>(
  key: Key,
  update: (value: Value | null) => Value | null,
  guard: () => void,
): Promise<Value | null> {
  guard();
  const db = await getDB();
  guard();
  return db.withExclusiveTransactionAsync(async (transaction) => {
    guard();
    const value = await read<Value>(transaction, key);
    guard();
    const next = update(value);
    if (next !== value) await write(transaction, key, next);
    guard();
    return next;
  });
}
