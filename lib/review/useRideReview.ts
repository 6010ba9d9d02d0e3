import { useFocusEffect } from 'expo-router';
import { useCallback, useRef } from 'react';

import { whileAccount } from '@/lib/account/accountGuard';
import type { LocalSession } from '@/lib/db/localSession';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after } from '@/lib/platform/clock';
import { appUpdates } from '@/lib/release/appUpdates';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { appReview } from './appReview';

/** The rider looks at the result first. */
const REVIEW_DELAY_MS = 10_000;

function arm(ownerId: string, sessionId: string): () => void {
  const isAccount = whileAccount(ownerId);
  let isCancelled = false;
  const isCurrent = () =>
    !isCancelled &&
    isAccount() &&
    getAppActivity() === 'active' &&
    !useSessionStore.getState().isRecording &&
    appUpdates.store.getState().status !== 'available';
  const stopTimer = after(REVIEW_DELAY_MS, () => {
    void appReview.request(ownerId, sessionId, isCurrent);
  });
  const cancel = () => {
    isCancelled = true;
    stopTimer();
    unsubscribe();
  };
  const unsubscribe = subscribeAppActivity((activity) => {
    if (activity !== 'active') cancel();
  });
  return cancel;
}

/**
 * Arms the request for a review while a finished ride is looked at; null while there is none. The
 * returned function calls it off: whoever uses the screen isn't interrupted.
 */
export function useRideReview(
  ride: Pick<LocalSession, 'ownerId' | 'id' | 'finishedAt'> | null,
): () => void {
  const cancel = useRef<() => void>(undefined);
  const ownerId = ride?.ownerId;
  const sessionId = ride?.id;
  const finishedAt = ride?.finishedAt;
  useFocusEffect(
    useCallback(() => {
      if (!ownerId || !sessionId || !finishedAt) return undefined;
      const disarm = arm(ownerId, sessionId);
      cancel.current = disarm;
      return disarm;
    }, [ownerId, sessionId, finishedAt]),
  );
  return useCallback(() => cancel.current?.(), []);
}
