import type { TrackPoint } from '@/lib/track/trackPoint';

export type PointListener = (point: TrackPoint) => void;

/** Who holds GPS. Every start makes a new hold: by that, late fixes of the old one show. */
export interface GpsHold {
  /** The ride itself, unless its start named somebody else. */
  owner: string;
  sessionId: string | null;
  /** Null while GPS is being stopped. */
  onPoint: PointListener | null;
}

/** Of this run of the app. The ride that is marked in the database outlives it. */
export const gps: { hold: GpsHold | null } = { hold: null };

/** Whether GPS works for that ride in this run of the app. */
export function isGpsOn(sessionId: string): boolean {
  return gps.hold?.owner === sessionId && gps.hold.onPoint !== null;
}
