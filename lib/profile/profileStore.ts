import { create } from 'zustand';

import { asAccount } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { checkedBy, type Checked } from '@/lib/account/checkedBy';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { profileRequest } from '@/lib/account/profileRequest';
import { hasRideAccess, whileRideAccess } from '@/lib/account/rideAccess';
import { cacheAchievements, readCachedAchievements } from '@/lib/achievements/achievementCache';
import {
  parseAchievementSnapshot,
  type AchievementSnapshot,
  type AchievementTier,
} from '@/lib/achievements/achievementSnapshot';
import { fieldsOf, listOf } from '@/lib/backend/record';
import { excludeDeletedSessions } from '@/lib/db/deletions';
import { checkAndAwardBadges } from '@/lib/db/rideRewards';
import { selectFinishedRides } from '@/lib/history/serverRides';
import {
  getMergedSessionHistory,
  SESSION_HISTORY_PAGE_SIZE,
  type HistoryEntry,
} from '@/lib/history/sessionHistory';

interface RideTotals {
  totalSessions: number;
  totalDistanceKm: number;
  totalHours: number;
}

/** What the profile tab shows of an account: its achievements and its newest rides. */
interface ProfileState {
  achievementSnapshot: AchievementSnapshot | null;
  achievementOwner: string | null;
  achievementsLoading: boolean;
  achievementsError: boolean;
  /** What is shown was saved earlier: the server hasn't confirmed it. */
  achievementsOffline: boolean;
  /** All tiers of the snapshot, series by series. */
  badges: AchievementTier[];
  /** Newest first. */
  recentSessions: HistoryEntry[];
  historyOwner: string | null;
  historyLoading: boolean;
  /** A load for this owner has succeeded, so an empty list means that there are no rides. */
  historyLoaded: boolean;
  historyError: boolean;
  hasMoreHistory: boolean;
  historyLimit: number;
  stats: RideTotals;
  statsError: boolean;
  loading: boolean;

  fetchStats(profileId: string): Promise<void>;
  fetchBadges(profileId: string): Promise<void>;
  fetchRecentSessions(): Promise<void>;
  loadMoreSessions(): Promise<void>;
}

export const EMPTY_ACHIEVEMENTS = {
  badges: [],
  achievementSnapshot: null,
  achievementOwner: null,
  achievementsLoading: false,
  achievementsError: false,
  achievementsOffline: false,
} satisfies Partial<ProfileState>;

/**
 * Nothing of the previous rider may stay on the profile of the next one. The history keeps its
 * owner: the next rider's first load sees by it that all else must begin anew.
 */
export const EMPTY_PROFILE = {
  ...EMPTY_ACHIEVEMENTS,
  recentSessions: [],
  hasMoreHistory: false,
  historyLimit: SESSION_HISTORY_PAGE_SIZE,
  stats: { totalSessions: 0, totalDistanceKm: 0, totalHours: 0 },
  statsError: false,
  loading: false,
} satisfies Partial<ProfileState>;

/**
 * Begins loads of one kind. Each tells whether it may still write: until a newer one begins, or
 * the account changes.
 */
function createLoads(): (accountId: string) => () => boolean {
  let newest = 0;
  return (accountId) => {
    newest += 1;
    const load = newest;
    const isAllowed = whileRideAccess(accountId);
    return () => load === newest && isAllowed();
  };
}

const beginAchievements = createLoads();
const beginHistory = createLoads();
const beginStats = createLoads();

const oneDecimal = (value: number) => Math.round(value * 10) / 10;

function totalsOf(rows: unknown): RideTotals {
  const rides = listOf(fieldsOf)(rows);
  const sum = (column: string) =>
    rides.reduce((total, ride) => total + (Number(ride[column]) || 0), 0);
  return {
    totalSessions: rides.length,
    totalDistanceKm: oneDecimal(sum('distance_m') / 1000),
    totalHours: oneDecimal(sum('duration_sec') / 3600),
  };
}

/** Has the server award what is due, then reads where the rider stands. */
async function readAchievements(profileId: string, checked: Checked): Promise<unknown> {
  await checked(checkAndAwardBadges(profileId));
  const rider = { target_profile_id: profileId };
  const keep = (payload: unknown) => payload;
  return checked(callBackend('get_profile_achievements', rider, keep, { owner: profileId }));
}

export const useProfileStore = create<ProfileState>()((set, get) => ({
  ...EMPTY_PROFILE,
  historyOwner: null,
  historyLoading: false,
  historyLoaded: false,
  historyError: false,

  async fetchStats(profileId) {
    const isCurrent = beginStats(profileId);
    if (!isCurrent()) return;
    try {
      const rides = selectFinishedRides(profileId, 'duration_sec,distance_m');
      const stats = await asAccount(rides, totalsOf, { owner: profileId });
      if (!isCurrent()) return;
      set({ stats, statsError: false });
    } catch (error) {
      console.error('[Profile] Ошибка загрузки статистики:', error);
      if (isCurrent()) set({ statsError: true });
    }
  },

  async fetchBadges(profileId) {
    if (!hasRideAccess(profileId)) return;
    const isCurrent = beginAchievements(profileId);
    if (get().achievementOwner !== profileId) set(EMPTY_ACHIEVEMENTS);
    set({ achievementOwner: profileId, achievementsLoading: true, achievementsError: false });

    const show = (snapshot: AchievementSnapshot, achievementsOffline: boolean) =>
      set({
        achievementSnapshot: snapshot,
        badges: snapshot.series.flatMap(({ tiers }) => tiers),
        achievementsOffline,
      });
    try {
      await profileRequest(async (guard) => {
        const checked = checkedBy(guard, () => {
          if (!isCurrent()) throw new Error('achievements_superseded');
        });
        if (!get().achievementSnapshot) {
          const saved = await checked(readCachedAchievements(profileId));
          if (saved) show(saved, true);
        }
        const payload = await readAchievements(profileId, checked);
        show(parseAchievementSnapshot(payload), false);
        await cacheAchievements(profileId, payload);
      });
    } catch (error) {
      if (!isCurrent()) return;
      console.warn('[Achievements] Не удалось обновить достижения:', error);
      set({ achievementsError: true, achievementsOffline: get().achievementSnapshot !== null });
    }
    if (isCurrent()) set({ achievementsLoading: false });
  },

  async fetchRecentSessions() {
    const accountId = getSocialAuthIdentity();
    const isCurrent = beginHistory(accountId ?? '');
    if (!accountId || !isCurrent()) {
      set({
        recentSessions: [],
        historyOwner: null,
        historyLoading: false,
        historyLoaded: false,
        historyError: false,
      });
      return;
    }
    if (get().historyOwner !== accountId) {
      set({
        recentSessions: [],
        historyLoaded: false,
        hasMoreHistory: false,
        historyLimit: SESSION_HISTORY_PAGE_SIZE,
      });
    }
    set({ historyOwner: accountId, historyLoading: true, historyError: false });
    try {
      // A ride that was deleted since leaves at once, however long the server takes.
      const left = await excludeDeletedSessions(accountId, get().recentSessions);
      if (isCurrent() && left.length < get().recentSessions.length) set({ recentSessions: left });
      const { sessions, hasMore } = await profileRequest((guard) =>
        getMergedSessionHistory(accountId, get().historyLimit, guard, (saved) => {
          // What is on show already is at least as new.
          if (isCurrent() && get().recentSessions.length === 0) {
            set({ recentSessions: saved.sessions });
          }
        }),
      );
      if (isCurrent()) {
        set({ recentSessions: sessions, hasMoreHistory: hasMore, historyLoaded: true });
      }
    } catch (error) {
      console.error('[Profile] Ошибка загрузки сессий:', error);
      if (isCurrent()) set({ historyError: true });
    }
    if (isCurrent()) set({ historyLoading: false });
  },

  async loadMoreSessions() {
    set({ historyLimit: get().historyLimit + SESSION_HISTORY_PAGE_SIZE });
    await get().fetchRecentSessions();
  },
}));
