import type { AuthState } from '@/lib/account/accountState';
import type { Profile } from '@/lib/account/profile';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

/** What phone verification hands over. */
export interface PhoneSession {
  access_token: string;
  refresh_token: string;
}

export type ProfileChanges = Partial<Omit<Profile, 'id' | 'created_at' | 'updated_at'>>;
export type NewMotorcycle = Pick<Motorcycle, 'brand' | 'model'> &
  Partial<Omit<Motorcycle, 'profile_id' | 'created_at'>>;

export interface AuthActions {
  /** The check at app start. Callers share one run. */
  initialize(): Promise<void>;
  /** Reads the backend session again. Its failures become `authError`. */
  refreshAuth(): Promise<void>;
  /**
   * Signs in with a verified phone. `expectedUser` is the store's user at the time when the
   * verification began, null for a fresh sign-in. Fails with a message for the rider.
   */
  acceptPhoneSession(session: PhoneSession, expectedUser: string | null): Promise<void>;
  /** With `expectedUser`: only if that account is still the store's. Fails with a message. */
  signOut(expectedUser?: string): Promise<void>;
  /** Loads the profile and the motorcycles. */
  fetchProfile(): Promise<void>;
  updateProfile(fields: ProfileChanges): Promise<void>;
  fetchMotorcycles(saveCache?: boolean): Promise<void>;
  addMotorcycle(fields: NewMotorcycle): Promise<void>;
}

export type AuthStore = AuthState & AuthActions;

/** The phone check that the sign-in screen keeps across restarts; a sign-out forgets it. */
export const PHONE_ATTEMPT_KEY = 'phone_auth_attempt_v1';
