/*
 * Takes the sign-in screen from a typed number to a session in the auth store. A stored attempt is
 * restored for the current user, or `start` makes and keeps a new one; with an attempt set, an
 * effect polls until the call is verified, and `accept` hands the session over. The demo number
 * gets its session directly, without polling. Starting, calling, resetting, reloading and signing
 * out go through `runAction`, so they don't overlap.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { useAuthStore, type PhoneSession } from '@/lib/signIn/authStore';
import { pollInForeground } from '@/lib/account/foregroundPolling';
import {
  forgetPhoneAttempt,
  isAttemptExpired,
  keepPhoneAttempt,
  restorePhoneAttempt,
} from '@/lib/signIn/phoneAttempt';
import {
  normalizePhone,
  pollPhoneAuth,
  startDemoAuth,
  startPhoneAuth,
  type PhoneAttempt,
} from '@/lib/signIn/phoneAuth';
import { DEMO_PHONE } from '@/lib/config/settings';
import { dialNumber } from '@/lib/platform/links';
import { serverTime } from '@/lib/time/serverTime';

import { usePhoneCheck } from './usePhoneCheck';

const NO_CONNECTION = 'Нет соединения. Проверьте интернет и попробуйте ещё раз.';

/** Everything that the sign-in screen does; the screen itself only draws it. */
export function usePhoneSignIn() {
  const userId = useAuthStore((state) => state.userId);
  const phoneVerified = useAuthStore((state) => state.phoneVerified);
  const hasProfile = useAuthStore((state) => state.profile !== null);
  const storeError = useAuthStore((state) => state.authError);

  const check = usePhoneCheck('+7');
  const { phone, attempt, error, setAttempt, setError, secondsLeft, retrySeconds } = check;
  /** The user whose stored check has been looked at; undefined before the first look. */
  const [restoredFor, setRestoredFor] = useState<string | null | undefined>(undefined);
  const [busy, setBusy] = useState(false);
  const [finishing, setFinishing] = useState(false);
  // Counts the presses of `checkAgain`. The number itself isn't used; its change reruns the
  // polling effect for the same attempt.
  const [checks, setChecks] = useState(0);

  // Derived, not stored, so it is true in the very render in which `userId` changes. It is also
  // true before the first look, since undefined equals neither null nor an id.
  const restoring = restoredFor !== userId;
  const shown = useRef(false);
  // Refs, because they change at once: two presses before the next render would both still see
  // `busy` as false.
  const acting = useRef(false);
  const accepting = useRef(false);
  const request = useRef<AbortController | null>(null);

  useEffect(() => {
    // Set in the effect, not as the initial value: when React runs the cleanup and then the effect
    // again, the flag has to become true once more.
    shown.current = true;
    return () => {
      shown.current = false;
      request.current?.abort();
    };
  }, []);

  const showStored = useEffectEvent((stored: PhoneAttempt | null) => {
    if (stored) check.show(stored);
    else setAttempt(null);
    setError('');
  });
  // Another user makes the running request worthless, so it is aborted. `latest` drops a slow
  // restore of the previous user that ends after the newer one; otherwise that user's attempt
  // could appear here.
  useEffect(() => {
    let latest = true;
    request.current?.abort();
    void restorePhoneAttempt(userId).then((stored) => {
      if (!latest) return;
      showStored(stored);
      setRestoredFor(userId);
    });
    return () => {
      latest = false;
    };
  }, [userId]);

  /** One action at a time; its failure becomes the message on the screen. */
  const runAction = async (action: () => Promise<unknown>) => {
    // Also refuses while a verified session is being handed over, so signing out or resetting
    // can't cut into it. The press is dropped, not queued.
    if (acting.current || accepting.current) return;
    acting.current = true;
    setBusy(true);
    setError('');
    try {
      await action();
    } catch (failure) {
      check.fail(failure, NO_CONNECTION);
    }
    acting.current = false;
    if (shown.current) setBusy(false);
  };

  /** Hands a verified session to the store. The stored check goes only once that has worked. */
  const accept = async (session: PhoneSession, owner: string | null) => {
    accepting.current = true;
    setFinishing(true);
    // No catch here: a failure goes on to `runAction` or `ask`, which show it, and `finally` frees
    // the flags so that another try is possible.
    try {
      await useAuthStore.getState().acceptPhoneSession(session, owner);
      await forgetPhoneAttempt();
    } finally {
      accepting.current = false;
      if (shown.current) setFinishing(false);
    }
  };

  const start = () =>
    runAction(async () => {
      const controller = new AbortController();
      request.current = controller;
      // `userId` is the one from the render that created this action, compared with the store's
      // user of this moment. A sign-in or sign-out during the request therefore discards its
      // answer.
      const isCurrent = () =>
        shown.current && !controller.signal.aborted && useAuthStore.getState().userId === userId;
      if (normalizePhone(phone) === DEMO_PHONE) {
        const session = await startDemoAuth(phone, userId, controller.signal);
        if (isCurrent()) await accept(session, null);
        return;
      }
      const started = await startPhoneAuth(phone, userId, controller.signal);
      if (!isCurrent()) return;
      // Kept before it is shown, so that the attempt can be restored once the rider sees the
      // number to call.
      await keepPhoneAttempt(userId, started);
      if (!isCurrent()) return;
      check.show(started);
    });

  // Answers whether to poll again: yes while the call is pending or when the request was cut off,
  // no after expiry, success or a failure. After a failure the polling rests until `checkAgain`.
  const ask = useEffectEvent(
    async (held: PhoneAttempt, signal: AbortSignal, isCancelled: () => boolean) => {
      if (isAttemptExpired(held)) return false;
      const isDropped = () => isCancelled() || signal.aborted;
      try {
        const answer = await pollPhoneAuth(held, signal);
        if (isDropped() || answer.status === 'pending') return true;
        if (answer.status === 'expired') {
          // The server can end a check before its stated time. Moving the deadline to the present
          // brings `secondsLeft` to 0, and `expired` becomes true without a flag of its own.
          setAttempt({ ...held, expires_at: new Date(serverTime()).toISOString() });
          return false;
        }
        await accept(answer.session, userId);
        // Accepting can change `userId` or `phoneVerified`, which reruns the polling effect and
        // cancels this round; the attempt is then no longer this round's to clear.
        if (!isCancelled()) {
          setAttempt(null);
          setError('');
        }
        return false;
      } catch (failure) {
        if (isDropped()) return true;
        check.fail(failure, NO_CONNECTION);
        return false;
      }
    },
  );

  useEffect(() => {
    // While restoring, the attempt may still be that of the previous user, so it isn't polled.
    // With a verified phone there is nothing left to ask.
    if (!attempt || restoring || phoneVerified) return;
    let cancelled = false;
    const stop = pollInForeground((signal) => ask(attempt, signal, () => cancelled));
    return () => {
      cancelled = true;
      stop();
    };
  }, [attempt, restoring, checks, userId, phoneVerified]);

  return {
    phone,
    setPhone: check.setPhone,
    attempt,
    restoring,
    busy,
    finishing,
    signedIn: userId !== null,
    loadingProfile: phoneVerified && !hasProfile,
    error: error || storeError,
    /** The screen's own error, which offers to check again. */
    checkFailed: error !== '',
    expired: attempt !== null && secondsLeft === 0,
    secondsLeft,
    retrySeconds,
    isDemo: normalizePhone(phone) === DEMO_PHONE,
    start,
    call: () => runAction(async () => attempt && dialNumber(attempt.call_number.phone)),
    checkAgain: () => {
      setError('');
      setChecks((count) => count + 1);
    },
    // The stored attempt goes first. If that fails, the attempt also stays on the screen, together
    // with the message.
    reset: () =>
      runAction(async () => {
        await forgetPhoneAttempt();
        if (shown.current) setAttempt(null);
      }),
    reload: () => runAction(() => useAuthStore.getState().refreshAuth()),
    signOut: () => runAction(() => useAuthStore.getState().signOut()),
  };
}
