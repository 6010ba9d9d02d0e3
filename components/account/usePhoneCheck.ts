import { useState } from 'react';

import { ownWords } from '@/lib/backend/failureText';
import { PhoneAuthError, type PhoneAttempt } from '@/lib/signIn/phoneAuth';
import { serverTime } from '@/lib/time/serverTime';

import { useSecondsUntil } from './useSecondsUntil';

/** What each screen with a phone check shows: the number, the running check, and what went wrong. */
export function usePhoneCheck(firstPhone: string) {
  const [phone, setPhone] = useState(firstPhone);
  const [attempt, setAttempt] = useState<PhoneAttempt | null>(null);
  /** Empty when there is none. */
  const [error, setError] = useState('');
  const [retryAt, setRetryAt] = useState(0);
  return {
    phone,
    setPhone,
    attempt,
    setAttempt,
    /** A check that has begun, now or before a restart, goes with its own number. */
    show(begun: PhoneAttempt) {
      setAttempt(begun);
      setPhone(begun.phone);
      setRetryAt(0);
    },
    error,
    setError,
    fail(failure: unknown, otherwise: string) {
      setError(ownWords(failure, otherwise));
      if (failure instanceof PhoneAuthError) setRetryAt(serverTime() + failure.retryAfter * 1000);
    },
    secondsLeft: useSecondsUntil(attempt ? Date.parse(attempt.expires_at) : 0),
    retrySeconds: useSecondsUntil(retryAt),
  };
}
