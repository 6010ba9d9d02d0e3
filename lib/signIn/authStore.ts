import type { StoreApi, UseBoundStore } from 'zustand';

import { useAccountState } from '@/lib/account/accountState';

import type { AuthStore } from './authActions';
import { createProfileActions } from './profileActions';
import { createSessionActions } from './sessionActions';

export type { AuthState } from '@/lib/account/accountState';
export type { Profile } from '@/lib/account/profile';
export type * from './authActions';
export { isPhoneVerified } from './sessionReconcile';

/** Who is signed in, whether the phone is verified, the profile and the motorcycles. */
export const useAuthStore = useAccountState as unknown as UseBoundStore<StoreApi<AuthStore>>;

useAuthStore.setState({
  ...createSessionActions(useAuthStore),
  ...createProfileActions(useAuthStore),
});
