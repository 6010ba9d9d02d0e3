/*
 * Loads the chat of an event in pages and merges them into one sorted list for each event in the
 * account's cache. Rows have no running number here, so `created_at` together with `id` marks a
 * position. Loads check access both before the fetch and before the result is cached. A separate
 * head entry remembers the newest message loaded, and the next load reads back to it.
 */
import { captureAccount, UNAUTHORIZED } from '@/lib/account/accountGuard';
import { asAccount } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { supabase } from '@/lib/backend/client';
import { listOf } from '@/lib/backend/record';
import { takeTurns } from '@/lib/platform/turns';

import type { EventChatMessage } from './chatOutbox';
import { errorCode } from './messagingErrors';
import { readCache, saveCache } from './messagesCache';

/* The chat of an event as rows of its table, oldest first, kept on this device for the account. */

const PAGE_SIZE = 100;

/**
 * Changes to the cached list read all of it and write all of it back. Two at once would start from
 * the same list, and the later write would lose the messages of the other.
 */
const inTurn = takeTurns();

type Position = Pick<EventChatMessage, 'id' | 'created_at'>;

/**
 * The id decides between messages of the same time, as in the sorting of `eventPage`. The result
 * is 0 only for the same position.
 */
function compare(one: Position, other: Position): number {
  if (one.created_at !== other.created_at) return one.created_at < other.created_at ? -1 : 1;
  return one.id < other.id ? -1 : Number(one.id > other.id);
}

const parseRows = listOf((row) => row as EventChatMessage);

export async function readCachedEventMessages(
  accountId: string,
  eventId: string,
): Promise<EventChatMessage[]> {
  const cached = await readCache(accountId, `event-history:${eventId}`);
  return (cached as EventChatMessage[] | null) ?? [];
}

export function cacheEventMessages(
  accountId: string,
  eventId: string,
  messages: readonly EventChatMessage[],
): Promise<void> {
  return inTurn(async () => {
    const known = await readCachedEventMessages(accountId, eventId);
    // The later entry wins for an id: m1 and m2 known with a changed m2 and m3 given makes m1, the
    // new m2 and m3. Sorting is needed because an older page is appended after what is known.
    const merged = new Map([...known, ...messages].map((message) => [message.id, message]));
    await saveCache(accountId, `event-history:${eventId}`, [...merged.values()].sort(compare));
  });
}

/** Fails once the rider no longer belongs to the event, whose history then leaves this device. */
async function assertEventAccess(accountId: string, eventId: string): Promise<void> {
  try {
    await callBackend('social_event_members', { p_event_id: eventId }, () => undefined, {
      owner: accountId,
      refusal: UNAUTHORIZED,
    });
  } catch (error) {
    // A session that can't be read proves nothing against the rider.
    if (/forbidden|event_not_found/.test(errorCode(error))) {
      // Taking a turn lets a merge that is already running finish first; otherwise it could write
      // the old list back after the clearing.
      await inTurn(async () => {
        await saveCache(accountId, `event-history:${eventId}`, []);
        await saveCache(accountId, `event-head:${eventId}`, null);
      });
    }
    // Every failure reaches the caller, also those that leave the cache alone, so no load goes on
    // without a confirmed membership.
    throw error;
  }
}

/**
 * Both values are pasted into the filter text of `eventPage`, where a comma, quote or bracket
 * would change its meaning. So only the characters of an id and a time are let through.
 */
function assertPosition({ id, created_at: time }: Position): void {
  const isPosition = /^[0-9a-f-]{36}$/i.test(id) && /^\d{4}-\d{2}-\d{2}T[\d:.+-]+Z?$/.test(time);
  if (!isPosition) throw new Error('Некорректная позиция истории.');
}

async function eventPage(
  accountId: string,
  eventId: string,
  before?: Position,
): Promise<EventChatMessage[]> {
  let request = supabase.from('social_messages').select().eq('event_id', eventId);
  if (before) {
    assertPosition(before);
    const { id, created_at: time } = before;
    // Time alone isn't enough: if a and b were sent at the same moment and the position is b, the
    // second part still finds a.
    request = request.or(`created_at.lt."${time}",and(created_at.eq."${time}",id.lt.${id})`);
  }
  const page = request
    .order('created_at', { ascending: false })
    .order('id', { ascending: false })
    .limit(PAGE_SIZE);
  // Newest first, so that the limit keeps the messages nearest to the position; the reversal then
  // gives the order of the cache.
  const newestFirst = await asAccount(page, parseRows, { owner: accountId, refusal: UNAUTHORIZED });
  return newestFirst.reverse();
}

/** A page of the history; the newest one reaches back to what was known before, without a gap. */
export async function getEventMessages(
  eventId: string,
  before?: Position,
): Promise<EventChatMessage[]> {
  const account = captureAccount(undefined, UNAUTHORIZED);
  const { accountId } = account;
  await assertEventAccess(accountId, eventId);
  // Without a stored head the oldest cached message serves, so the whole cached stretch is read
  // again. With neither, only one page is loaded.
  const head = before
    ? null
    : (((await readCache(accountId, `event-head:${eventId}`)) as EventChatMessage | null) ??
      (await readCachedEventMessages(accountId, eventId))[0]);
  account.assertCurrent();
  let messages = await eventPage(accountId, eventId, before);
  // Times don't show whether something is missing in between, so the loop goes on until it reaches
  // the head itself or passes it.
  while (head && messages[0] && compare(messages[0], head) > 0) {
    const older = await eventPage(accountId, eventId, messages[0]);
    // The history ended before the head was met, for example because that message no longer
    // exists. What was loaded is then complete.
    if (!older[0]) break;
    // A page that doesn't lie before the last one would repeat the loop without end.
    if (compare(older[0], messages[0]) >= 0) throw new Error('history_sync_failed');
    messages = [...older, ...messages];
  }
  // The rider may have left the event while the pages were loading. This check fails before they
  // are written to the device.
  await assertEventAccess(accountId, eventId);
  await cacheEventMessages(accountId, eventId, messages);
  // `at(-1)` is the newest message. It is recorded after the list is cached, so a failed write
  // leaves the old head in place.
  if (!before && messages.length > 0) {
    await saveCache(accountId, `event-head:${eventId}`, messages.at(-1));
  }
  account.assertCurrent();
  return messages;
}

/** Reads messages anew that are on the screen. */
export async function refreshVisibleEventMessages(
  eventId: string,
  ids: readonly string[],
): Promise<EventChatMessage[]> {
  const account = captureAccount(undefined, UNAUTHORIZED);
  const { accountId } = account;
  await assertEventAccess(accountId, eventId);
  const messages: EventChatMessage[] = [];
  for (let start = 0; start < ids.length; start += PAGE_SIZE) {
    const request = supabase
      .from('social_messages')
      .select()
      .eq('event_id', eventId)
      .in('id', ids.slice(start, start + PAGE_SIZE));
    messages.push(
      ...(await asAccount(request, parseRows, { owner: accountId, refusal: UNAUTHORIZED })),
    );
  }
  // Checked again for the same reason as in `getEventMessages`: nothing is cached once access has
  // ended.
  await assertEventAccess(accountId, eventId);
  await cacheEventMessages(accountId, eventId, messages);
  account.assertCurrent();
  return messages;
}
