import { whileAccount } from '@/lib/account/accountGuard';
import { subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after, every } from '@/lib/platform/clock';

import { fetchInbox, INBOX_PAGE_SIZE } from './messengerApi';
import { subscribeMessenger } from './messengerEvents';
import type { InboxItem } from './messengerMessage';
import { subscribeMessages } from './subscribeMessages';
import { NO_UNREAD, useMessengerUnread } from './unreadState';

const MOST = 100;
const PAUSE_MS = 150;
const REFRESH_MS = 15_000;

/** Counts over all chats; answers 0 once the caller is no longer interested. */
export async function fetchUnreadCount(isCurrent: () => boolean): Promise<number> {
  let total = 0;
  let cursor: InboxItem | undefined;
  const seen = new Set<string>();
  while (isCurrent()) {
    const page = await fetchInbox(cursor, 'unread');
    if (!isCurrent()) break;
    for (const row of page) total += Math.max(0, row.unread_count);
    if (total >= MOST || page.length < INBOX_PAGE_SIZE) return Math.min(total, MOST);
    cursor = page.at(-1)!;
    const key = [cursor.id, cursor.kind, cursor.updated_at].join(' ');
    if (seen.has(key)) throw new Error('inbox_cursor_repeated');
    seen.add(key);
  }
  return 0;
}

/** Keeps the count fresh for the account; answers how to end it. */
export function startMessengerUnread(owner: string): () => void {
  const isSameAccount = whileAccount(owner);
  let stopped = false;
  const isCurrent = () => !stopped && isSameAccount();
  let isCounting = false;
  let isWantedAgain = false;
  let cancelNext: (() => void) | null = null;

  async function refresh(): Promise<void> {
    if (!isCurrent() || getAppActivity() !== 'active') return;
    if (isCounting) {
      isWantedAgain = true;
      return;
    }
    isCounting = true;
    try {
      const count = await fetchUnreadCount(isCurrent);
      if (isCurrent()) useMessengerUnread.setState({ owner, count });
    } catch {
      // The last count stays until the next look.
    }
    isCounting = false;
    if (isWantedAgain) schedule();
    isWantedAgain = false;
  }

  function schedule(): void {
    if (!isCurrent()) return;
    cancelNext ??= after(PAUSE_MS, () => {
      cancelNext = null;
      void refresh();
    });
  }

  useMessengerUnread.setState({ owner, count: 0 });
  const stops = [
    subscribeMessages(null, schedule),
    subscribeMessenger(schedule),
    subscribeAppActivity((activity) => {
      if (activity === 'active') schedule();
    }),
    every(REFRESH_MS, schedule),
    subscribeSocialAuthIdentity(() => {
      if (!isCurrent()) useMessengerUnread.setState(NO_UNREAD);
    }),
  ];
  void refresh();
  return () => {
    stopped = true;
    cancelNext?.();
    for (const stop of stops) stop();
    useMessengerUnread.setState(NO_UNREAD);
  };
}
