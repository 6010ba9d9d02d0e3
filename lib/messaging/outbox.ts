import { contextKey, type MessagePayload, type MessengerContext } from './messagePayload';
import { messagingPurgeGeneration, readMessagingDB, withMessagingWrite } from './messagesDatabase';

/* Messages that the server hasn't confirmed. They wait here through restarts. */

export interface MediaFile {
  /** Also the id of the attachment on the server. */
  id: string;
  /** A copy of the app's own, so that the original may go. */
  uri: string;
  kind: 'image' | 'video' | 'audio';
  mime: string;
  bytes: number;
  /** "validating": all bytes have arrived, and the server looks at them. */
  state: 'local' | 'uploading' | 'validating' | 'ready';
  uploadUrl?: string;
  /** Bytes that the server has confirmed. */
  uploaded?: number;
}

export interface MessengerOutboxItem {
  /** Also the id of the message on the server, so that it arrives once however often it is sent. */
  id: string;
  owner: string;
  context: MessengerContext;
  /** Set for the first message to a rider: there is no conversation yet. */
  peer?: string;
  /** Taken over from a queue of earlier versions. */
  legacy?: boolean;
  payload: MessagePayload;
  files: MediaFile[];
  /** Epoch milliseconds, as `retryAt`. */
  created: number;
  /** "failed" waits for the rider. */
  state: 'pending' | 'failed';
  /** What the rider reads; empty when there is nothing to say. */
  error: string;
  /** The last attempt failed for want of a network. */
  isOffline?: boolean;
  retryAt: number;
}

/** Names what a rider has begun to write, also to someone without a conversation. */
export function draftKey(context: MessengerContext, peer?: string): string {
  return peer ? `new:${peer}` : contextKey(context);
}

/** Where the attachments of a draft are kept among the cached values. */
export function composeKey(draft: string): string {
  return `messenger-compose:${draft}`;
}

export const messengerStorage = {
  generation: messagingPurgeGeneration,

  /** In the order of writing. */
  async list(owner: string): Promise<MessengerOutboxItem[]> {
    const database = await readMessagingDB();
    const rows = await database.getAllAsync<{ payload: string }>(
      'SELECT payload FROM messenger_outbox WHERE owner = ? ORDER BY rowid',
      [owner],
    );
    return rows.map(({ payload }) => JSON.parse(payload) as MessengerOutboxItem);
  },

  async put(item: MessengerOutboxItem): Promise<void> {
    await withMessagingWrite(item.owner, (database) =>
      database.runAsync(
        `INSERT INTO messenger_outbox (owner, id, payload) VALUES (?, ?, ?)
         ON CONFLICT (owner, id) DO UPDATE SET payload = excluded.payload`,
        [item.owner, item.id, JSON.stringify(item)],
      ),
    );
  },

  async remove(owner: string, id: string): Promise<void> {
    await withMessagingWrite(owner, (database) =>
      database.runAsync('DELETE FROM messenger_outbox WHERE owner = ? AND id = ?', [owner, id]),
    );
  },
};

/** The message leaves the composer in the same step as it enters the queue: it is never in neither. */
export async function enqueueMessenger(item: MessengerOutboxItem): Promise<void> {
  const key = draftKey(item.context, item.peer);
  await withMessagingWrite(item.owner, (database) =>
    database.withExclusiveTransactionAsync(async (transaction) => {
      await transaction.runAsync(
        'INSERT INTO messenger_outbox (owner, id, payload) VALUES (?, ?, ?)',
        [item.owner, item.id, JSON.stringify(item)],
      );
      await transaction.runAsync('DELETE FROM dm_cache WHERE owner = ? AND key = ?', [
        item.owner,
        composeKey(key),
      ]);
      await transaction.runAsync('DELETE FROM dm_drafts WHERE owner = ? AND peer = ?', [
        item.owner,
        key,
      ]);
    }),
  );
}
