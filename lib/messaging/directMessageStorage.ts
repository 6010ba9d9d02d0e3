/*
 * Reads and writes an account's direct messages, send queue and unsent read marks in a local SQL
 * database, with the owner's id in the condition of each query. Queue, history and cache rows hold
 * the whole object as JSON in `payload`, and their other columns serve lookup and order; read
 * marks are plain columns. Writes go through the two write helpers of the database module, reads
 * use the handle from `readMessagingDB` directly.
 */
import { readCache } from './messagesCache';
import {
  messagingPurgeGeneration,
  queueMessagingWrite,
  readMessagingDB,
  withMessagingWrite,
} from './messagesDatabase';

/*
 * What earlier versions kept of direct messages: their queue, history and read marks. The messenger
 * takes over the queue once for each account.
 */

interface QueuedDirectMessage {
  id: string;
  owner: string;
  peer: string;
  body: string;
  /** Epoch milliseconds. */
  created: number;
  state: string;
  error?: string | null;
  retryAt?: number | null;
}

export interface DirectMessageRow {
  id: string;
  conversation_id: string;
  /**
   * Position within the conversation: pages are cut by it and read marks are compared with it.
   */
  seq: number;
  [field: string]: unknown;
}

export interface DirectConversation {
  id: string;
  /**
   * The ids of the two riders in sorted order, so a given rider may stand in either field.
   */
  user_low?: string;
  user_high?: string;
  [field: string]: unknown;
}

interface ReadMark {
  conversation: string;
  seq: number;
}

const PAGE_SIZE = 40;

/**
 * The type is only asserted, not checked. One payload that doesn't parse makes the whole read
 * fail.
 */
function parsePayloads<Record>(rows: readonly { payload: string }[]): Record[] {
  return rows.map((row) => JSON.parse(row.payload) as Record);
}

export const queueStorage = {
  generation: messagingPurgeGeneration,

  // Sorting by `rowid` gives the order of entry. `put` updates a row in place, so a changed item
  // keeps its turn.
  async list(owner: string): Promise<QueuedDirectMessage[]> {
    const database = await readMessagingDB();
    return parsePayloads(
      await database.getAllAsync<{ payload: string }>(
        'SELECT payload FROM dm_queue WHERE owner = ? ORDER BY rowid',
        [owner],
      ),
    );
  },

  /** The text leaves the draft in the same step as it enters the queue: it is never in neither. */
  async enqueue(item: QueuedDirectMessage): Promise<void> {
    await withMessagingWrite(item.owner, (database) =>
      database.withExclusiveTransactionAsync(async (transaction) => {
        await transaction.runAsync('INSERT INTO dm_queue (owner, id, payload) VALUES (?, ?, ?)', [
          item.owner,
          item.id,
          JSON.stringify(item),
        ]);
        await transaction.runAsync('DELETE FROM dm_drafts WHERE owner = ? AND peer = ?', [
          item.owner,
          item.peer,
        ]);
      }),
    );
  },

  // Changes only a row that is still there: an item removed in the meantime isn't brought back,
  // and no error reports it.
  async put(item: QueuedDirectMessage): Promise<void> {
    await withMessagingWrite(item.owner, (database) =>
      database.runAsync('UPDATE dm_queue SET payload = ? WHERE owner = ? AND id = ?', [
        JSON.stringify(item),
        item.owner,
        item.id,
      ]),
    );
  },

  async remove(owner: string, id: string): Promise<void> {
    await queueMessagingWrite((database) =>
      database.runAsync('DELETE FROM dm_queue WHERE owner = ? AND id = ?', [owner, id]),
    );
  },
};

/**
 * All rows are stored or none. A message that is already known gets the new `seq` and payload,
 * which is how edits replace the older text.
 */
export async function saveMessages(owner: string, rows: readonly DirectMessageRow[]) {
  await withMessagingWrite(owner, (database) =>
    database.withExclusiveTransactionAsync(async (transaction) => {
      for (const row of rows) {
        await transaction.runAsync(
          `INSERT INTO dm_history (owner, conversation, id, seq, payload) VALUES (?, ?, ?, ?, ?)
           ON CONFLICT (owner, id) DO UPDATE SET seq = excluded.seq, payload = excluded.payload`,
          [owner, row.conversation_id, row.id, row.seq, JSON.stringify(row)],
        );
      }
    }),
  );
}

/** The page of messages before the position, oldest first. */
export async function readCachedMessages(
  owner: string,
  conversation: string,
  before = Number.MAX_SAFE_INTEGER,
): Promise<DirectMessageRow[]> {
  const database = await readMessagingDB();
  // Descending order makes the limit take the messages nearest to the position. With numbers 1 to
  // 100 and `before` 61, this finds 60 down to 21, and the reversal below returns 21 to 60.
  const newestFirst = await database.getAllAsync<{ payload: string }>(
    `SELECT payload FROM dm_history WHERE owner = ? AND conversation = ? AND seq < ?
     ORDER BY seq DESC LIMIT ${PAGE_SIZE}`,
    [owner, conversation, before],
  );
  return parsePayloads<DirectMessageRow>(newestFirst).reverse();
}

export async function readCachedConversations(owner: string): Promise<DirectConversation[]> {
  return ((await readCache(owner, 'inbox')) as DirectConversation[] | null) ?? [];
}

export async function readCachedConversation(
  owner: string,
  conversation: string,
): Promise<DirectConversation | null> {
  return (await readCache(owner, `conversation:${conversation}`)) as DirectConversation | null;
}

export async function readCachedPeerConversation(
  owner: string,
  peer: string,
): Promise<DirectConversation | null> {
  const database = await readMessagingDB();
  // A stored payload can be the JSON value null, because `getConversation` also caches the answer
  // that there is no such row. Hence the `row?.` in the search below.
  const conversations = parsePayloads<DirectConversation | null>(
    await database.getAllAsync<{ payload: string }>(
      `SELECT payload FROM dm_cache WHERE owner = ? AND key LIKE 'conversation:%' ORDER BY rowid`,
      [owner],
    ),
  );
  return conversations.find((row) => row?.user_low === peer || row?.user_high === peer) ?? null;
}

export async function queueRead(owner: string, conversation: string, seq: number): Promise<void> {
  // A mark never moves back: if 12 is waiting and 9 comes in, 12 stays.
  await withMessagingWrite(owner, (database) =>
    database.runAsync(
      `INSERT INTO dm_pending_reads (owner, conversation, seq) VALUES (?, ?, ?)
       ON CONFLICT (owner, conversation) DO UPDATE SET seq = max(seq, excluded.seq)`,
      [owner, conversation, seq],
    ),
  );
}

/** Keeps a mark that has moved on while the confirmed one was on its way. */
export async function acknowledgeRead(owner: string, conversation: string, seq: number) {
  // If 7 was sent and 9 has been queued since, the row now holds 9, so `seq <= 7` doesn't match
  // and 9 is still sent later.
  await queueMessagingWrite((database) =>
    database.runAsync(
      'DELETE FROM dm_pending_reads WHERE owner = ? AND conversation = ? AND seq <= ?',
      [owner, conversation, seq],
    ),
  );
}

/**
 * Holds at most one mark for each conversation, since `queueRead` merges them.
 */
export async function pendingReads(owner: string): Promise<ReadMark[]> {
  const database = await readMessagingDB();
  return database.getAllAsync<ReadMark>(
    'SELECT conversation, seq FROM dm_pending_reads WHERE owner = ?',
    [owner],
  );
}
