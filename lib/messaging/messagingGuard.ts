import {
  captureAccount,
  UNAUTHORIZED,
  whileAccount,
  type AccountGuard,
} from '@/lib/account/accountGuard';

import { messagingPurgeGeneration } from './messagesDatabase';

/** As `whileAccount`, but also over once the account's chats were deleted from this device. */
export function whileMessaging(accountId: string): () => boolean {
  const isSameAccount = whileAccount(accountId);
  const generation = messagingPurgeGeneration(accountId);
  return () => isSameAccount() && messagingPurgeGeneration(accountId) === generation;
}

/** The same for `captureAccount`; when nobody is signed in, it fails with "unauthorized". */
export function captureMessaging(expected?: string, refusal?: string): AccountGuard {
  captureAccount(undefined, UNAUTHORIZED);
  const account = captureAccount(expected, refusal);
  const isCurrent = whileMessaging(account.accountId);
  return {
    ...account,
    isCurrent,
    assertCurrent() {
      if (!isCurrent()) throw account.refused();
    },
  };
}
