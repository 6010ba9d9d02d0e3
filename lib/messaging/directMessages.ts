/*
 * Fetches direct conversations, messages and read states from the backend and copies the answers
 * into local storage. Functions that store an answer capture the account before the request and
 * call `assertCurrent` between the answer and the write, so a switch of accounts in between stops
 * them. The newest page of messages is extended backwards until it meets the recorded head. Read
 * marks go the other way: they are queued locally first, then sent and acknowledged one by one.
 */
import { UNAUTHORIZED, type AccountGuard } from '@/lib/account/accountGuard';
import { asAccount, type BackendRequest } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { supabase } from '@/lib/backend/client';
import { isRecord, listOf } from '@/lib/backend/record';

import {
  acknowledgeRead,
  pendingReads,
  queueRead,
  readCachedConversations,
  readCachedMessages,
  saveMessages,
  type DirectConversation,
  type DirectMessageRow,
} from './directMessageStorage';
import { readCache, saveCache } from './messagesCache';
import { captureMessaging } from './messagingGuard';

/*
 * Conversations of two riders as rows of their tables. Chats themselves go through the messenger;
 * it asks here for the conversation with a rider, and for decisions about one.
 */

interface InboxRow extends DirectConversation {
  peer_id: string;
  peer_name: string;
  updated_at: string;
  /**
   * `peer` and `name` repeat `peer_id` and `peer_name`; `listConversations` adds them to each row
   * of an answer.
   */
  peer: string;
  name: string;
}

interface ReadState {
  last_read_seq: number;
  peer_read_seq: number;
}

export type ConversationDecision = 'accept' | 'reject' | 'mute' | 'unmute';

const PAGE_SIZE = 40;
const INBOX_PAGE_SIZE = 30;
/**
 * The most ids that one request of `refreshVisibleMessages` asks for.
 */
const REFRESH_SIZE = 100;

const FOR_ACCOUNT = { refusal: UNAUTHORIZED };

const capture = () => captureMessaging(undefined, UNAUTHORIZED);

/**
 * Only `id` is checked, as the cache keys are built from it. The other fields pass through
 * unchecked.
 */
function parseConversation(row: unknown): DirectConversation {
  if (!isRecord(row) || typeof row.id !== 'string') throw new Error('invalid_answer');
  return row as DirectConversation;
}

/**
 * `seq` must be a number because `listMessages` calculates with it to find gaps.
 */
function parseMessage(row: unknown): DirectMessageRow {
  if (!isRecord(row) || typeof row.id !== 'string' || typeof row.seq !== 'number') {
    throw new Error('invalid_answer');
  }
  return row as DirectMessageRow;
}

/**
 * `maybeSingle` answers null when no row matches. That is a valid result here, not a broken
 * answer.
 */
const orNull = (row: unknown) => (row === null ? null : parseConversation(row));
const parseMessages = listOf(parseMessage);

/**
 * Returns the value unchanged, so that callers can store and return in one expression. The account
 * is checked right before the write, after whatever the caller has waited for.
 */
async function keep<Value>(account: AccountGuard, key: string, value: Value): Promise<Value> {
  account.assertCurrent();
  await saveCache(account.accountId, key, value);
  return value;
}

/**
 * Compares time and id as one string, so rows with the same time still have a fixed order.
 * Comparing as text relies on all times having the same format.
 */
function newestFirst(one: InboxRow, other: InboxRow): number {
  const [a, b] = [one, other].map((row) => `${row.updated_at} ${row.id}`) as [string, string];
  return a < b ? 1 : -1;
}

/** `cursor` is the last row of the page before. */
export async function listConversations(
  cursor?: Pick<InboxRow, 'updated_at' | 'id'>,
): Promise<InboxRow[]> {
  const account = capture();
  const args = {
    p_limit: INBOX_PAGE_SIZE,
    p_before_updated_at: cursor?.updated_at ?? null,
    p_before_id: cursor?.id ?? null,
  };
  const parseRow = (value: unknown) => {
    const row = parseConversation(value) as InboxRow;
    return { ...row, peer: row.peer_id, name: row.peer_name };
  };
  const page = await callBackend('dm_list_inbox', args, listOf(parseRow), FOR_ACCOUNT);
  const known = (await readCachedConversations(account.accountId)) as InboxRow[];
  // Cached rows that this page lacks are kept, so that loading a second page doesn't drop the
  // first from the inbox. With A and B cached and a page of B and C, the result is the cached A
  // with the fresh B and C.
  const others = known.filter(({ id }) => !page.some((row) => row.id === id));
  await keep(account, 'inbox', [...others, ...page].sort(newestFirst));
  // Each row is stored under its own key too, where `readCachedConversation` looks for it.
  for (const row of page) await keep(account, `conversation:${row.id}`, row);
  return page;
}

export async function getConversation(id: string): Promise<DirectConversation | null> {
  const account = capture();
  const request = supabase.from('dm_conversations').select().eq('id', id).maybeSingle();
  // A null answer is cached as well and replaces a row stored earlier.
  return keep(account, `conversation:${id}`, await asAccount(request, orNull, FOR_ACCOUNT));
}

/** The conversation with a rider, if the two have one. */
export async function findConversation(peer: string): Promise<DirectConversation | null> {
  const account = capture();
  // The table keeps each pair with the lower id first, so sorting finds the conversation whichever
  // of the two riders asks.
  const [low, high] = [account.accountId, peer].sort();
  const request = supabase
    .from('dm_conversations')
    .select()
    .eq('user_low', low)
    .eq('user_high', high)
    .maybeSingle();
  const found = await asAccount(request, orNull, FOR_ACCOUNT);
  // Without a conversation there is no id to build a key from, so nothing is cached.
  return found && keep(account, `conversation:${found.id}`, found);
}

export async function decideConversation(
  id: string,
  action: ConversationDecision,
): Promise<DirectConversation> {
  const account = capture();
  const args = {
    p_conversation_id: id,
    p_action: action,
    p_expected_owner: account.accountId,
  };
  const decided = await callBackend('dm_decide', args, parseConversation, FOR_ACCOUNT);
  return keep(account, `conversation:${id}`, decided);
}

/**
 * The server answers newest first; after the reversal `[0]` is the oldest message, which
 * `listMessages` relies on to ask for the page before. A null `before` asks for the newest page.
 */
async function readPage(id: string, before: number | null): Promise<DirectMessageRow[]> {
  const args = { p_conversation_id: id, p_before_seq: before, p_limit: PAGE_SIZE };
  return (await callBackend('dm_history', args, parseMessages, FOR_ACCOUNT)).reverse();
}

/** Messages, oldest first. The newest page reaches back to what was known before, without a gap. */
export async function listMessages(
  id: string,
  before?: Pick<DirectMessageRow, 'seq'>,
): Promise<DirectMessageRow[]> {
  const account = capture();
  const { accountId } = account;
  const headKey = `history-head:${id}`;
  // The head is the newest number of the last load. Without one, the oldest message of the newest
  // cached page serves, so that page is read again. It is null for an older page or an empty
  // cache, and then a single page is enough.
  const head = before
    ? null
    : (((await readCache(accountId, headKey)) as number | null) ??
      (await readCachedMessages(accountId, id))[0]?.seq ??
      null);
  let messages = await readPage(id, before?.seq ?? null);
  // With head 100 and a newest page of 141 to 180, 141 is above 101, so the page before 141 is
  // read. That brings 101 to 140, and 101 directly follows the head, so the loop ends.
  while (head !== null && messages[0] && messages[0].seq > head + 1) {
    const older = await readPage(id, messages[0].seq);
    // An empty page, or one that doesn't reach further back, would keep the loop from ever ending.
    // The load fails before anything is saved.
    if (!older[0] || older[0].seq >= messages[0].seq) throw new Error('history_sync_failed');
    messages = [...older, ...messages];
  }
  account.assertCurrent();
  await saveMessages(accountId, messages);
  const newest = messages.at(-1);
  // The head moves only after the messages are stored. If saving fails, the old head remains and
  // the next load covers the same stretch again. An older page must not move it.
  if (!before && newest) await keep(account, headKey, newest.seq);
  return messages;
}

/** Reads messages anew that are on the screen. */
export async function refreshVisibleMessages(
  id: string,
  messageIds: readonly string[],
): Promise<DirectMessageRow[]> {
  const account = capture();
  const found: DirectMessageRow[] = [];
  // Ids that the server doesn't return are simply absent from the result, and its order need not
  // be that of `messageIds`.
  for (let start = 0; start < messageIds.length; start += REFRESH_SIZE) {
    const request: BackendRequest = supabase
      .from('dm_messages')
      .select()
      .eq('conversation_id', id)
      .in('id', messageIds.slice(start, start + REFRESH_SIZE));
    found.push(...(await asAccount(request, parseMessages, FOR_ACCOUNT)));
  }
  account.assertCurrent();
  await saveMessages(account.accountId, found);
  return found;
}

export async function getMuted(id: string): Promise<boolean> {
  const { accountId } = capture();
  const request = supabase
    .from('dm_settings')
    .select('muted')
    .eq('conversation_id', id)
    .eq('profile_id', accountId)
    .maybeSingle();
  // No settings row means not muted.
  return asAccount(request, (row) => isRecord(row) && row.muted === true, FOR_ACCOUNT);
}

export async function getConversationReadState(id: string): Promise<ReadState> {
  const account = capture();
  const args = { p_conversation_id: id };
  const parse = (state: unknown) => state as ReadState;
  return keep(
    account,
    `read:${id}`,
    await callBackend('dm_get_read_state', args, parse, FOR_ACCOUNT),
  );
}

export async function markConversationRead(id: string, seq: number): Promise<void> {
  // Zero, negative numbers, fractions and NaN are ignored without an error.
  if (!Number.isSafeInteger(seq) || seq < 1) return;
  const account = capture();
  const { accountId } = account;
  // The mark is queued before any network call, so it survives a failed request and goes out with
  // a later flush.
  await queueRead(accountId, id, seq);
  const known = (await readCache(accountId, `read:${id}`)) as ReadState | null;
  // The chat counts as read on this device at once. `Math.max` keeps an earlier, higher mark: 12
  // known and 9 given leaves 12.
  await keep(account, `read:${id}`, {
    last_read_seq: Math.max(seq, known?.last_read_seq ?? 0),
    peer_read_seq: known?.peer_read_seq ?? 0,
  });
  await flushReadStates();
}

let isSendingReads = false;

export async function flushReadStates(): Promise<void> {
  // Only one flush runs at a time. A mark that is queued after the running one has read its list
  // waits for the next call.
  if (isSendingReads || !getSocialAuthIdentity()) return;
  const account = capture();
  const { accountId } = account;
  isSendingReads = true;
  try {
    // The first failure ends the loop. Marks not yet acknowledged stay in the table for another
    // attempt.
    for (const { conversation, seq } of await pendingReads(accountId)) {
      account.assertCurrent();
      const args = { p_conversation_id: conversation, p_seq: seq, p_expected_owner: accountId };
      await callBackend('dm_mark_read', args, () => undefined, FOR_ACCOUNT);
      // Deleted only after the server has accepted it; the other order would lose the mark if the
      // request failed.
      await acknowledgeRead(accountId, conversation, seq);
    }
  } finally {
    isSendingReads = false;
  }
}

/**
 * Shared by editing and deleting: the server answers with the row as it is now, and saving it
 * overwrites the cached one with the same id.
 */
async function change(name: string, args: Record<string, unknown>): Promise<DirectMessageRow> {
  const account = capture();
  const changed = await callBackend(
    name,
    { ...args, p_expected_owner: account.accountId },
    parseMessage,
    FOR_ACCOUNT,
  );
  account.assertCurrent();
  await saveMessages(account.accountId, [changed]);
  return changed;
}

export function editMessage(id: string, body: string): Promise<DirectMessageRow> {
  return change('dm_edit', { p_id: id, p_body: body });
}

/**
 * The row isn't removed from the local history; it is replaced by the one that the server returns
 * for it.
 */
export function deleteMessage(id: string): Promise<DirectMessageRow> {
  return change('dm_delete', { p_id: id });
}
