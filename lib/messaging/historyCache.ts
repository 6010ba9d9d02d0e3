/*
 * Stores each message once in `messenger_history` and, apart from it, page records in `dm_cache`
 * that list the ids the server returned together. A page is read by finding its record first and
 * then its messages, so a message that came alone never passes for unbroken history. Own sent
 * messages are listed under a key of their own until a newest page contains them. Storing a page
 * updates messages, record and that list in one transaction, so readers don't find a record ahead
 * of its messages.
 */
import type { SqlHandle } from '@/lib/platform/sqlite';

import { removeLocalMedia } from './localMedia';
import { contextKey, type MessengerContext } from './messagePayload';
import { readCache, readValue, writeValue } from './messagesCache';
import { readMessagingDB, withMessagingWrite } from './messagesDatabase';
import type { MessengerMessage } from './messengerMessage';
import { composeKey, type MediaFile } from './outbox';

/*
 * Chats as the server last showed them. Each page that was loaded leaves a record of its messages,
 * so that one scrolls back without a network exactly as far as there are no gaps.
 */

interface PageRecord {
  /** Newest first. */
  ids: string[];
  /** The number that the page was asked for with; null for the newest page, the head. */
  before: number | null;
  /**
   * The highest number of the page, as `ids` runs from newest to oldest; `lastSeq` is the lowest.
   * Both are null for an empty page.
   */
  firstSeq: number | null;
  lastSeq: number | null;
}

interface CachedPage {
  messages: MessengerMessage[];
  hasMore: boolean;
}

/**
 * A record with exactly this many ids counts as having older messages behind it. It also limits
 * the lists that are read without a record.
 */
const PAGE_SIZE = 40;
const LOOKUP_SIZE = 250;

/**
 * `keepOldHead` appends the first number to the head's key, so former heads also lie within the
 * range of `pageKeys`.
 */
const pageKey = (key: string, before: number | 'head') => `messenger-page:${key}:${before}`;
const confirmedKey = (key: string) => `messenger-confirmed:${key}`;
/** All keys of the conversation's pages lie between these two. */
const pageKeys = (key: string): [string, string] => [
  `messenger-page:${key}:`,
  `messenger-page:${key};`,
];

/** Writes only what has changed, as `writeValue`. */
async function writeMessages(
  database: SqlHandle,
  owner: string,
  messages: readonly MessengerMessage[],
) {
  if (messages.length === 0) return;
  // The context comes from each message, so one call may cover several conversations.
  const rows = messages.map((message) => ({
    context: contextKey(message.context),
    id: message.id,
    seq: message.seq,
    payload: JSON.stringify(message),
  }));
  // All rows travel as one JSON parameter, so a single statement is enough for any number of them.
  // SQLite needs the `WHERE true`: without it, the `ON` of the conflict clause would be read as a
  // join condition of the SELECT.
  await database.runAsync(
    `INSERT INTO messenger_history (owner, context, id, seq, payload)
     SELECT ?, json_extract(value, '$.context'), json_extract(value, '$.id'),
       json_extract(value, '$.seq'), json_extract(value, '$.payload')
     FROM json_each(?) WHERE true
     ON CONFLICT (owner, context, id) DO UPDATE SET seq = excluded.seq, payload = excluded.payload
     WHERE seq <> excluded.seq OR payload <> excluded.payload`,
    [owner, JSON.stringify(rows)],
  );
}

/**
 * Messages come back in the order of `ids`, since the key of `json_each` is the index in the
 * array. Ids without a stored row are skipped, so callers that need all of them must compare the
 * lengths.
 */
async function readMessages(
  database: SqlHandle,
  owner: string,
  key: string,
  ids: readonly string[],
): Promise<MessengerMessage[]> {
  if (ids.length === 0) return [];
  const rows = await database.getAllAsync<{ payload: string }>(
    // A plain join may look through the whole conversation for each id.
    `SELECT history.payload FROM json_each(?) AS wanted
     CROSS JOIN messenger_history AS history
       ON history.owner = ? AND history.context = ? AND history.id = wanted.value
     ORDER BY wanted.key`,
    [JSON.stringify(ids), owner, key],
  );
  return rows.map(({ payload }) => JSON.parse(payload) as MessengerMessage);
}

function inOneStep(owner: string, work: (transaction: SqlHandle) => Promise<void>): Promise<void> {
  return withMessagingWrite(owner, (database) => database.withExclusiveTransactionAsync(work));
}

/** For messages that came without their neighbours: found, jumped to, edited. */
export async function storeHistory(
  owner: string,
  messages: readonly MessengerMessage[],
): Promise<void> {
  // No page record is written, so `cachedHistorySlice` doesn't show messages that are only stored
  // here.
  await withMessagingWrite(owner, (database) => writeMessages(database, owner, messages));
}

export function storeHistoryPage(
  owner: string,
  context: MessengerContext,
  before: number | undefined,
  messages: readonly MessengerMessage[],
): Promise<void> {
  const key = contextKey(context);
  const record: PageRecord = {
    ids: messages.map(({ id }) => id),
    before: before ?? null,
    firstSeq: messages[0]?.seq ?? null,
    lastSeq: messages.at(-1)?.seq ?? null,
  };
  return inOneStep(owner, async (transaction) => {
    // Must come before the new head is written under the same key, or the old record would be
    // lost. Older pages touch neither the head nor the confirmed list.
    if (before === undefined) await keepOldHead(transaction, owner, key, record);
    await writeMessages(transaction, owner, messages);
    await writeValue(transaction, owner, pageKey(key, before ?? 'head'), record);
    if (before === undefined) await dropConfirmed(transaction, owner, key, record.ids);
  });
}

/** What the head covered until now stays readable as a page of its own. */
async function keepOldHead(database: SqlHandle, owner: string, key: string, next: PageRecord) {
  const old = await readValue<PageRecord>(database, owner, pageKey(key, 'head'));
  // An empty head has nothing to keep. With the same newest message, the new record takes the old
  // one's place. A head of 160 to 121 followed by one of 161 to 122 is kept under a key ending in
  // `head:160`, which is the only record that still leads to 121 from above.
  if (!old || old.firstSeq === null || old.firstSeq === next.firstSeq) return;
  await database.runAsync(
    `INSERT INTO dm_cache (owner, key, payload) VALUES (?, ?, ?) ON CONFLICT (owner, key) DO NOTHING`,
    [owner, `${pageKey(key, 'head')}:${old.firstSeq}`, JSON.stringify(old)],
  );
}

/**
 * With a and b confirmed and b in the page, only a stays. Nothing is written when the page has
 * none of them.
 */
async function dropConfirmed(database: SqlHandle, owner: string, key: string, ids: string[]) {
  const confirmed = await readValue<string[]>(database, owner, confirmedKey(key));
  const left = confirmed?.filter((id) => !ids.includes(id));
  if (confirmed && left && left.length < confirmed.length) {
    await writeValue(database, owner, confirmedKey(key), left);
  }
}

/** For an own message that the newest page doesn't have yet. */
export function storeConfirmedHistory(owner: string, message: MessengerMessage): Promise<void> {
  const key = confirmedKey(contextKey(message.context));
  return inOneStep(owner, async (transaction) => {
    await writeMessages(transaction, owner, [message]);
    const confirmed = (await readValue<string[]>(transaction, owner, key)) ?? [];
    // The message itself has been written above even if its id is already listed, so a second
    // confirmation can still update its content.
    if (confirmed.includes(message.id)) return;
    await writeValue(transaction, owner, key, [...confirmed, message.id]);
  });
}

/** For a conversation that the account has no access to any more. */
export async function clearContext(owner: string, context: MessengerContext): Promise<void> {
  const key = contextKey(context);
  // These four names fill the four placeholders of `key IN` below; the two numbers must change
  // together.
  const single = ['context', 'read', 'compose', 'confirmed'].map(
    (name) => `messenger-${name}:${key}`,
  );
  // Read before the deletion, because the draft is what names the attached files.
  const draft = (await readCache(owner, composeKey(key))) as { files?: MediaFile[] } | null;
  await withMessagingWrite(owner, async (database) => {
    await database.runAsync('DELETE FROM messenger_history WHERE owner = ? AND context = ?', [
      owner,
      key,
    ]);
    await database.runAsync(
      `DELETE FROM dm_cache WHERE owner = ? AND (key IN (?, ?, ?, ?) OR key >= ? AND key < ?)`,
      [owner, ...single, ...pageKeys(key)],
    );
    await database.runAsync('DELETE FROM dm_drafts WHERE owner = ? AND peer = ?', [owner, key]);
  });
  // The files go last: if the deletion fails, the draft still points to files that exist.
  await removeLocalMedia(owner, draft?.files ?? []);
}

/**
 * Looks for the page that was asked for with this very number, then for one that merely covers the
 * position. The second case arises when a new head has shifted the borders of the pages.
 */
async function findPage(
  database: SqlHandle,
  owner: string,
  key: string,
  before?: number,
): Promise<PageRecord | null> {
  const exact = await readValue<PageRecord>(database, owner, pageKey(key, before ?? 'head'));
  if (exact || before === undefined) return exact;
  const rows = await database.getAllAsync<{ payload: string }>(
    'SELECT payload FROM dm_cache WHERE owner = ? AND key >= ? AND key < ?',
    [owner, ...pageKeys(key)],
  );
  // The upper border of a page: the number it was asked for with, or one above its newest message
  // for a head. A head of 160 to 121 ends at 161.
  const end = (page: PageRecord) => page.before ?? (page.firstSeq ?? 0) + 1;
  // For `before` 122, a head of 160 to 121 fits, as 121 < 122 and 122 <= 161. A page of 120 to 81
  // asked for with 121 doesn't: nothing in it tells whether 121 exists.
  const covering = rows
    .map(({ payload }) => JSON.parse(payload) as PageRecord)
    .filter((page) => page.lastSeq !== null && page.lastSeq < before && before <= end(page));
  // Of several, the one whose border is nearest above the position loses the fewest messages to
  // the filter in `cachedHistorySlice`.
  return covering.sort((one, other) => end(one) - end(other))[0] ?? null;
}

/** The page before a message, as far as this device has it without a gap; null when it hasn't. */
export async function cachedHistorySlice(
  owner: string,
  context: MessengerContext,
  before?: number,
): Promise<CachedPage | null> {
  const database = await readMessagingDB();
  const key = contextKey(context);
  const page = await findPage(database, owner, key, before);
  if (!page) return null;
  const messages = await readMessages(database, owner, key, page.ids);
  // One missing message would be a hidden gap, so the whole page counts as not there.
  if (messages.length < page.ids.length) return null;
  // A covering page may also hold messages at or after the position, which are cut off here.
  // `hasMore` goes by the full record: one message left of a page with 40 ids still reports more.
  return {
    messages: messages.filter(({ seq }) => before === undefined || seq < before),
    hasMore: page.ids.length === PAGE_SIZE,
  };
}

export async function cachedHistoryPage(
  owner: string,
  context: MessengerContext,
  before?: number,
): Promise<MessengerMessage[] | null> {
  return (await cachedHistorySlice(owner, context, before))?.messages ?? null;
}

/** As `cachedHistoryPage`, but never null: before the first page it shows whatever is there. */
export async function cachedHistory(
  owner: string,
  context: MessengerContext,
  before?: number,
): Promise<MessengerMessage[]> {
  const page = await cachedHistoryPage(owner, context, before);
  // An earlier position gets no substitute, since loose messages could hide a gap.
  if (page || before !== undefined) return page ?? [];
  const database = await readMessagingDB();
  const key = contextKey(context);
  // A head exists but its messages aren't complete. The result is empty instead of a mix that
  // looks like the newest page.
  if (await readValue(database, owner, pageKey(key, 'head'))) return [];
  const rows = await database.getAllAsync<{ payload: string }>(
    `SELECT payload FROM messenger_history WHERE owner = ? AND context = ?
     ORDER BY seq DESC LIMIT ${PAGE_SIZE}`,
    [owner, key],
  );
  return rows.map(({ payload }) => JSON.parse(payload) as MessengerMessage);
}

/** Own messages that have arrived since the newest page was loaded, newest first. */
export async function cachedConfirmedHistory(
  owner: string,
  context: MessengerContext,
): Promise<MessengerMessage[]> {
  const database = await readMessagingDB();
  const key = contextKey(context);
  const [confirmed, head] = await Promise.all([
    readValue<string[]>(database, owner, confirmedKey(key)),
    readValue<PageRecord>(database, owner, pageKey(key, 'head')),
  ]);
  // A message can be confirmed after a head that already has it was stored. `dropConfirmed` has
  // then run too early for it, so it is filtered out here.
  const missing = (confirmed ?? []).filter((id) => !head?.ids.includes(id));
  const found: MessengerMessage[] = [];
  for (let start = 0; start < missing.length; start += LOOKUP_SIZE) {
    found.push(
      ...(await readMessages(database, owner, key, missing.slice(start, start + LOOKUP_SIZE))),
    );
  }
  // The list is in the order of confirmation, which may differ from that of the numbers. Sorting
  // before the cut makes sure that the newest ones remain.
  return found.sort((one, other) => other.seq - one.seq).slice(0, PAGE_SIZE);
}

/**
 * Finds messages whether or not a page lists them. Unknown ids are left out, so the result may be
 * shorter than `ids` and must be matched by id, not by index.
 */
export async function cachedMessages(
  owner: string,
  context: MessengerContext,
  ids: readonly string[],
): Promise<MessengerMessage[]> {
  return readMessages(await readMessagingDB(), owner, contextKey(context), ids);
}
