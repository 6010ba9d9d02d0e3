import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import type { StoreApi } from 'zustand';

import { SIGNED_OUT } from '@/lib/account/accountState';
import {
  isBackendSessionReauthenticationRequired,
  SUPABASE_SESSION_STORAGE_KEY,
  supabase,
  withExplicitBackendSignOut,
} from '@/lib/backend/client';
import { isRefreshRefused } from '@/lib/backend/refusals';
import { getStoredSessionOwner } from '@/lib/backend/sessionStorage';
import { getUnfinishedSession } from '@/lib/db/sessions';
import { subscribeNetworkState, type NetworkState } from '@/lib/platform/network';
import { secureStore } from '@/lib/platform/secureStore';
import { stopBroadcasting } from '@/lib/recording/geoBroadcast';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { hasAccountDeletion, isKnownUndeleted } from '@/lib/account/accountDeletion';

import {
  clearProfileCache,
  heldAccount,
  loadVerifiedCache,
  offlineState,
  readOwnerMarker,
  trustedOwner,
} from './authCache';
import { authRuns, mutateAuth } from './authRuns';
import { PHONE_ATTEMPT_KEY, type AuthActions, type AuthStore } from './authActions';
import { CANNOT_CHECK, createReconcile, isPhoneVerified, SIGN_IN_AGAIN } from './sessionReconcile';

const SERVICE_UNREACHABLE = 'Нет связи с сервисом входа. Попробуйте ещё раз.';

/* The code of notifications loads after the first screen. */

/** Without a network the server finds out by itself. */
async function revokePushes(): Promise<void> {
  const { revokePushToken } = await import('@/lib/notifications/pushRegistration');
  await revokePushToken();
}

async function restorePushes(): Promise<void> {
  (await import('@/lib/notifications/keepRegistered')).registerAgain();
}

async function clearPushes(): Promise<void> {
  await (await import('@/lib/notifications/phoneNotifications')).clearTray();
}

type SessionActions = Pick<
  AuthActions,
  'initialize' | 'refreshAuth' | 'acceptPhoneSession' | 'signOut'
>;

/** Start, sign-in and sign-out. */
export function createSessionActions(store: StoreApi<AuthStore>): SessionActions {
  const { getState, setState } = store;
  const reconcileSession = createReconcile(store);
  let initialization: Promise<void> | null = null;

  /** A test for after each wait: has another sign-in or sign-out come in between? */
  function captureSignIn(): () => boolean {
    const generation = authRuns.signIn;
    return () => authRuns.signIn === generation && !authRuns.signingOut;
  }

  /**
   * Runs inside the backend client, which waits for it: nothing here may call the client. The
   * session itself is looked at afterwards.
   */
  function onSessionEvent(event: AuthChangeEvent, session: Session | null): void {
    if (event === 'INITIAL_SESSION' || (!session && authRuns.signingOut)) return;
    const { userId } = getState();
    const nextUser = session?.user.id ?? null;
    authRuns.reconcile += 1;
    if (event === 'SIGNED_OUT' || (userId !== null && userId !== nextUser)) authRuns.signIn += 1;
    if (nextUser === null || nextUser !== userId) {
      const { loading } = getState();
      // An account that may be marked as deleted isn't shown to anyone before it was looked up.
      const shown = nextUser !== null && isKnownUndeleted(nextUser) ? nextUser : null;
      setState({ ...SIGNED_OUT, userId: shown, loading });
    }
    const { signIn, reconcile } = authRuns;
    setTimeout(() => {
      const overtaken = authRuns.signIn !== signIn || authRuns.reconcile !== reconcile;
      if (overtaken || (session && authRuns.signingOut)) return;
      // Only the purge of a deleted account can fail here; the next event repeats it.
      reconcileSession(session).catch(() => undefined);
    }, 0);
  }

  /** Opens the app as the rider left it, without a word from the backend. */
  async function openFromCache(): Promise<boolean> {
    const isCurrent = captureSignIn();
    const [marker, raw] = await Promise.all([
      readOwnerMarker(),
      secureStore.getItem(SUPABASE_SESSION_STORAGE_KEY),
    ]);
    const owner = getStoredSessionOwner(raw);
    const cached = owner && trustedOwner(marker) === owner ? await loadVerifiedCache(owner) : null;
    // The client may have reported the stored session meanwhile. That check runs on, and takes as
    // long as the network does; only a finished one knows better than the cache.
    const { loading, userId } = getState();
    const isUnanswered = loading && (userId === null || userId === owner);
    if (!cached || !isCurrent() || !isUnanswered || isBackendSessionReauthenticationRequired()) {
      return false;
    }
    setState({ ...offlineState(cached), initialized: true });
    return true;
  }

  /** Who was turned away for want of a network gets in once there is one. */
  function onNetworkChange({ isConnected }: NetworkState): void {
    const { authError } = getState();
    const isWaiting = authError === CANNOT_CHECK || authError === SERVICE_UNREACHABLE;
    if (isWaiting && isConnected) void getState().refreshAuth();
  }

  async function start(): Promise<void> {
    supabase.auth.onAuthStateChange(onSessionEvent);
    subscribeNetworkState(onNetworkChange);
    if (await openFromCache().catch(() => false)) {
      void getState().refreshAuth();
      return;
    }
    await getState().refreshAuth();
    setState({ loading: false, initialized: true });
  }

  async function continueOffline(isCurrent: () => boolean): Promise<void> {
    if (!isCurrent()) return;
    if (isBackendSessionReauthenticationRequired()) {
      setState({ ...SIGNED_OUT, authError: SIGN_IN_AGAIN });
      return;
    }
    const owner = trustedOwner(await readOwnerMarker());
    const cached = owner ? await loadVerifiedCache(owner) : null;
    if (!isCurrent()) return;
    const known = cached && (heldAccount(getState(), cached.userId) ?? cached);
    const authError = getState().authError ?? SERVICE_UNREACHABLE;
    setState(known ? offlineState(known) : { loading: false, authError });
  }

  return {
    initialize() {
      initialization ??= start();
      return initialization;
    },

    async refreshAuth() {
      const isCurrent = captureSignIn();
      setState({ authError: null });
      try {
        const { data, error } = await supabase.auth.getSession();
        if (!isCurrent()) return;
        if (error && !isRefreshRefused(error)) throw error;
        await reconcileSession(error ? null : data.session);
      } catch {
        await continueOffline(isCurrent);
      }
    },

    async acceptPhoneSession(session, expectedUser) {
      const isUninterrupted = captureSignIn();
      const assertExpected = () => {
        if (!isUninterrupted() || getState().userId !== expectedUser) {
          throw new Error('Вход отменён.');
        }
      };
      if (authRuns.signingOut || getState().userId !== expectedUser) {
        throw new Error('Аккаунт изменился. Начните вход заново.');
      }
      const { data, error } = await supabase.auth.getUser(session.access_token);
      assertExpected();
      const user = error ? null : data.user;
      if (!user || !isPhoneVerified(user) || (expectedUser !== null && user.id !== expectedUser)) {
        throw new Error(
          'Не удалось подтвердить номер для этого аккаунта. История аккаунта сохранена.',
        );
      }
      // Known to be alive, the account can appear as soon as the client reports it.
      await hasAccountDeletion(user.id).catch(() => undefined);
      await mutateAuth(async () => {
        assertExpected();
        const accepted = await supabase.auth.setSession(session);
        // From here on the store's user may be the new one already.
        if (!isUninterrupted()) throw new Error('Вход отменён.');
        if (accepted.error || !accepted.data.session) {
          throw new Error('Не удалось сохранить вход. Попробуйте ещё раз.');
        }
        await reconcileSession(accepted.data.session);
      });
    },

    async signOut(expectedUser) {
      const isOvertaken = () => expectedUser !== undefined && getState().userId !== expectedUser;
      if (isOvertaken()) return;
      const { userId } = getState();
      if (userId && (await getUnfinishedSession(userId))) {
        throw new Error('Сначала завершите активную запись в разделе «Запись».');
      }
      authRuns.signIn += 1;
      authRuns.reconcile += 1;
      authRuns.signingOut = true;
      try {
        if (useSessionStore.getState().isRecording) {
          throw new Error('Завершите текущий заезд перед выходом из аккаунта.');
        }
        await mutateAuth(() =>
          withExplicitBackendSignOut(async () => {
            await stopBroadcasting();
            await revokePushes().catch(() => undefined);
            if (isOvertaken()) return;
            const { error } = await supabase.auth.signOut({ scope: 'local' });
            // A session that the backend refuses has ended as well.
            if (error && !isRefreshRefused(error)) {
              throw new Error('Не удалось выйти. Проверьте соединение и повторите.');
            }
            if (getState().userId !== null && isOvertaken()) return;
            await clearProfileCache();
            await secureStore.removeItem(PHONE_ATTEMPT_KEY).catch(() => undefined);
            setState({ ...SIGNED_OUT, authError: null });
            void clearPushes().catch(() => undefined);
          }),
        );
      } catch (error) {
        // What was being loaded has been overtaken, and the rider is still here.
        if (userId && !getState().profile) void getState().refreshAuth();
        void restorePushes().catch(() => undefined);
        throw error;
      } finally {
        authRuns.signingOut = false;
      }
    },
  };
}
