/*
 * Turns a stored session and a few optional choices into the Russian texts of the share picture.
 * Unknown figures never fail: distance becomes a dash, the date a fixed title, and duration and
 * speeds are left undefined. Free texts are shortened on the way, and terrain and place are joined
 * before they are broken into lines.
 */
import type { LocalSession } from '@/lib/db/localSession';
import {
  formatFigure,
  isFigure,
  rideResultSpeeds,
  type RideSpeeds,
} from '@/lib/history/rideFigures';

import type { ShareTerrain } from './shareCard';
import { shareText, shareTextLines } from './shareText';

/** All that is written on the picture of a ride. */
export interface ShareCardLabels {
  name: string;
  date: string;
  /** Kilometres, without the unit; a dash when unknown. */
  distance: string;
  /**
   * Missing when the seconds are unknown; a known time under a minute still gets a text.
   */
  duration?: string;
  /** km/h, without the unit. */
  average?: string;
  /** km/h, without the unit. */
  maximum?: string;
  /** Empty when there is none. */
  motorcycle: string;
  /** At most two lines. */
  location: string[];
  type: string;
}

interface ShareCardOptions {
  place?: string;
  terrain?: ShareTerrain;
  motorcycle?: string;
  speeds?: RideSpeeds;
}

function dateLabel(startedAt: string): string {
  const date = new Date(startedAt);
  if (Number.isNaN(date.getTime())) return 'Заезд VELQ';
  // The day is that of the device's time zone, so a ride started late in the evening in UTC can
  // carry the next date.
  return date.toLocaleDateString('ru-RU', { day: 'numeric', month: 'long', year: 'numeric' });
}

function distanceLabel(metres: number | null): string {
  if (!isFigure(metres)) return '—';
  return formatFigure(metres / 1000);
}

function durationLabel(seconds: number | null): string | undefined {
  if (!isFigure(seconds)) return undefined;
  // Rounded down before it is split: 3599 s give 59 minutes, and 3600 s give 1 hour 0 minutes.
  const minutes = Math.floor(seconds / 60);
  if (minutes === 0) return '< 1 мин';
  return minutes < 60 ? `${minutes} мин` : `${Math.floor(minutes / 60)} ч ${minutes % 60} мин`;
}

function speedLabel(kmh: number | null): string | undefined {
  return isFigure(kmh) ? String(Math.round(kmh)) : undefined;
}

export function shareCardLabels(
  ride: LocalSession,
  riderName: string,
  { place = '', terrain = '', motorcycle = '', speeds }: ShareCardOptions = {},
): ShareCardLabels {
  // Given speeds replace both values at once; an unknown one among them isn't filled in from the
  // session.
  const { average, maximum } = speeds ?? rideResultSpeeds(ride);
  // Empty parts are dropped first, so no separator is left over when only the terrain or only the
  // place is known.
  const location = [terrain, shareText(place, 72)].filter(Boolean).join(' · ');
  return {
    name: shareText(riderName, 36) || 'Райдер',
    date: dateLabel(ride.startedAt),
    distance: distanceLabel(ride.distanceM),
    duration: durationLabel(ride.durationSec),
    average: speedLabel(average),
    maximum: speedLabel(maximum),
    motorcycle: shareText(motorcycle, 42),
    location: shareTextLines(location),
    type: ride.type === 'enduro' ? 'ЭНДУРО' : 'МОЙ ЗАЕЗД',
  };
}
