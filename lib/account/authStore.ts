import { create } from 'zustand';

import { authRuns } from './authRuns';
import { INITIAL_AUTH, SIGNED_OUT, type AuthStore } from './authState';
import { createProfileActions } from './profileActions';
import { createSessionActions } from './sessionActions';
import { ACCOUNT_DELETED } from './sessionReconcile';

export type * from './authState';
export type { Profile } from './profile';
export { isPhoneVerified } from './sessionReconcile';

/** Who is signed in, whether the phone is verified, the profile and the motorcycles. */
export const useAuthStore = create<AuthStore>()((_set, _get, store) => ({
  ...INITIAL_AUTH,
  ...createSessionActions(store),
  ...createProfileActions(store),
}));

/** Nobody works for the account any longer: for the purge, before it deletes anything. */
export function closeDeletedAccount(accountId: string): void {
  if (useAuthStore.getState().userId !== accountId) return;
  authRuns.signIn += 1;
  authRuns.reconcile += 1;
  useAuthStore.setState({ ...SIGNED_OUT, authError: ACCOUNT_DELETED });
}
