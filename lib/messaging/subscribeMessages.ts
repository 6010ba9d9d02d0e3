import { whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity, subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { getAppActivity } from '@/lib/platform/appState';
import { after } from '@/lib/platform/clock';

import { followChanges, type FeedStatus, type WatchedTable } from './changeFeed';

const PAUSE_MS = 150;

const INBOX: WatchedTable[] = [
  'dm_messages',
  'dm_conversations',
  'dm_settings',
  'social_messages',
  'social_events',
].map((table) => ({ table }));

const ofConversation = (id: string): WatchedTable[] => [
  { table: 'dm_messages', filter: `conversation_id=eq.${id}` },
  { table: 'dm_conversations', filter: `id=eq.${id}` },
  { table: 'dm_settings', filter: `conversation_id=eq.${id}` },
];

/** Listens to one conversation of two riders, or without one to all chats; bursts are one call. */
export function subscribeMessages(
  conversation: string | null,
  change: () => void,
  status?: (status: FeedStatus) => void,
): () => void {
  const owner = getSocialAuthIdentity();
  if (!owner) {
    status?.('offline');
    return () => {};
  }
  const isCurrent = whileAccount(owner);
  let cancel: (() => void) | null = null;
  const stopFeed = followChanges({
    name: `dm:${owner}:${conversation ?? 'inbox'}`,
    tables: conversation ? ofConversation(conversation) : INBOX,
    isCurrent,
    onStatus: status,
    onChange() {
      cancel ??= after(PAUSE_MS, () => {
        cancel = null;
        if (isCurrent() && getAppActivity() === 'active') change();
      });
    },
  });
  const unsubscribe = subscribeSocialAuthIdentity(() => {
    stopFeed();
    status?.('offline');
  });
  return () => {
    cancel?.();
    unsubscribe();
    stopFeed();
  };
}
