import type { TrackPoint } from '@/lib/track/trackPoint';

export type PointListener = (point: TrackPoint) => void;

/** Who holds GPS. Every start makes a new hold: by that, late fixes of the old one show. */
export interface GpsHold {
  /** The ride itself, unless its start named somebody else. */
  owner: string;
  sessionId: string | null;
  /** Null while GPS is being stopped. */
  onPoint: PointListener | null;
  /** The ride stands still: fixes are only for others who follow it. */
  isPaused?: boolean;
}

/** Of this run of the app. The ride that is marked in the database outlives it. */
export const gps: { hold: GpsHold | null } = { hold: null };

/** Whether GPS works for that ride in this run of the app. */
export function isGpsOn(sessionId: string): boolean {
  return gps.hold?.owner === sessionId && gps.hold.onPoint !== null;
}

/** Known at once and for certain, unlike the clock in the database. The next start ends it. */
export function pauseGpsHold(sessionId: string): void {
  if (gps.hold?.owner === sessionId) gps.hold.isPaused = true;
}
