/*
 * Reads an account's notifications, marks them read, counts the unread ones and tells listeners
 * when something may have changed. Loading goes from the server call through a check of each row
 * to a first partial delivery, and then fills in missing pictures from the riders concerned. The
 * account is captured at the start and checked again after waits, so that one account's answer
 * doesn't reach another.
 */
import { captureAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { asAccount } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { supabase } from '@/lib/backend/client';
import { isRecord } from '@/lib/backend/record';
import { isUuid } from '@/lib/backend/uuid';
import { readableOf } from '@/lib/diagnostics/readableOf';
import { getRiderNames } from '@/lib/social/riderNames';

import { queryWithDeadline } from './queryDeadline';

/** What happened for a rider, as the server keeps it. The kind says which of the ids it is about. */
export interface SocialNotification {
  id: string;
  recipient_id: string;
  actor_id: string | null;
  kind: string;
  title: string;
  body: string;
  created_at: string;
  read_at: string | null;
  avatar_url: string | null;
  event_id: string | null;
  club_id: string | null;
  group_id: string | null;
  peer_id: string | null;
  race_id: string | null;
  conversation_id: string | null;
  guide_target_type: 'profile' | 'request' | 'trip' | null;
  guide_target_id: string | null;
  weekend_from: string | null;
  weekend_to: string | null;
  weekend_scope: 'local' | 'national' | null;
}

/**
 * Shared by the whole module. It carries no data: listeners only learn that they should ask again.
 */
const listeners = new Set<() => void>();

/** Hears of everything that may change the inbox or what is unread in it. */
export function subscribeSocialNotifications(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function notifySocialNotificationsChanged(): void {
  // Goes over a copy, so listeners may subscribe or unsubscribe while being called without
  // changing this round.
  for (const listener of [...listeners]) listener();
}

function parseNotification(row: unknown): SocialNotification {
  // Only id and kind are checked here; the other fields are taken as the server sends them.
  const isEntry = isRecord(row) && typeof row.id === 'string' && typeof row.kind === 'string';
  if (!isEntry) throw new Error('invalid_notification');
  return row as unknown as SocialNotification;
}

/** Whose picture stands for the entry when it has none of its own. */
function photoOwner(entry: SocialNotification): string | null {
  // The one who acted comes first. Without an actor, only a guide entry about a profile points to
  // a rider.
  if (entry.actor_id) return entry.actor_id;
  const isGuide = entry.kind === 'guide' && entry.guide_target_type === 'profile';
  return isGuide ? entry.guide_target_id : null;
}

const hasPicture = (entry: SocialNotification) => !!entry.avatar_url?.trim();

async function withPictures(
  entries: SocialNotification[],
  account: AccountGuard,
): Promise<SocialNotification[]> {
  const bare = entries.filter((entry) => !hasPicture(entry));
  // Each rider is asked for once, however many entries they appear in, and isUuid also drops the
  // nulls of entries without an owner.
  const owners = [...new Set(bare.map(photoOwner))].filter(isUuid);
  if (owners.length === 0) return entries;
  // A failed lookup becomes null, so the list is still returned, just without the added pictures.
  const riders = await getRiderNames(owners).catch(() => null);
  // The list is worth more than its pictures, but not to another account.
  account.assertCurrent();
  if (!riders) return entries;
  return entries.map((entry) => {
    // An entry's own picture is never replaced; only blank or missing ones are filled in.
    if (hasPicture(entry)) return entry;
    return { ...entry, avatar_url: riders.get(photoOwner(entry) ?? '')?.avatar_url ?? null };
  });
}

async function loadSocialNotifications(
  account: AccountGuard,
  onPartial: ((entries: SocialNotification[]) => void) | undefined,
  signal: AbortSignal,
): Promise<SocialNotification[]> {
  account.assertCurrent();
  const rows = await callBackend(
    'social_notification_inbox',
    {},
    (answer) => readableOf(parseNotification)(answer ?? []),
    { signal },
  );
  // Rows addressed to anyone but the captured account are left out before a caller sees them.
  const entries = rows.filter((entry) => entry.recipient_id === account.accountId);
  onPartial?.(entries);
  account.assertCurrent();
  return withPictures(entries, account);
}

/**
 * The current account's notifications in the server's order. `onPartial` gets them before missing
 * pictures have been looked up.
 */
export async function getSocialNotifications(
  onPartial?: (entries: SocialNotification[]) => void,
  signal?: AbortSignal,
): Promise<SocialNotification[]> {
  const account = captureAccount();
  // The inner signal, not the caller's, reaches the backend call; the caller's abort is passed on
  // through query.cancel.
  const query = queryWithDeadline((ended) => loadSocialNotifications(account, onPartial, ended));
  signal?.addEventListener('abort', query.cancel, { once: true });
  // A signal that was aborted earlier fires no event any more, so its state has to be checked as
  // well.
  if (signal?.aborted) query.cancel();
  // Taken off again once the query settles, or a long-lived signal would gather one listener per
  // load.
  return query.promise.finally(() => signal?.removeEventListener('abort', query.cancel));
}

export async function markSocialNotificationRead(id: string): Promise<void> {
  const account = captureAccount();
  await queryWithDeadline(async () => {
    account.assertCurrent();
    await callBackend('social_read_notification', { p_id: id }, () => undefined);
  }).promise;
  // Reached only when the server call succeeded. After an account change the news would concern an
  // inbox no longer on display.
  if (account.isCurrent()) notifySocialNotificationsChanged();
}

export function getSocialUnreadCount(accountId: string): Promise<number> {
  // With head set, the server sends the exact count and no rows.
  const unread = supabase
    .from('social_notifications')
    .select('id', { count: 'exact', head: true })
    .eq('recipient_id', accountId)
    .is('read_at', null);
  return asAccount(unread, (_, count) => count ?? 0, { owner: accountId });
}
