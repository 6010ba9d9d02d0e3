/*
 * Keeps a shared unread count up to date for one account. Pushes, inbox changes, a return to the
 * foreground and a regular timer all lead to schedule, which waits briefly and then lets refresh
 * ask the server. Answers are stored only while the watch runs and the account is still the same,
 * and stopping clears the count.
 */
import { whileAccount } from '@/lib/account/accountGuard';
import { subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after, every } from '@/lib/platform/clock';
import { subscribeReceivedNotifications } from '@/lib/platform/notifications';

import { getSocialUnreadCount, subscribeSocialNotifications } from './inbox';
import { NOTHING_UNREAD, useSocialUnread } from './socialUnread';

/** Folds pushes, read marks and a return to the app into one question. */
const PAUSE_MS = 150;
const INTERVAL_MS = 15_000;

/** Keeps the number at the header's bell current while the app is in front. */
export function startSocialUnread(accountId: string): () => void {
  const isAccount = whileAccount(accountId);
  let isStopped = false;
  let isAsking = false;
  let isWantedAgain = false;
  let cancelPause: (() => void) | null = null;
  const isCurrent = () => !isStopped && isAccount();

  async function refresh(): Promise<void> {
    if (!isCurrent() || getAppActivity() !== 'active') return;
    // One question at a time. The running one may have been counted before the latest change, so
    // another is noted and asked afterwards.
    if (isAsking) {
      isWantedAgain = true;
      return;
    }
    isAsking = true;
    try {
      const count = await getSocialUnreadCount(accountId);
      if (isCurrent()) useSocialUnread.setState({ owner: accountId, count });
    } catch {
      // The last number stays until the next question.
    }
    // Reached after a failure too, as the catch swallows it; otherwise one lost connection would
    // block every later question.
    isAsking = false;
    if (!isWantedAgain) return;
    isWantedAgain = false;
    schedule();
  }

  function schedule(): void {
    // A pause already under way absorbs further signals without being prolonged: three within 150
    // ms lead to one question.
    if (!isCurrent() || cancelPause) return;
    cancelPause = after(PAUSE_MS, () => {
      cancelPause = null;
      void refresh();
    });
  }

  // Takes the store over for this account at once, so a previous owner's number isn't shown while
  // the first answer is on its way.
  useSocialUnread.setState({ owner: accountId, count: 0 });
  const stops = [
    subscribeReceivedNotifications(schedule),
    subscribeSocialNotifications(schedule),
    subscribeAppActivity((activity) => {
      if (activity === 'active') schedule();
    }),
    every(INTERVAL_MS, schedule),
    subscribeSocialAuthIdentity(() => {
      // An identity change that leaves this account current must not wipe its number.
      if (!isCurrent()) useSocialUnread.setState(NOTHING_UNREAD);
    }),
  ];
  void refresh();
  return () => {
    isStopped = true;
    cancelPause?.();
    for (const stop of stops) stop();
    useSocialUnread.setState(NOTHING_UNREAD);
  };
}
