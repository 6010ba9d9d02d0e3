import { readMessagingDB, withMessagingWrite } from './messagesDatabase';

/** One JSON value for each account and key. */
export async function saveCache(owner: string, key: string, value: unknown): Promise<void> {
  await withMessagingWrite(owner, (database) =>
    database.runAsync(
      `INSERT INTO dm_cache (owner, key, payload) VALUES (?, ?, ?)
       ON CONFLICT (owner, key) DO UPDATE SET payload = excluded.payload`,
      [owner, key, JSON.stringify(value)],
    ),
  );
}

export async function readCache(owner: string, key: string): Promise<unknown> {
  const database = await readMessagingDB();
  const row = await database.getFirstAsync<{ payload: string }>(
    'SELECT payload FROM dm_cache WHERE owner = ? AND key = ?',
    [owner, key],
  );
  return row ? JSON.parse(row.payload) : null;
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
