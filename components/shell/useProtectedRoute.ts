/*
 * Gathers the account, ride, route and pending event, asks decideRoute for a verdict and carries
 * it out. The effect runs again when one of these inputs changes, so each replacement of the
 * screen leads to a new decision.
 */
import { useSegments } from 'expo-router';
import { useEffect, useRef } from 'react';

import { useAuthStore } from '@/lib/signIn/authStore';
import { getSocialAuthIdentity, useSocialAuthIdentity } from '@/lib/account/identity';
import { PHONE_AUTH_REQUIRED } from '@/lib/config/settings';
import { expireEventCard } from '@/lib/events/eventCards';
import { acknowledgePendingEventId } from '@/lib/events/pendingEvent';
import { openInPlace } from '@/lib/platform/navigation';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { decideRoute } from './routingRules';
import { usePendingEvent } from './usePendingEvent';

/** Replaces the current screen whenever the rider must see another one first. */
export function useProtectedRoute(): void {
  const segments: readonly string[] = useSegments();
  const identity = useSocialAuthIdentity();
  const settled = useAuthStore((state) => state.initialized && !state.loading);
  const profile = useAuthStore((state) => state.profile);
  const userId = useAuthStore((state) => state.userId);
  const phoneVerified = useAuthStore((state) => state.phoneVerified);
  // Another account's ride doesn't count, nor does one seen before the profile is there.
  const recording = useSessionStore(
    (state) => state.isRecording && !!profile && state.ownerId === profile.id,
  );
  const { pendingEvent, hydrated } = usePendingEvent();
  // A ref, because remembering the event must not cause another render.
  const openedEvent = useRef<string | null>(null);

  useEffect(() => {
    // Deciding before the stored link is read could send the rider to the events tab first.
    if (!settled || !hydrated) return;
    const decision = decideRoute({
      identity,
      profile,
      phoneConfirmed: phoneVerified || !PHONE_AUTH_REQUIRED,
      recording,
      segments,
      pendingEvent,
      openedEvent: openedEvent.current,
    });
    const { replaceWith, opensEvent } = decision;
    if (opensEvent) {
      // The account may have changed since this render.
      if (getSocialAuthIdentity() !== profile?.id) return;
      // Noted before the acknowledgement, which is asynchronous: if the effect runs again while
      // the event is still pending, decideRoute sees the same id and doesn't open it twice.
      openedEvent.current = opensEvent;
      expireEventCard(opensEvent);
      void acknowledgePendingEventId(opensEvent).catch(() => {});
    } else if (decision.forgetsOpenedEvent) {
      openedEvent.current = null;
    }
    if (replaceWith) openInPlace(replaceWith);
  }, [
    settled,
    hydrated,
    identity,
    profile,
    userId,
    phoneVerified,
    recording,
    segments,
    pendingEvent,
  ]);
}
