/*
 * Keeps the support chat of one account going: a pass sends what is queued, then asks for the
 * summary and puts it in the shared store. Passes start at once, on a timer, when the app becomes
 * active, when the network returns and on request, but within one runtime they never overlap.
 * Confirmed messages go to the cache and then to the subscribed listeners. The timer and the
 * subscriptions last until the function that `startSupportRuntime` returns is called.
 */
import { subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { whileMessaging } from '@/lib/messaging/messagingGuard';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { every } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';

import { flushSupportQueue, type SupportFlushOps } from './flushSupportQueue';
import { supportSend, supportSummary, supportUpload } from './supportApi';
import { cacheSupportConfirmation } from './supportCache';
import { releaseSupportPhoto } from './supportPhotos';
import { removeSupportPending, saveSupportPending, supportQueue } from './supportQueue';
import type { SupportMessage } from './supportRecords';
import { useSupportState } from './supportState';

export { flushSupportQueue, useSupportState };

type ConfirmationListener = (owner: string, message: SupportMessage) => void;

const REFRESH_MS = 15_000;
/**
 * `setState` merges, so `revision` keeps its count when the account goes.
 */
const NOBODY = { owner: null, summary: null };

const listeners = new Set<ConfirmationListener>();
let kick: (() => void) | null = null;

/** Hears of each message that has arrived; answers how to stop. */
export function subscribeSupportConfirmation(listener: ConfirmationListener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

function announce(owner: string, message: SupportMessage): void {
  // A copy, because a listener may subscribe or unsubscribe during the round; the round keeps to
  // those present at its start.
  for (const listener of [...listeners]) {
    try {
      listener(owner, message);
    } catch {
      // The others hear of it all the same.
    }
  }
}

/** The queue may have changed. */
export function supportChanged(): void {
  useSupportState.setState(({ revision }) => ({ revision: revision + 1 }));
}

/** Sends what waits and looks for news, now. */
export function refreshSupport(): void {
  kick?.();
  supportChanged();
}

/** Sends queued messages and keeps the summary fresh for the account; answers how to end it. */
export function startSupportRuntime(owner: string): () => void {
  const isWanted = whileMessaging(owner);
  let stopped = false;
  let isRunning = false;
  let isWantedAgain = false;
  const current = () => !stopped && isWanted();

  const ops: SupportFlushOps = {
    current,
    list: () => supportQueue(owner),
    put: saveSupportPending,
    upload: supportUpload,
    send: supportSend,
    async confirmed(message) {
      // Cached first: if that fails, no listener is told of the message.
      await cacheSupportConfirmation(owner, message);
      if (current()) announce(owner, message);
    },
    remove: (id) => removeSupportPending(owner, id),
    released: ({ file }) => releaseSupportPhoto(file?.uri),
    changed: supportChanged,
  };

  async function refresh(): Promise<void> {
    if (!current() || getAppActivity() !== 'active') return;
    if (isRunning) {
      // However many calls come during a pass, one more pass follows it, so a message queued too
      // late for this one needn't wait for the timer.
      isWantedAgain = true;
      return;
    }
    isRunning = true;
    try {
      await flushSupportQueue(ops);
      const summary = current() ? await supportSummary(owner) : null;
      // Checked again after the wait, or a late answer could bring back the summary of an account
      // that has gone.
      if (summary && current()) useSupportState.setState({ owner, summary });
    } catch {
      // The last summary stays until the next look.
    }
    // Reached after a failure too, since the `catch` ends it; a flag left standing would block all
    // later passes.
    isRunning = false;
    if (!isWantedAgain) return;
    isWantedAgain = false;
    void refresh();
  }

  useSupportState.setState({ owner, summary: null });
  const run = () => void refresh();
  kick = run;
  const stops = [
    subscribeSocialAuthIdentity(() => {
      if (!current() && useSupportState.getState().owner === owner) {
        useSupportState.setState(NOBODY);
      }
    }),
    subscribeAppActivity((activity) => {
      if (activity === 'active') run();
    }),
    subscribeNetworkReturn(run),
    every(REFRESH_MS, run),
  ];
  run();
  return () => {
    stopped = true;
    for (const stop of stops) stop();
    // A later start may have put its own `run` here, which the end of this one must not take away.
    if (kick === run) kick = null;
    if (useSupportState.getState().owner === owner) useSupportState.setState(NOBODY);
  };
}
