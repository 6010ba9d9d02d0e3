import { useEffect } from 'react';

import { useAuthStore } from '@/lib/signIn/authStore';
import { getSocialAuthIdentity, useSocialAuthIdentity } from '@/lib/account/identity';
import { PHONE_AUTH_REQUIRED } from '@/lib/config/settings';
import { setGarageAccount, useGarageStore } from '@/lib/garage/garageStore';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { every } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';
import { startOnDemand } from '@/lib/platform/onDemand';
import { useSessionStore } from '@/lib/stores/sessionStore';

const GARAGE_REFRESH_MS = 120_000;

/** Looks for an unfinished ride now and whenever the app comes to the front. */
function startRideRecovery(accountId: string): () => void {
  const recover = () => {
    if (getAppActivity() !== 'active' || getSocialAuthIdentity() !== accountId) return;
    useSessionStore
      .getState()
      .recoverSession()
      .catch((error: unknown) => console.warn('[GPS] Не удалось восстановить запись:', error));
  };
  recover();
  return subscribeAppActivity(recover);
}

/** Keeps the garage fresh: at each return to the app or the network, after rides, every two minutes. */
function startGarageRefresh(): () => void {
  const refresh = () => void useGarageStore.getState().refresh();
  const stops = [
    subscribeAppActivity((activity) => {
      if (activity === 'active') refresh();
    }),
    subscribeNetworkReturn(refresh),
    useSessionStore.subscribe((state, previous) => {
      if (previous.isRecording && !state.isRecording) refresh();
    }),
    every(GARAGE_REFRESH_MS, refresh),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

const startSync = (accountId: string) =>
  startOnDemand(async () =>
    (await import('@/lib/sync/sessionSyncRuntime')).startSessionSyncRuntime(accountId),
  );
const startSupport = (accountId: string) =>
  startOnDemand(async () =>
    (await import('@/lib/support/supportRuntime')).startSupportRuntime(accountId),
  );
const startNotifications = (accountId: string | null) =>
  startOnDemand(async () =>
    (await import('@/lib/notifications/notificationRuntime')).startNotifications(accountId),
  );
const startUnreadMessages = (accountId: string) =>
  startOnDemand(async () =>
    (await import('@/lib/messaging/messengerUnread')).startMessengerUnread(accountId),
  );

/** Runs what works for the signed-in account, and ends it when that account is no longer ready. */
export function useAccountRuntimes(): void {
  const initialized = useAuthStore((state) => state.initialized);
  const loading = useAuthStore((state) => state.loading);
  const userId = useAuthStore((state) => state.userId);
  const phoneVerified = useAuthStore((state) => state.phoneVerified);
  const profileId = useAuthStore((state) => state.profile?.id);
  const motorcycles = useAuthStore((state) => state.motorcycles);
  const identity = useSocialAuthIdentity();

  const phoneConfirmed = phoneVerified || !PHONE_AUTH_REQUIRED;
  const signedIn = initialized && !loading && phoneConfirmed;
  /** Set while the profile in the store is the current account's. */
  const account = signedIn && identity && profileId === identity ? identity : null;
  const rider = account === userId ? account : null;

  // The garage isn't stopped while the store loads again: its log is local.
  useEffect(() => {
    const previousOwner = useGarageStore.getState().ownerId;
    const owner = initialized && phoneConfirmed && userId === identity ? userId : null;
    setGarageAccount(owner);
    if (!owner) return;
    // A new owner's garage refreshes by itself.
    if (previousOwner === owner) void useGarageStore.getState().refresh();
    return startGarageRefresh();
  }, [identity, initialized, motorcycles, phoneConfirmed, userId]);

  useEffect(() => (rider ? startRideRecovery(rider) : undefined), [rider]);
  useEffect(() => (account ? startSync(account) : undefined), [account]);
  useEffect(() => (account ? startSupport(account) : undefined), [account]);

  useEffect(() => (account ? startUnreadMessages(account) : undefined), [account]);
  useEffect(() => (signedIn ? startNotifications(account) : undefined), [signedIn, account]);
}
