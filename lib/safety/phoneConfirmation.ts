import { captureAccount } from '@/lib/account/accountGuard';
import { isAttemptExpired } from '@/lib/signIn/phoneAttempt';
import { parsePhoneAttempt, type PhoneAttempt } from '@/lib/signIn/phoneAuthAnswers';
import { normalizeAccountPhone, normalizePhone } from '@/lib/account/phoneNumber';
import { supabase } from '@/lib/backend/client';
import { secureStore } from '@/lib/platform/secureStore';

import { getChatState } from './chatSafety';

/** Where an account's running phone check is kept while the rider makes the call. */
export const phoneConfirmationKey = (accountId: string) => `chat.phone.${accountId}`;

/** Null when there is none or its time is over; fails when it can't be read. */
export async function readPhoneConfirmation(accountId: string): Promise<PhoneAttempt | null> {
  const raw = await secureStore.getItem(phoneConfirmationKey(accountId));
  if (raw === null) return null;
  const attempt = parsePhoneAttempt(JSON.parse(raw));
  return isAttemptExpired(attempt) ? null : attempt;
}

export function savePhoneConfirmation(accountId: string, attempt: PhoneAttempt): Promise<void> {
  return secureStore.setItem(phoneConfirmationKey(accountId), JSON.stringify(attempt));
}

export function clearPhoneConfirmation(accountId: string): Promise<void> {
  return secureStore.removeItem(phoneConfirmationKey(accountId));
}

/**
 * Makes sure after a call that both the account and the chat know the phone as confirmed. Fails
 * with a message for the rider.
 */
export async function finishPhoneVerification(accountId: string, phone: string): Promise<void> {
  const account = captureAccount(accountId, 'Аккаунт изменился.');
  const { data, error } = await supabase.auth.getUser();
  account.assertCurrent();
  const user = error ? null : data.user;
  const confirmed =
    user?.id === accountId &&
    Boolean(user.phone_confirmed_at) &&
    normalizeAccountPhone(user.phone ?? '') === normalizePhone(phone);
  if (!confirmed) {
    throw new Error('Телефон этого аккаунта ещё не подтверждён. Повторите проверку.');
  }
  const { phone_verified: verified } = await getChatState();
  if (!verified || !account.isCurrent()) {
    throw new Error('Не удалось подтвердить права аккаунта.');
  }
}
