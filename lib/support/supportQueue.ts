import { saveCache } from '@/lib/messaging/messagesCache';
import { readMessagingDB, withMessagingWrite } from '@/lib/messaging/messagesDatabase';

import type { SupportPhoto } from './supportPhotos';

/** A message to support that the service hasn't confirmed. */
export interface SupportPendingItem {
  /** Sent along as the message's `clientMessageId`, so that it arrives once. */
  id: string;
  owner: string;
  /** Empty for a photo alone. */
  text: string;
  /** ISO 8601, by the clock of this device. */
  createdAt: string;
  file?: SupportPhoto;
  /** Why the last attempt failed, in the rider's words; empty when it didn't. */
  error: string;
  /** The service refuses it: only the rider can send it again. */
  failed: boolean;
}

const PREFIX = 'support:pending:';

/** In the order of writing. */
export async function supportQueue(owner: string): Promise<SupportPendingItem[]> {
  const database = await readMessagingDB();
  const rows = await database.getAllAsync<{ payload: string }>(
    'SELECT payload FROM dm_cache WHERE owner = ? AND substr(key, 1, ?) = ? ORDER BY rowid',
    [owner, PREFIX.length, PREFIX],
  );
  return rows.map(({ payload }) => JSON.parse(payload) as SupportPendingItem);
}

/** The message leaves the composer in the same step as it enters the queue. */
export async function enqueueSupport(item: SupportPendingItem): Promise<void> {
  await withMessagingWrite(item.owner, (database) =>
    database.withExclusiveTransactionAsync(async (transaction) => {
      await transaction.runAsync('INSERT INTO dm_cache (owner, key, payload) VALUES (?, ?, ?)', [
        item.owner,
        PREFIX + item.id,
        JSON.stringify(item),
      ]);
      await transaction.runAsync(`DELETE FROM dm_drafts WHERE owner = ? AND peer = 'support'`, [
        item.owner,
      ]);
    }),
  );
}

export function saveSupportPending(item: SupportPendingItem): Promise<void> {
  return saveCache(item.owner, PREFIX + item.id, item);
}

export async function removeSupportPending(owner: string, id: string): Promise<void> {
  await withMessagingWrite(owner, (database) =>
    database.runAsync('DELETE FROM dm_cache WHERE owner = ? AND key = ?', [owner, PREFIX + id]),
  );
}
