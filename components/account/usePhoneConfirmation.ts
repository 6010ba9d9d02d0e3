/*
 * Runs the phone check of a signed-in account: start it, store it, poll for the call, bind the
 * number and clean up. The controller in `work` stands for whatever is under way; a new start, a
 * cancel, an identity event, another `accountId` and unmounting abort it, and late answers are
 * dropped by testing its signal. A stored check is read first, and `start` does nothing until that
 * has ended. Setting `attempt` begins the polling, and clearing it ends it.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { pollInForeground } from '@/lib/account/foregroundPolling';
import { whileAccount } from '@/lib/account/accountGuard';
import { subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { isAttemptExpired } from '@/lib/signIn/phoneAttempt';
import { pollPhoneAuth, startPhoneAuth, type PhoneAttempt } from '@/lib/signIn/phoneAuth';
import { dialNumber } from '@/lib/platform/links';
import {
  clearPhoneConfirmation,
  finishPhoneVerification,
  readPhoneConfirmation,
  savePhoneConfirmation,
} from '@/lib/safety/phoneConfirmation';

import { usePhoneCheck } from './usePhoneCheck';

const EXPIRED = 'Время проверки истекло. Начните заново.';

/** Confirms a phone for an account that is signed in, by a call from that phone. */
export function usePhoneConfirmation(accountId: string, onConfirmed: () => void) {
  const check = usePhoneCheck('');
  const { phone, attempt, error, setAttempt, setError, secondsLeft, retrySeconds } = check;
  const [loaded, setLoaded] = useState(false);
  const [starting, setStarting] = useState(false);
  /** What is under way; replaced by whatever makes its answer worthless. */
  const work = useRef(new AbortController());

  /** Ends what is under way and answers a test for whether the next work still counts. */
  const begin = () => {
    work.current.abort();
    const controller = new AbortController();
    work.current = controller;
    const isSameAccount = whileAccount(accountId);
    return {
      signal: controller.signal,
      // The signal covers work that was cancelled or replaced; the second test covers a change of
      // account. Callers repeat this after an await, since either can happen while they wait.
      isCurrent: () => !controller.signal.aborted && isSameAccount(),
    };
  };

  // As effect events these see the latest render without being dependencies. `check.show` is a new
  // function on each render, and listing it would read the store again and again.
  const showStored = useEffectEvent(check.show);
  const showLost = useEffectEvent(() =>
    setError('Сохранённая проверка недоступна. Начните заново.'),
  );
  useEffect(() => {
    // Each run needs a fresh controller: the cleanup of the previous run aborted the old one, and
    // an aborted signal can't be reset.
    work.current = new AbortController();
    const { signal } = work.current;
    const whenCurrent = (apply: () => void) => () => {
      if (!signal.aborted) apply();
    };
    readPhoneConfirmation(accountId)
      .then((stored) => {
        if (stored && !signal.aborted) showStored(stored);
      })
      .catch(whenCurrent(showLost))
      .finally(whenCurrent(() => setLoaded(true)));
    const unsubscribe = subscribeSocialAuthIdentity(() => work.current.abort());
    return () => {
      unsubscribe();
      work.current.abort();
    };
  }, [accountId]);

  const start = async () => {
    if (starting || !loaded || retrySeconds > 0) return;
    const { signal, isCurrent } = begin();
    setStarting(true);
    setError('');
    try {
      const started = await startPhoneAuth(phone, accountId, signal);
      if (!isCurrent()) return;
      // Stored before it is shown, so a rider who leaves the app to call has a check that can be
      // read again. If storing fails, the check isn't shown and the failure becomes the message.
      await savePhoneConfirmation(accountId, started);
      if (isCurrent()) check.show(started);
    } catch (failure) {
      if (!isCurrent()) return;
      check.fail(failure, 'Не удалось начать проверку.');
    }
    // Work that has been replaced must leave this flag alone: `cancel` has already reset it, and a
    // newer start may have set it for itself.
    if (isCurrent()) setStarting(false);
  };

  const cancel = async () => {
    // Called only to abort. Without it, a start still waiting for its answer could show its check
    // after the cancel.
    begin();
    setAttempt(null);
    setStarting(false);
    setError('');
    try {
      await clearPhoneConfirmation(accountId);
    } catch {
      setError('Не удалось очистить сохранённую проверку.');
    }
  };

  const call = async () => {
    if (!attempt) return;
    try {
      await dialNumber(attempt.call_number.phone);
    } catch {
      setError('Не удалось открыть телефон. Наберите указанный номер вручную.');
    }
  };

  /** Answers whether to ask again: a failure doesn't end the check, only its time does. */
  const ask = useEffectEvent(
    async (held: PhoneAttempt, signal: AbortSignal, isCurrent: () => boolean) => {
      // Tested before the request, so a check whose time is over sends none and ends the polling.
      if (isAttemptExpired(held)) {
        setError(EXPIRED);
        return false;
      }
      try {
        const { status } = await pollPhoneAuth(held, signal);
        if (!isCurrent()) return false;
        // Both `expired` and `pending` lead to another round; the polling ends through the time
        // test above. `pending` also clears the message of an earlier failed round.
        if (status === 'expired') setError(EXPIRED);
        if (status === 'pending') setError('');
        if (status !== 'verified') return true;
        // The order matters: the stored check goes only after the phone is bound. If binding
        // fails, the attempt remains and the next round tries again.
        await finishPhoneVerification(accountId, held.phone);
        if (!isCurrent()) return false;
        await clearPhoneConfirmation(accountId);
        setAttempt(null);
        onConfirmed();
        return false;
      } catch (failure) {
        // `signal` belongs to this one request, `isCurrent` to the whole check. A request that was
        // cut off leaves no message, yet still asks for another round.
        if (isCurrent() && !signal.aborted) {
          check.fail(failure, 'Не удалось проверить звонок.');
        }
        return true;
      }
    },
  );

  useEffect(() => {
    if (!attempt) return;
    // Read once, when the attempt appears. Reading `work.current` later could give the controller
    // of newer work, and an old poll would then count as current.
    const { signal } = work.current;
    const isSameAccount = whileAccount(accountId);
    const isCurrent = () => !signal.aborted && isSameAccount();
    return pollInForeground((request) => ask(attempt, request, isCurrent));
  }, [accountId, attempt]);

  return {
    phone,
    setPhone: check.setPhone,
    attempt,
    loaded,
    starting,
    error,
    retrySeconds,
    secondsLeft,
    start,
    cancel,
    call,
  };
}
