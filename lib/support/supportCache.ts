import { readCache } from '@/lib/messaging/messagesCache';
import { messagingPurgeGeneration, withMessagingWrite } from '@/lib/messaging/messagesDatabase';
import type { SqlHandle } from '@/lib/platform/sqlite';

import { bridgeFromOverlap, mergeSupportMessages, missingIn } from './supportMessages';
import type { SupportMessage, SupportPage } from './supportRecords';

/* The chat with support as this device knows it. */

const HEAD = 'support:page:head';
const CONFIRMED = 'support:confirmed';
const HISTORY = 'support:history';
const HISTORY_LIMIT = 500;

const pageKey = (cursor?: string) =>
  cursor ? `support:page:cursor:${encodeURIComponent(cursor)}` : HEAD;

async function textOf(database: SqlHandle, owner: string, key: string): Promise<string | null> {
  const row = await database.getFirstAsync<{ payload: string }>(
    'SELECT payload FROM dm_cache WHERE owner = ? AND key = ?',
    [owner, key],
  );
  return row?.payload ?? null;
}

async function writeText(database: SqlHandle, owner: string, key: string, payload: string) {
  await database.runAsync(
    `INSERT INTO dm_cache (owner, key, payload) VALUES (?, ?, ?)
     ON CONFLICT (owner, key) DO UPDATE SET payload = excluded.payload`,
    [owner, key, payload],
  );
}

/** What was there before a purge of the account is never answered after it. */
async function read<Value>(owner: string, key: string): Promise<Value | null> {
  const generation = messagingPurgeGeneration(owner);
  const value = await readCache(owner, key);
  return messagingPurgeGeneration(owner) === generation ? (value as Value | null) : null;
}

/** The newest page as it came last, or the one that a cursor leads to. */
export function cachedSupportPage(owner: string, cursor?: string): Promise<SupportPage | null> {
  return read<SupportPage>(owner, pageKey(cursor));
}

/** Sent from this device and confirmed, but on no page yet. */
export async function cachedSupportConfirmations(owner: string): Promise<SupportMessage[]> {
  return (await read<SupportMessage[]>(owner, CONFIRMED)) ?? [];
}

/** All that is known, newest first; null when nothing is. */
export async function cachedSupport(owner: string): Promise<SupportMessage[] | null> {
  const generation = messagingPurgeGeneration(owner);
  const [history, head, confirmed] = await Promise.all([
    read<SupportMessage[]>(owner, HISTORY),
    cachedSupportPage(owner),
    read<SupportMessage[]>(owner, CONFIRMED),
  ]);
  if (messagingPurgeGeneration(owner) !== generation || !(history || head || confirmed))
    return null;
  const known = mergeSupportMessages(history ?? [], head?.messages ?? []);
  return mergeSupportMessages(known, missingIn(known, confirmed ?? []));
}

/** A page that is there already costs no write. */
export async function cacheSupportPage(
  owner: string,
  page: SupportPage,
  cursor?: string,
): Promise<void> {
  const key = pageKey(cursor);
  const text = JSON.stringify(page);
  await withMessagingWrite(owner, async (database) => {
    const stored = await textOf(database, owner, key);
    const confirmed = await textOf(database, owner, CONFIRMED);
    const waiting = confirmed && (JSON.parse(confirmed) as SupportMessage[]);
    const missing = waiting && missingIn(page.messages, waiting);
    const isPruned = waiting && missing && missing.length < waiting.length;
    if (stored === text && !isPruned) return;

    const bridge =
      !cursor && stored && stored !== text
        ? bridgeFromOverlap(page, JSON.parse(stored) as SupportPage)
        : null;
    await database.withExclusiveTransactionAsync(async (transaction) => {
      if (bridge && page.nextCursor) {
        await transaction.runAsync(
          'INSERT OR IGNORE INTO dm_cache (owner, key, payload) VALUES (?, ?, ?)',
          [owner, pageKey(page.nextCursor), JSON.stringify(bridge)],
        );
      }
      if (stored !== text) await writeText(transaction, owner, key, text);
      if (isPruned) await writeText(transaction, owner, CONFIRMED, JSON.stringify(missing));
    });
  });
}

async function mergeInto(
  owner: string,
  key: string,
  messages: readonly SupportMessage[],
  limit?: number,
): Promise<void> {
  await withMessagingWrite(owner, async (database) => {
    const stored = await textOf(database, owner, key);
    const known = stored ? (JSON.parse(stored) as SupportMessage[]) : [];
    const text = JSON.stringify(mergeSupportMessages(known, messages).slice(0, limit));
    if (text !== stored) await writeText(database, owner, key, text);
  });
}

export function cacheSupportConfirmation(owner: string, message: SupportMessage): Promise<void> {
  return mergeInto(owner, CONFIRMED, [message]);
}

/** Keeps messages that belong to no page; the 500 newest of them. */
export function cacheSupport(owner: string, messages: readonly SupportMessage[]): Promise<void> {
  return mergeInto(owner, HISTORY, messages, HISTORY_LIMIT);
}
