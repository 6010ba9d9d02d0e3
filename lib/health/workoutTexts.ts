/*
 * Turns the raw numbers and ISO times of a health workout into Russian text, and recognises a
 * workout that two apps have both recorded. The functions share no state, and dates come out in
 * the device's own time zone.
 */
import type { HealthWorkout } from './workouts';

/** By the health store's numbers. */
const ACTIVITIES: Record<number, string> = {
  13: 'Велосипед',
  20: 'Функциональная тренировка',
  24: 'Пеший поход',
  37: 'Бег',
  46: 'Плавание',
  50: 'Силовая тренировка',
  52: 'Ходьба',
  57: 'Йога',
  63: 'Интервальная тренировка',
  3000: 'Другая тренировка',
};

export function activityLabel(activityType: number): string {
  return ACTIVITIES[activityType] ?? 'Тренировка';
}

/** "1 мая 2026 г. в 08:05". */
export function workoutDate(time: string): string {
  return new Date(time).toLocaleString('ru-RU', {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });
}

/** "01.05.2026". */
export function workoutDay(time: string): string {
  return new Date(time).toLocaleDateString('ru-RU');
}

export function workoutDuration(seconds: number): string {
  // Whole minutes are cut, not rounded: 3725 seconds are 62 minutes and read "1 ч 2 мин", while 45
  // seconds fall through to "45 сек".
  const minutes = Math.floor(seconds / 60);
  if (minutes >= 60) return `${Math.floor(minutes / 60)} ч ${minutes % 60} мин`;
  return minutes >= 1 ? `${minutes} мин` : `${Math.round(seconds)} сек`;
}

export function workoutDistance(meters: number | null): string {
  if (meters === null) return '—';
  return `${(meters / 1000).toLocaleString('ru-RU', { maximumFractionDigits: 2 })} км`;
}

const MINUTE_MS = 60_000;

/** Whether the same workout seems to be saved already, as another app has recorded it. */
export function similarWorkout(
  { id, startedAt, durationSec }: HealthWorkout,
  saved: readonly HealthWorkout[],
): boolean {
  // The workout itself is skipped by its id, so it can't match its own saved copy. Both limits are
  // inclusive, and an unreadable start gives NaN, which matches nothing.
  return saved.some(
    (other) =>
      other.id !== id &&
      Math.abs(Date.parse(other.startedAt) - Date.parse(startedAt)) <= MINUTE_MS &&
      Math.abs(other.durationSec - durationSec) <= 60,
  );
}
