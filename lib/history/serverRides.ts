import { supabase } from '@/lib/backend/client';
import type { LocalSession, SessionType } from '@/lib/db/localSession';
import { parseRecordingContext } from '@/lib/db/recordingContext';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { waitAtMost, type Checked } from './historyAccess';
import { validStartPoint, type StartPoint } from './startPoint';

/*
 * The account's uploaded rides. Rides that are still on their way up have another status and stay
 * out.
 */

export const GPS_POINTS_PAGE_SIZE = 500;

const PAGES_AT_ONCE = 4;

/** Servers cut long answers short without a word; so many rows any of them gives. */
const MOST_ROWS = 500;

const ANSWER_MS = 10_000;

/** A ride in a list. */
export interface HistoryEntry extends LocalSession {
  /** The ride's first GPS point that lies on the map. */
  startPoint: StartPoint | null;
}

interface SessionRow {
  id: string;
  profile_id: string;
  recording_context: unknown;
  motorcycle_id: string | null;
  type: SessionType;
  started_at: string;
  finished_at: string | null;
  duration_sec: number | null;
  distance_m: number | null;
  max_speed_kmh: number | null;
  avg_speed_kmh: number | null;
  elevation_gain_m: number | null;
  track_points?: { lat: number; lng: number }[];
}

interface PointRow {
  recorded_at: string;
  lat: number;
  lng: number;
  alt: number | null;
  speed_kmh: number | null;
  bearing: number | null;
  accuracy: number | null;
  segment_start: boolean | null;
}

function toLocalSession(row: SessionRow): HistoryEntry {
  const first = row.track_points?.[0];
  const startPoint = first ? { latitude: first.lat, longitude: first.lng } : null;
  return {
    id: row.id,
    ownerId: row.profile_id,
    recordingContext: parseRecordingContext(row.recording_context),
    motorcycleId: row.motorcycle_id,
    type: row.type,
    startedAt: row.started_at,
    finishedAt: row.finished_at,
    durationSec: row.duration_sec,
    distanceM: row.distance_m,
    maxSpeedKmh: row.max_speed_kmh,
    avgSpeedKmh: row.avg_speed_kmh,
    elevationGainM: row.elevation_gain_m,
    synced: true,
    startPoint: validStartPoint(startPoint) ? startPoint : null,
  };
}

function toPoint(row: PointRow): TrackPoint {
  return {
    lat: row.lat,
    lng: row.lng,
    alt: row.alt ?? 0,
    speed: row.speed_kmh ?? 0,
    bearing: row.bearing ?? 0,
    accuracy: row.accuracy ?? 0,
    timestamp: Date.parse(row.recorded_at),
    ...(row.segment_start === true && { segmentStart: true }),
  };
}

interface Answer {
  data: unknown;
  error: unknown;
}

/** The data of an answer that arrives in time and is no refusal. */
export async function answerTo<Given extends Answer>(
  request: PromiseLike<Given>,
  checked: Checked,
): Promise<Extract<Given, { error: null }>['data']> {
  const { data, error } = await checked(waitAtMost(ANSWER_MS, request));
  if (error) throw error;
  return data;
}

/** The account's finished rides, whatever else is asked about them. */
export function selectFinishedRides<Columns extends string>(accountId: string, columns: Columns) {
  return supabase
    .from('sessions')
    .select(columns)
    .eq('profile_id', accountId)
    .in('type', ['free', 'enduro'])
    .in('status', ['completed', 'invalid'])
    .retry(false);
}

/** That many rides from `offset` on, newest first, or fewer when there are no more. */
export async function readServerRides(
  accountId: string,
  offset: number,
  count: number,
  checked: Checked,
): Promise<HistoryEntry[]> {
  const rides: HistoryEntry[] = [];
  while (rides.length < count) {
    const asked = Math.min(count - rides.length, MOST_ROWS);
    const from = offset + rides.length;
    const rows = await answerTo(selectRides(accountId, from, from + asked - 1), checked);
    rides.push(...(rows as SessionRow[]).map(toLocalSession));
    if (rows.length < asked) break;
  }
  return rides;
}

function selectRides(accountId: string, from: number, to: number) {
  const points = { referencedTable: 'track_points' };
  return selectFinishedRides(accountId, '*,track_points(lat,lng)')
    .order('started_at', { ascending: false })
    .order('id', { ascending: false })
    .gte('track_points.lat', -90)
    .lte('track_points.lat', 90)
    .gte('track_points.lng', -180)
    .lte('track_points.lng', 180)
    .order('recorded_at', points)
    .order('id', points)
    .limit(1, points)
    .range(from, to);
}

/** The ride with its whole track, or null when the account has no such finished ride. */
export async function readServerRide(
  accountId: string,
  rideId: string,
  checked: Checked,
): Promise<{ session: HistoryEntry; points: TrackPoint[] } | null> {
  const ride = selectFinishedRides(accountId, '*').eq('id', rideId).maybeSingle();
  const row: SessionRow | null = await answerTo(ride, checked);
  if (!row) return null;
  const points: TrackPoint[] = [];
  let pages: PointRow[][] = [];
  do {
    // Most rides have few pages. A day's has dozens, too many to wait for one after the other.
    const count = points.length > GPS_POINTS_PAGE_SIZE ? PAGES_AT_ONCE : 1;
    const asked = Array.from({ length: count }, (_, page) =>
      answerTo(selectPoints(rideId, points.length + page * GPS_POINTS_PAGE_SIZE), checked),
    );
    pages = await Promise.all(asked);
    points.push(...pages.flat().map(toPoint));
  } while (pages.at(-1)?.length === GPS_POINTS_PAGE_SIZE);
  return { session: toLocalSession(row), points };
}

function selectPoints(rideId: string, offset: number) {
  return supabase
    .from('track_points')
    .select('*')
    .eq('session_id', rideId)
    .order('recorded_at')
    .order('id')
    .range(offset, offset + GPS_POINTS_PAGE_SIZE - 1);
}
