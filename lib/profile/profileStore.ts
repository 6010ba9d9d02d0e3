import { create } from 'zustand';

export interface RideTotals {
  totalSessions: number;
  totalDistanceKm: number;
  totalHours: number;
}

/** What the profile tab shows of the current account. It isn't filled yet. */
export interface ProfileState {
  recentSessions: unknown[];
  badges: unknown[];
  achievementSnapshot: unknown;
  achievementOwner: string | null;
  achievementsLoading: boolean;
  achievementsError: boolean;
  achievementsOffline: boolean;
  statsError: boolean;
  hasMoreHistory: boolean;
  historyLimit: number;
  loading: boolean;
  stats: RideTotals;
}

/** Nothing of the previous rider may stay on the profile of the next one. */
export const EMPTY_PROFILE: ProfileState = {
  recentSessions: [],
  badges: [],
  achievementSnapshot: null,
  achievementOwner: null,
  achievementsLoading: false,
  achievementsError: false,
  achievementsOffline: false,
  statsError: false,
  hasMoreHistory: false,
  historyLimit: 20,
  loading: false,
  stats: { totalSessions: 0, totalDistanceKm: 0, totalHours: 0 },
};

export const useProfileStore = create<ProfileState>()(() => EMPTY_PROFILE);
