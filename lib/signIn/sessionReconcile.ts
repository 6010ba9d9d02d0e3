/*
 * Brings the sign-in store in line with a backend session: signed out, checked by the server,
 * shown from held or cached data while offline, or closed as deleted. A run first deals with a
 * deletion left unfinished, then asks the server about the token, and only then decides what the
 * store and the cache may keep. Runs can overlap, so each takes a number from the shared counter
 * and gives up at its checkpoints once a later run has begun.
 */
import type { Session, User } from '@supabase/supabase-js';
import type { StoreApi } from 'zustand';

import { findUnfinishedDeletion, hasAccountDeletion } from '@/lib/account/accountDeletion';
import { SIGNED_OUT } from '@/lib/account/accountState';
import {
  isBackendSessionReauthenticationRequired,
  shouldPreserveBackendOfflineData,
  supabase,
  withExplicitBackendSignOut,
} from '@/lib/backend/client';
import { isTokenRefused } from '@/lib/backend/refusals';
import { PHONE_AUTH_REQUIRED } from '@/lib/config/settings';

import {
  clearProfileCache,
  dropVerifiedCache,
  heldAccount,
  loadVerifiedCache,
  markCacheOwner,
  offlineState,
  readOwnerMarker,
  trustedOwner,
  type VerifiedAccount,
} from './authCache';
import { authRuns } from './authRuns';
import type { AuthStore } from './authActions';
import { ACCOUNT_DELETED } from './closeAccount';

export const SIGN_IN_AGAIN = 'Войдите по номеру телефона.';
const STORAGE_LOCKED = 'Разблокируйте телефон и повторите вход.';
export const CANNOT_CHECK = 'Нет связи. Подключитесь к интернету, чтобы проверить аккаунт.';
const PROFILE_FAILED = 'Не удалось загрузить профиль. Попробуйте ещё раз.';

/** The phone belongs to the user and was confirmed by the verification service. */
export function isPhoneVerified(user: Pick<User, 'phone' | 'phone_confirmed_at'>): boolean {
  // Eight to fifteen digits without a leading zero, the plus being optional: "79120000001" passes,
  // "0912000000" doesn't. A missing phone becomes an empty text and fails.
  return /^\+?[1-9][0-9]{7,14}$/.test(user.phone ?? '') && Boolean(user.phone_confirmed_at);
}

/**
 * Refused and unknown stay apart because the first signs the account out, while the second lets it
 * go on with what is held or cached.
 */
type Verdict = { kind: 'user'; user: User | null } | { kind: 'refused' } | { kind: 'unknown' };

async function askForUser(accessToken: string): Promise<Verdict> {
  try {
    const { data, error } = await supabase.auth.getUser(accessToken);
    if (!error) return { kind: 'user', user: data.user };
    return { kind: isTokenRefused(error) ? 'refused' : 'unknown' };
  } catch {
    return { kind: 'unknown' };
  }
}

/** Brings the store in line with a session of the backend client, or with having none. */
export function createReconcile({ getState, setState }: StoreApi<AuthStore>) {
  async function forgetUnlessPreserved(): Promise<void> {
    if (!shouldPreserveBackendOfflineData()) await clearProfileCache();
  }

  async function purge(accountId: string): Promise<void> {
    // Loaded on demand: few riders need it, and it reaches into every area.
    const { purgeAccountDevice } = await import('./accountPurge');
    await purgeAccountDevice(accountId);
  }

  // The notice is set before the slow purge, so the account disappears at once, and again after
  // it, since the store may have changed during the waits. The sign-out comes last and ends the
  // session of this device alone.
  async function closeDeletedAccount(accountId: string, overtaken: () => boolean): Promise<void> {
    setState({ ...SIGNED_OUT, authError: ACCOUNT_DELETED });
    await purge(accountId);
    if (overtaken()) return;
    await clearProfileCache();
    if (overtaken()) return;
    setState({ ...SIGNED_OUT, authError: ACCOUNT_DELETED });
    await withExplicitBackendSignOut(() => supabase.auth.signOut({ scope: 'local' }));
  }

  async function loadTrustedCache(accountId: string): Promise<VerifiedAccount | null> {
    const trusted = trustedOwner(await readOwnerMarker()) === accountId;
    return trusted ? loadVerifiedCache(accountId) : null;
  }

  return async function reconcileSession(session: Session | null): Promise<void> {
    authRuns.reconcile += 1;
    const generation = authRuns.reconcile;
    // If this run is number 4 and another starts during a wait, the counter reads 5 and this run
    // must write nothing more.
    const overtaken = () => authRuns.reconcile !== generation;

    const gone = await findUnfinishedDeletion();
    if (overtaken()) return;
    // Without a session the fallback equals the deleted account, so it is closed. With another
    // rider's session only the leftovers are purged, and that rider's check goes on.
    if (gone && (session?.user.id ?? gone) === gone) return closeDeletedAccount(gone, overtaken);
    if (gone) await purge(gone);
    if (overtaken()) return;

    if (!session) {
      const refused = isBackendSessionReauthenticationRequired();
      setState({ ...SIGNED_OUT, ...(refused && { authError: SIGN_IN_AGAIN }) });
      return forgetUnlessPreserved();
    }

    const accountId = session.user.id;
    let deleted: boolean;
    try {
      deleted = await hasAccountDeletion(accountId);
    } catch {
      // Unless the deletion record can be read, a deleted account can't be ruled out, so nobody is
      // admitted.
      if (!overtaken()) setState({ ...SIGNED_OUT, authError: STORAGE_LOCKED });
      return;
    }
    if (overtaken()) return;
    if (deleted) return closeDeletedAccount(accountId, overtaken);

    // Another account's data must not show during the check. The same account keeps its state,
    // which may be needed below if the server can't be reached.
    if (getState().userId !== accountId) {
      setState({ ...SIGNED_OUT, userId: accountId, loading: true });
    }
    const cached = await loadTrustedCache(accountId);
    const verdict = await askForUser(session.access_token);
    if (overtaken()) return;

    if (verdict.kind === 'refused') {
      setState(SIGNED_OUT);
      await markCacheOwner(accountId, 'refused', generation);
      return forgetUnlessPreserved();
    }
    if (verdict.kind === 'unknown') {
      const unchecked = { ...SIGNED_OUT, userId: accountId, authError: CANNOT_CHECK };
      // The store is read after the wait, and what it holds goes before the copy loaded earlier.
      const known = heldAccount(getState(), accountId) ?? cached;
      setState(known ? offlineState(known) : unchecked);
      return;
    }
    const { user } = verdict;
    // An answer without a user ends here too.
    if (user?.id !== accountId) {
      setState(SIGNED_OUT);
      return forgetUnlessPreserved();
    }

    const verified = isPhoneVerified(user);
    await markCacheOwner(accountId, verified ? 'verified' : 'unverified', generation);
    if (overtaken()) return;
    // An unconfirmed phone is admitted where the settings don't require one, but phoneVerified
    // stays false.
    const admitted = verified || !PHONE_AUTH_REQUIRED;
    const known = admitted ? (heldAccount(getState(), accountId) ?? cached) : null;
    setState({
      userId: accountId,
      phoneVerified: verified,
      verifiedPhone: verified ? (user.phone ?? null) : null,
      profile: known?.profile ?? null,
      motorcycles: known?.motorcycles ?? [],
      authError: null,
      loading: false,
    });
    if (!admitted) return dropVerifiedCache();
    try {
      await getState().fetchProfile();
    } catch {
      if (overtaken()) return;
      // A failed fetch is reported only when there is no profile to show.
      setState({ loading: false, authError: getState().profile ? null : PROFILE_FAILED });
    }
  };
}
