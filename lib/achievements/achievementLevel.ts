import { XP_LEVELS, type RiderLevel } from '@/lib/config/riderLevels';

interface AchievementLevel {
  xp: number;
  current: RiderLevel;
  /** Null at the top. */
  next: RiderLevel | null;
  /** Points still needed for the next level. */
  remaining: number;
  /** The part of the way to the next level that is done, below 1 until the top is reached. */
  progress: number;
}

export function achievementLevel(points: number | null | undefined): AchievementLevel {
  const xp = Number.isFinite(points) ? Math.max(0, Math.floor(points!)) : 0;
  const index = Math.max(
    0,
    XP_LEVELS.findLastIndex(({ minXp }) => minXp <= xp),
  );
  const current = XP_LEVELS[index]!;
  const next = XP_LEVELS[index + 1];
  if (!next) return { xp, current, next: null, remaining: 0, progress: 1 };
  const progress = (xp - current.minXp) / (next.minXp - current.minXp);
  return { xp, current, next, remaining: next.minXp - xp, progress };
}
