import { parseRecordingContext, type RecordingContext } from './recordingContext';

export type SessionType = 'free' | 'enduro';

/** One ride, whether it comes from this device or from the server. */
export interface LocalSession {
  id: string;
  ownerId: string | null;
  recordingContext: RecordingContext;
  motorcycleId: string | null;
  type: SessionType;
  /** ISO-8601. */
  startedAt: string;
  /** ISO-8601; null while the ride is unfinished. */
  finishedAt: string | null;
  durationSec: number | null;
  distanceM: number | null;
  maxSpeedKmh: number | null;
  avgSpeedKmh: number | null;
  elevationGainM: number | null;
  synced: boolean;
}

/** The active time of a ride is `elapsedSec` plus the time since `activeSince`, when that is set. */
interface RideClock {
  /** Null on rides from before the clock was stored. */
  elapsedSec: number | null;
  /** Epoch ms; null while paused and once finished. */
  activeSince: number | null;
  clockRevision: number;
}

/** A ride as this device stores it. */
export interface StoredSession extends LocalSession, RideClock {}

/** The figures that a finish writes. */
export interface RideSummary {
  durationSec: number;
  distanceM: number;
  maxSpeedKmh: number;
  avgSpeedKmh: number;
  elevationGainM: number;
}

/** A row of `local_sessions`. */
export interface SessionRow {
  id: string;
  owner_id: string | null;
  recording_context: string | null;
  motorcycle_id: string | null;
  elapsed_sec: number | null;
  active_since: number | null;
  clock_revision: number;
  type: SessionType;
  started_at: string;
  finished_at: string | null;
  duration_sec: number | null;
  distance_m: number | null;
  max_speed_kmh: number | null;
  avg_speed_kmh: number | null;
  elevation_gain_m: number | null;
  synced: number;
}

export function sessionOf(row: SessionRow): StoredSession {
  return {
    id: row.id,
    ownerId: row.owner_id,
    recordingContext: parseRecordingContext(row.recording_context),
    motorcycleId: row.motorcycle_id,
    elapsedSec: row.elapsed_sec,
    activeSince: row.active_since,
    clockRevision: row.clock_revision,
    type: row.type,
    startedAt: row.started_at,
    finishedAt: row.finished_at,
    durationSec: row.duration_sec,
    distanceM: row.distance_m,
    maxSpeedKmh: row.max_speed_kmh,
    avgSpeedKmh: row.avg_speed_kmh,
    elevationGainM: row.elevation_gain_m,
    synced: row.synced === 1,
  };
}
