import { readCache, readValue, writeValue } from '@/lib/messaging/messagesCache';
import { messagingPurgeGeneration, withMessagingWrite } from '@/lib/messaging/messagesDatabase';

import { bridgeFromOverlap, mergeSupportMessages, missingIn } from './supportMessages';
import type { SupportMessage, SupportPage } from './supportRecords';

/* The chat with support as this device knows it. */

const HEAD = 'support:page:head';
const CONFIRMED = 'support:confirmed';
const HISTORY = 'support:history';
const HISTORY_LIMIT = 500;

const pageKey = (cursor?: string) =>
  cursor ? `support:page:cursor:${encodeURIComponent(cursor)}` : HEAD;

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

/** Keeps the page, and drops the confirmations that it makes needless. */
export async function cacheSupportPage(
  owner: string,
  page: SupportPage,
  cursor?: string,
): Promise<void> {
  await withMessagingWrite(owner, (database) =>
    database.withExclusiveTransactionAsync(async (transaction) => {
      const old = cursor ? null : await readValue<SupportPage>(transaction, owner, HEAD);
      const bridge = old && bridgeFromOverlap(page, old);
      if (bridge && page.nextCursor) {
        await transaction.runAsync(
          'INSERT OR IGNORE INTO dm_cache (owner, key, payload) VALUES (?, ?, ?)',
          [owner, pageKey(page.nextCursor), JSON.stringify(bridge)],
        );
      }
      await writeValue(transaction, owner, pageKey(cursor), page);
      const confirmed = await readValue<SupportMessage[]>(transaction, owner, CONFIRMED);
      if (confirmed) {
        await writeValue(transaction, owner, CONFIRMED, missingIn(page.messages, confirmed));
      }
    }),
  );
}

async function mergeInto(
  owner: string,
  key: string,
  messages: readonly SupportMessage[],
  limit?: number,
): Promise<void> {
  await withMessagingWrite(owner, async (database) => {
    const known = (await readValue<SupportMessage[]>(database, owner, key)) ?? [];
    await writeValue(database, owner, key, mergeSupportMessages(known, messages).slice(0, limit));
  });
}

export function cacheSupportConfirmation(owner: string, message: SupportMessage): Promise<void> {
  return mergeInto(owner, CONFIRMED, [message]);
}

/** Keeps messages that belong to no page; the 500 newest of them. */
export function cacheSupport(owner: string, messages: readonly SupportMessage[]): Promise<void> {
  return mergeInto(owner, HISTORY, messages, HISTORY_LIMIT);
}
