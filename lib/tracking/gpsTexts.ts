import { getPointQualityIssue } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

/** An older fix says where the rider was, not where the rider is. */
export const GPS_STALE_MS = 15_000;

const POOR_ACCURACY_M = 30;

interface GpsPresentation {
  fresh: boolean;
  warning: string | null;
  /** Whole km/h; null when the fix can't tell. */
  speed: number | null;
  label: string;
}

function describe(point: TrackPoint | null, ageMs: number): Omit<GpsPresentation, 'fresh'> {
  if (!point) {
    return {
      warning: 'Ожидаем GPS. Выйдите на открытое место.',
      label: 'GPS · ожидание сигнала',
      speed: null,
    };
  }
  if (ageMs > GPS_STALE_MS) {
    return {
      warning: 'Сигнал GPS потерян. В треке возможен разрыв.',
      label: `Нет свежего GPS · ${Math.floor(ageMs / 1000)} с назад`,
      speed: null,
    };
  }
  const accuracy = Math.round(point.accuracy);
  if (point.accuracy > POOR_ACCURACY_M) {
    return {
      warning: `Слабая точность GPS ±${accuracy} м. Трек может быть неточным.`,
      label: `Слабая точность GPS ±${accuracy} м · точки сохраняются`,
      speed: null,
    };
  }
  const speed = getPointQualityIssue(point) ? null : Math.round(point.speed);
  return { warning: null, label: `GPS ±${accuracy} м`, speed };
}

/** What the recording screen says about GPS. A paused ride neither warns nor moves. */
export function gpsPresentation(
  point: TrackPoint | null,
  now: number,
  paused: boolean,
): GpsPresentation {
  const ageMs = point ? Math.max(0, now - point.timestamp) : Infinity;
  const text = describe(point, ageMs);
  return {
    ...text,
    ...(paused && { warning: null, speed: null }),
    fresh: ageMs <= GPS_STALE_MS,
  };
}

export function latestSosPoint(a: TrackPoint | null, b: TrackPoint | null): TrackPoint | null {
  return a && (!b || b.timestamp <= a.timestamp) ? a : b;
}

/** Tells the rider what an SOS will say about the place. */
export function sosPositionDescription(point: TrackPoint | null, now: number): string {
  if (!point) return 'Координаты недоступны. Сигнал будет отправлен без местоположения.';
  const age = Math.max(0, Math.floor((now - point.timestamp) / 1000));
  const isStale = age > GPS_STALE_MS / 1000;
  return (
    `${isStale ? 'Последняя известная' : 'Текущая'} позиция: ${age} с назад, ` +
    `точность ±${Math.round(point.accuracy)} м. ` +
    (isStale ? 'Вы уже могли переместиться. ' : '') +
    'Участники получат эти координаты.'
  );
}
