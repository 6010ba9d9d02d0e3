import { captureAccount, UNAUTHORIZED } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { supabase } from '@/lib/backend/client';
import { hasCode } from '@/lib/backend/failureText';
import { clubAvatar } from '@/lib/clubs/clubApi';

import { clearContext, storeHistory, storeHistoryPage } from './historyCache';
import { contextKey, type MessengerContext } from './messagePayload';
import { saveCache } from './messagesCache';
import { captureMessaging } from './messagingGuard';
import {
  parseContextMeta,
  parseInbox,
  parseMessages,
  type InboxItem,
  type MessengerContextMeta,
  type MessengerMessage,
} from './messengerMessage';

export {
  cachedConfirmedHistory,
  cachedHistory,
  cachedHistoryPage,
  cachedHistorySlice,
  cachedMessages,
} from './historyCache';

const PAGE_SIZE = 40;
const MEDIA_LINK_SECONDS = 60;

/** A page of the inbox with fewer rows is the last one. */
export const INBOX_PAGE_SIZE = 30;

/** The one way to the server's functions for chats. Answers what `parse` makes of the data. */
export async function messengerRPC<Result = unknown>(
  name: string,
  args: Record<string, unknown> = {},
  parse: (data: unknown) => Result = (data) => data as Result,
): Promise<Result> {
  const work = captureMessaging();
  try {
    return await callBackend(name, args, parse, { refusal: UNAUTHORIZED });
  } finally {
    work.assertCurrent();
  }
}

export function refArgs({ kind, id }: MessengerContext) {
  return { p_kind: kind, p_id: id };
}

function withClubPicture<Row extends { avatar_path?: string | null; avatar_url?: string | null }>(
  kind: MessengerContext['kind'],
  row: Row,
): Row {
  return kind === 'team' && row.avatar_path
    ? { ...row, avatar_url: clubAvatar(row.avatar_path) }
    : row;
}

/** Only these say that the rider has no business in a chat any more. */
export function isAccessLost(error: unknown): boolean {
  return hasCode(error, 'forbidden') || hasCode(error, 'event_not_found');
}

/** Deletes what this device has of the conversation when the account has lost its access. */
export async function fetchContext(
  owner: string,
  context: MessengerContext,
): Promise<MessengerContextMeta> {
  const work = captureMessaging(owner);
  try {
    const meta = await messengerRPC('messenger_context', refArgs(context), parseContextMeta);
    const complete = withClubPicture(context.kind, meta);
    await saveCache(owner, `messenger-context:${contextKey(context)}`, complete);
    work.assertCurrent();
    return complete;
  } catch (error) {
    if (isAccessLost(error)) await clearContext(owner, context);
    throw error;
  }
}

export interface HistoryWish {
  /** Messages older than this number. */
  before?: number;
  /** Those that contain the text. */
  query?: string;
  /** The message with this id, and its neighbours. */
  around?: string;
}

/** At most 40 messages, newest first; fewer are the last ones. They are kept on this device. */
export async function fetchHistory(
  owner: string,
  context: MessengerContext,
  { before, query, around }: HistoryWish = {},
): Promise<MessengerMessage[]> {
  const work = captureMessaging(owner);
  const args = {
    ...refArgs(context),
    p_before: before ?? null,
    p_limit: PAGE_SIZE,
    p_query: query || null,
    p_around: around ?? null,
  };
  const messages = await messengerRPC('messenger_history', args, parseMessages);
  work.assertCurrent();
  if (query || around) await storeHistory(owner, messages);
  else await storeHistoryPage(owner, context, before, messages);
  work.assertCurrent();
  return messages;
}

/** `cursor` is the last row of the page before. */
export async function fetchInbox(
  cursor?: Pick<InboxItem, 'updated_at' | 'kind' | 'id'>,
  filter?: string,
  query?: string,
): Promise<InboxItem[]> {
  const args = {
    p_before_at: cursor?.updated_at ?? null,
    p_before_kind: cursor?.kind ?? null,
    p_before_id: cursor?.id ?? null,
    p_filter: filter || null,
    p_query: query || null,
  };
  const rows = await messengerRPC('messenger_inbox', args, parseInbox);
  return rows.map((row) => withClubPicture(row.kind, row));
}

/** An address of a photo, video or voice message for the next minute. */
export async function mediaURL(path: string): Promise<string> {
  captureAccount(undefined, UNAUTHORIZED);
  const account = captureAccount();
  const { data, error } = await supabase.storage
    .from('messenger-media')
    .createSignedUrl(path, MEDIA_LINK_SECONDS);
  account.assertCurrent();
  if (error) throw error;
  return data.signedUrl;
}
