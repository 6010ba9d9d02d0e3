import { create } from 'zustand';

import { INITIAL_AUTH, type AuthStore } from './authState';

export type * from './authState';
export type { EngineKind, Motorcycle, Profile } from './profile';

async function unavailable(): Promise<never> {
  throw new Error('Вход ещё не готов');
}

/** Who is signed in, whether the phone is verified, the profile and the motorcycles. */
export const useAuthStore = create<AuthStore>()(() => ({
  ...INITIAL_AUTH,
  initialize: unavailable,
  refreshAuth: unavailable,
  acceptPhoneSession: unavailable,
  signOut: unavailable,
  fetchProfile: unavailable,
  updateProfile: unavailable,
  fetchMotorcycles: unavailable,
  addMotorcycle: unavailable,
}));
