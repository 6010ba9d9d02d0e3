import type { StoreApi } from 'zustand';

import { supabase } from '@/lib/backend/client';
import { PHONE_AUTH_REQUIRED } from '@/lib/config/settings';
import { assertPublicFields } from '@/lib/publicText/publicTextPolicy';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import {
  parseMotorcycle,
  parseMotorcycles,
  parseProfile,
  PROFILE_COLUMNS,
} from '@/lib/account/profile';

import { saveProfileCache } from './authCache';
import { authRuns } from './authRuns';
import type { AuthActions, AuthStore } from './authActions';

const PROFILE_UNAVAILABLE = 'Не удалось загрузить профиль. Проверьте соединение и повторите.';

type ProfileActions = Pick<
  AuthActions,
  'fetchProfile' | 'updateProfile' | 'fetchMotorcycles' | 'addMotorcycle'
>;

/** Reads and writes of the rider's own profile and motorcycles. */
export function createProfileActions({ getState, setState }: StoreApi<AuthStore>): ProfileActions {
  /** The signed-in rider, with a test for after each wait; null when there is no one to work for. */
  function captureRider() {
    const generation = authRuns.reconcile;
    const { userId, phoneVerified } = getState();
    if (!userId || (PHONE_AUTH_REQUIRED && !phoneVerified)) return null;
    const isCurrent = () => {
      const state = getState();
      return (
        authRuns.reconcile === generation &&
        state.userId === userId &&
        (state.phoneVerified || !PHONE_AUTH_REQUIRED)
      );
    };
    return { userId, isCurrent };
  }

  function captureLoadedRider() {
    const rider = captureRider();
    return rider && getState().profile?.id === rider.userId ? rider : null;
  }

  async function saveCache(): Promise<void> {
    const { profile, motorcycles } = getState();
    if (profile) await saveProfileCache(getState, profile, motorcycles);
  }

  return {
    async fetchProfile() {
      const rider = captureRider();
      if (!rider) return;
      const { data, error } = await supabase
        .from('profiles')
        .select(PROFILE_COLUMNS)
        .eq('id', rider.userId)
        .single();
      const identity = getSocialAuthIdentity();
      if (!rider.isCurrent() || (identity !== undefined && identity !== rider.userId)) return;
      const profile = error ? null : parseProfile(data);
      if (!profile) {
        setState({ loading: false, authError: getState().profile ? null : PROFILE_UNAVAILABLE });
        return;
      }
      setState({ profile, authError: null, loading: false });
      await getState().fetchMotorcycles(false);
      if (rider.isCurrent()) await saveCache();
    },

    async updateProfile(fields) {
      assertPublicFields('profiles', fields);
      const rider = captureLoadedRider();
      if (!rider) return;
      const { data, error } = await supabase
        .from('profiles')
        .update(fields)
        .eq('id', rider.userId)
        .select(PROFILE_COLUMNS)
        .single();
      if (error) throw error;
      const profile = parseProfile(data);
      if (!profile || !rider.isCurrent()) return;
      setState({ profile });
      await saveCache();
    },

    async fetchMotorcycles(keepInCache = true) {
      const rider = captureLoadedRider();
      if (!rider) return;
      const { data, error } = await supabase
        .from('motorcycles')
        .select('*')
        .eq('profile_id', rider.userId)
        .order('created_at', { ascending: false });
      if (error || !rider.isCurrent()) return;
      setState({ motorcycles: parseMotorcycles(data) });
      if (keepInCache) await saveCache();
    },

    async addMotorcycle(fields) {
      assertPublicFields('motorcycles', fields);
      const rider = captureLoadedRider();
      if (!rider) return;
      const { data, error } = await supabase
        .from('motorcycles')
        .insert({ ...fields, profile_id: rider.userId })
        .select()
        .single();
      if (error) throw error;
      const motorcycle = parseMotorcycle(data);
      if (!motorcycle || !rider.isCurrent()) return;
      setState({ motorcycles: [motorcycle, ...getState().motorcycles] });
    },
  };
}
