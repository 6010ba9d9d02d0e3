import { formatFigure } from '@/lib/history/rideFigures';

import type { AchievementUnit } from './achievementSnapshot';

/** They follow any number, whatever its grammar would ask for. */
export const UNIT_WORDS: Record<AchievementUnit, string> = {
  rides: 'заездов',
  km: 'км',
  hours: 'ч',
  days: 'дней',
  weeks: 'нед.',
};

const TIER_LABELS = ['бронза', 'серебро', 'золото'];

export function tierLabel(tierOrder: number): string {
  return TIER_LABELS[tierOrder - 1] ?? String(tierOrder);
}

/** Tenths without what binary fractions add: 10 − 9.7 are 3 of them, not 3.000000000000007. */
const tenths = (value: number) => Number((value * 10).toFixed(6));

/** Rounded down: a target never looks reached before it is. */
export function formatResult(value: number): string {
  return formatFigure(Math.floor(tenths(value)) / 10);
}

/** What is left to a target, rounded up; null when nothing is. */
export function formatRemaining(target: number, value: number): string | null {
  const left = Math.ceil(tenths(target - value));
  return left > 0 ? formatFigure(left / 10) : null;
}

export function formatPoints(points: number): string {
  return points.toLocaleString('ru-RU');
}

/** "5 июня". */
export function formatAsOf(time: string): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return 'без даты';
  return date.toLocaleDateString('ru-RU', { day: 'numeric', month: 'long' });
}
