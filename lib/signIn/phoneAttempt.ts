import { secureStore } from '@/lib/platform/secureStore';
import { assumeClockLead, clockLead, serverTime } from '@/lib/time/serverTime';

import { PHONE_ATTEMPT_KEY } from './authActions';
import { parsePhoneAttempt, type PhoneAttempt } from './phoneAuthAnswers';

/*
 * The phone check that runs on the sign-in screen. The rider leaves the app to make the call, and
 * the system may end the app meanwhile: the check is kept until it is done with.
 */

interface StoredAttempt {
  /** Who was signed in when the check began; null for a fresh sign-in. */
  ownerUserId: string | null;
  attempt: PhoneAttempt;
  /** Without it, a phone whose clock runs ahead would find the check over after a restart. */
  clockLead?: number | null;
}

export function isAttemptExpired(attempt: PhoneAttempt): boolean {
  return Date.parse(attempt.expires_at) <= serverTime();
}

export async function keepPhoneAttempt(
  userId: string | null,
  attempt: PhoneAttempt,
): Promise<void> {
  const stored: StoredAttempt = { ownerUserId: userId, attempt, clockLead: clockLead() };
  await secureStore.setItem(PHONE_ATTEMPT_KEY, JSON.stringify(stored));
}

export async function forgetPhoneAttempt(): Promise<void> {
  await secureStore.removeItem(PHONE_ATTEMPT_KEY);
}

/** The check that still runs for this user. Any other is deleted; never fails. */
export async function restorePhoneAttempt(userId: string | null): Promise<PhoneAttempt | null> {
  try {
    const text = await secureStore.getItem(PHONE_ATTEMPT_KEY);
    if (text === null) return null;
    const stored = JSON.parse(text) as Partial<StoredAttempt> | null;
    const attempt = parsePhoneAttempt(stored?.attempt);
    if (typeof stored?.clockLead === 'number') assumeClockLead(stored.clockLead);
    if ((stored?.ownerUserId ?? null) === userId && !isAttemptExpired(attempt)) return attempt;
  } catch {
    // What can't be read is of no use to anyone.
  }
  await forgetPhoneAttempt().catch(() => {});
  return null;
}
