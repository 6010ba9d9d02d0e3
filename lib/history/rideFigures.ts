import type { LocalSession } from '@/lib/db/localSession';

/*
 * The figures of a finished ride and how riders read them. A figure that was never measured, or
 * that can't be true, is a dash.
 */

const UNKNOWN = '—';

type Figure = number | null | undefined;

export interface RideSpeeds {
  /** Kilometres an hour; null when unknown. */
  average: number | null;
  maximum: number | null;
}

export function isFigure(value: Figure): value is number {
  return Number.isFinite(value) && value! >= 0;
}

/**
 * The average rests on the recorded distance and time where both are known, so that the three
 * figures always agree. `trackMaximum` stands in for a ride that has no stored maximum.
 */
export function rideResultSpeeds(
  ride: Partial<Pick<LocalSession, 'durationSec' | 'distanceM' | 'avgSpeedKmh' | 'maxSpeedKmh'>>,
  trackMaximum?: number | null,
): RideSpeeds {
  const { durationSec, distanceM } = ride;
  const isTimed = isFigure(durationSec) && durationSec > 0 && isFigure(distanceM);
  const average = isTimed ? (distanceM / durationSec) * 3.6 : ride.avgSpeedKmh;
  const maximum = [ride.maxSpeedKmh, trackMaximum].find(isFigure);
  return { average: isFigure(average) ? average : null, maximum: maximum ?? null };
}

/** "1 ч 2 мин 5 с"; hours are the largest unit. */
export function formatRideDuration(seconds: Figure): string {
  if (!isFigure(seconds)) return UNKNOWN;
  const total = Math.round(seconds);
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor(total / 60) % 60;
  const rest = `${total % 60} с`;
  if (hours > 0) return `${hours} ч ${minutes} мин ${rest}`;
  return minutes > 0 ? `${minutes} мин ${rest}` : rest;
}

/** "840 м", "12,4 км". */
export function formatRideDistance(metres: Figure): string {
  if (!isFigure(metres)) return UNKNOWN;
  if (metres < 1000) return `${Math.round(metres)} м`;
  return `${(metres / 1000).toFixed(1).replace('.', ',')} км`;
}

/** "1 234,5": totals and targets, with at most one decimal. */
export function formatFigure(value: number): string {
  return value.toLocaleString('ru-RU', { maximumFractionDigits: 1 });
}

export function formatRideSpeed(kmh: Figure): string {
  return isFigure(kmh) ? `${Math.round(kmh)} км/ч` : UNKNOWN;
}
