/*
 * Fetches one rider's badges from the backend and passes the answer on only if it is an array in
 * which every entry is a well-formed earned badge.
 */
import { callBackend } from '@/lib/account/callBackend';
import type { Badge } from '@/lib/achievements/achievementSnapshot';

type EarnedBadge = Badge & { earned: true };

export function isEarnedBadge(value: unknown): value is EarnedBadge {
  const badge = (value ?? {}) as Record<keyof Badge, unknown>;
  return (
    [badge.id, badge.name, badge.description, badge.icon].every(
      (text) => typeof text === 'string',
    ) &&
    (badge.iconUrl == null || typeof badge.iconUrl === 'string') &&
    badge.earned === true &&
    (badge.earnedAt === null || typeof badge.earnedAt === 'string')
  );
}

function parseBadges(data: unknown): Badge[] {
  // One bad entry refuses the whole answer; an empty array passes.
  if (!Array.isArray(data) || !data.every(isEarnedBadge)) {
    throw new Error('Некорректный ответ наград');
  }
  return data;
}

/** What a rider has earned, for everyone who opens the rider's page. */
export function getRiderBadges(riderId: string): Promise<Badge[]> {
  return callBackend('rider_earned_badges', { p_id: riderId }, parseBadges);
}
