/*
 * Writes figures and period captions in Russian, taking the current year and month from wallTime.
 */
import type { ActivityPeriod } from '@/lib/history/activitySummary';
import { wallTime } from '@/lib/platform/clock';

/**
 * Keeps at most one decimal: 12.34 becomes 12,3 and 5 stays 5.
 */
export function formatFigure(value: number): string {
  return value.toLocaleString('ru-RU', { maximumFractionDigits: 1 });
}

export function periodCaption(period: ActivityPeriod): string {
  const now = new Date(wallTime());
  if (period === 'all') return 'Все записанные заезды';
  if (period === 'season') return `Сезон ${now.getFullYear()} · с 1 января`;
  return now.toLocaleDateString('ru-RU', { month: 'long', year: 'numeric' });
}
