/*
 * Keeps at most one tap waiting and tries it on a new tap, a change of identity or app state, and
 * every 15 seconds. All of these go through process, which runs one try at a time. A tap is
 * dropped once open reports it done.
 */
import { getSocialAuthEpoch, subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after, every } from '@/lib/platform/clock';
import {
  forgetLastNotificationTap,
  getLastNotificationTap,
  subscribeNotificationTaps,
  type NotificationTap,
} from '@/lib/platform/notifications';

import { isHandled, rememberHandled } from './handledTaps';
import { findOpening } from './pushTargets';

const RETRY_MS = 15_000;

/**
 * Opens what a tapped notification is about. A tap that can't be judged yet, without a network or
 * while another rider is signed in, waits until it can, or until the rider taps another one.
 */
export function setupNotificationHandlers(): () => void {
  let pending: NotificationTap | null = null;
  let isStopped = false;
  let isBusy = false;
  let cancelIdentityCheck = () => {};

  /** Whether this tap is done with. */
  async function open(tap: NotificationTap): Promise<boolean> {
    if (await isHandled(tap.id)) return true;
    const epoch = getSocialAuthEpoch();
    const opening = await findOpening(tap);
    // The opening was judged for the earlier identity, so the tap stays pending and is judged
    // anew.
    if (isStopped || getSocialAuthEpoch() !== epoch) return false;
    await opening?.();
    // Comes after the opening, so a failed one isn't remembered and gets another try.
    await rememberHandled(tap.id);
    return true;
  }

  async function process(): Promise<void> {
    if (isStopped || isBusy || !pending || getAppActivity() !== 'active') return;
    isBusy = true;
    const tap = pending;
    const isDone = await open(tap).catch(() => false);
    // Another tap may have come during the await; it must not be thrown away with this one.
    if (isDone && !isStopped && pending === tap) {
      pending = null;
      await forgetLastNotificationTap().catch(() => undefined);
    }
    isBusy = false;
  }

  const stops = [
    subscribeNotificationTaps((tap) => {
      pending = tap;
      void process();
    }),
    subscribeSocialAuthIdentity(() => {
      cancelIdentityCheck();
      cancelIdentityCheck = after(0, () => void process());
    }),
    subscribeAppActivity(() => void process()),
    every(RETRY_MS, () => void process()),
  ];
  getLastNotificationTap().then(
    (tap) => {
      // A tap that arrived meanwhile is newer and wins.
      if (isStopped || pending || !tap) return;
      pending = tap;
      void process();
    },
    () => undefined,
  );
  return () => {
    isStopped = true;
    cancelIdentityCheck();
    for (const stop of stops) stop();
  };
}
