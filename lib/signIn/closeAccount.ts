import { SIGNED_OUT, useAccountState } from '@/lib/account/accountState';

import { authRuns } from './authRuns';

export const ACCOUNT_DELETED = 'Удаление аккаунта принято. Доступ закрыт.';

/** Nobody works for the account any longer: for the purge, before it deletes anything. */
export function closeDeletedAccount(accountId: string): void {
  if (useAccountState.getState().userId !== accountId) return;
  authRuns.signIn += 1;
  authRuns.reconcile += 1;
  useAccountState.setState({ ...SIGNED_OUT, authError: ACCOUNT_DELETED });
}
