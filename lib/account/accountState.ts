import { create } from 'zustand';

import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

import type { Profile } from './profile';

export interface AuthState {
  /** The user of the backend session that is worked on. */
  userId: string | null;
  phoneVerified: boolean;
  /** As the backend reports it: the "+" may be missing. */
  verifiedPhone: string | null;
  /** What the sign-in screen tells the rider. */
  authError: string | null;
  profile: Profile | null;
  /** Newest first. */
  motorcycles: Motorcycle[];
  /** An account is being checked; the startup screen shows. */
  loading: boolean;
  /** The first check has ended, or the cached account was accepted. */
  initialized: boolean;
}

export const SIGNED_OUT = {
  userId: null,
  phoneVerified: false,
  verifiedPhone: null,
  profile: null,
  motorcycles: [],
  loading: false,
} satisfies Partial<AuthState>;

const INITIAL_AUTH: AuthState = {
  ...SIGNED_OUT,
  authError: null,
  loading: true,
  initialized: false,
};

/**
 * What is known about the signed-in rider. `lib/signIn` adds the commands to the same store and
 * knows most areas; they read the state here, so that nothing imports in a circle.
 */
export const useAccountState = create<AuthState>()(() => INITIAL_AUTH);
