import type { SqlHandle } from '@/lib/platform/sqlite';

import { readMessagingDB, withMessagingWrite } from './messagesDatabase';

/* One JSON value for each account and key, and the texts that riders have begun. */

/** For work in one step with other statements; otherwise `readCache`. */
export async function readValue<Value>(
  database: SqlHandle,
  owner: string,
  key: string,
): Promise<Value | null> {
  const row = await database.getFirstAsync<{ payload: string }>(
    'SELECT payload FROM dm_cache WHERE owner = ? AND key = ?',
    [owner, key],
  );
  return row ? (JSON.parse(row.payload) as Value) : null;
}

/** Writes nothing when nothing has changed: chats are loaded again and again. */
export async function writeValue(database: SqlHandle, owner: string, key: string, value: unknown) {
  await database.runAsync(
    `INSERT INTO dm_cache (owner, key, payload) VALUES (?, ?, ?)
     ON CONFLICT (owner, key) DO UPDATE SET payload = excluded.payload
     WHERE payload <> excluded.payload`,
    [owner, key, JSON.stringify(value)],
  );
}

export async function saveCache(owner: string, key: string, value: unknown): Promise<void> {
  await withMessagingWrite(owner, (database) => writeValue(database, owner, key, value));
}

export async function readCache(owner: string, key: string): Promise<unknown> {
  return readValue(await readMessagingDB(), owner, key);
}

export async function getDraft(owner: string, key: string): Promise<string> {
  const database = await readMessagingDB();
  const row = await database.getFirstAsync<{ body: string }>(
    'SELECT body FROM dm_drafts WHERE owner = ? AND peer = ?',
    [owner, key],
  );
  return row?.body ?? '';
}

export async function saveDraft(owner: string, key: string, body: string): Promise<void> {
  await withMessagingWrite(owner, (database) =>
    database.runAsync(
      `INSERT INTO dm_drafts (owner, peer, body) VALUES (?, ?, ?)
       ON CONFLICT (owner, peer) DO UPDATE SET body = excluded.body`,
      [owner, key, body],
    ),
  );
}
