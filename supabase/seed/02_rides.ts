/*
 * Turns each outing up to now into a track and writes it in three steps: the sessions, their
 * points, then rewards and badges. The insert of the sessions decides what follows, since only the
 * ids that it returns get points and rewards. Rides and outings are parallel arrays, matched by
 * index, so neither may be filtered or sorted before the session rows are built.
 */
import type { Transaction } from '@electric-sql/pglite';

import {
  isRecordedStep,
  recordingElevationGain,
  recordingSegmentDistance,
} from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { createChance } from './rides/chance';
import { outingsUntil, type Outing } from './rides/habits';
import { rideOuting } from './rides/rideOuting';

/*
 * Months of rides up to the present moment, so that VELQ is alive whenever someone starts it. All
 * that chance decides is the same each time.
 */

const JUST_BACK_MS = 40 * 60_000;

/**
 * The timestamps in the track are milliseconds since startMs, not points in time.
 */
interface Ride {
  id: string;
  startMs: number;
  track: TrackPoint[];
}

/**
 * An outing without a start is placed by its end, 40 minutes before now: a track of 90 minutes
 * then begins 130 minutes ago. The id comes from the outing's number alone, so it is the same at
 * each planting.
 */
function rideOf(outing: Outing, nowMs: number): Ride {
  const track = rideOuting(outing, createChance(outing.number));
  return {
    id: `5eed0001-0000-4000-8000-${String(outing.number).padStart(12, '0')}`,
    startMs: outing.startMs ?? nowMs - JUST_BACK_MS - track.at(-1)!.timestamp,
    track,
  };
}

const timeAt = ({ startMs }: Ride, timestamp: number) =>
  new Date(startMs + timestamp).toISOString();

/**
 * Sums up the track as a session. The duration counts only recorded steps, so it can be shorter
 * than the time from start to finish. Metres per millisecond times 3600 are km/h: 20,000 m in
 * 3,600,000 ms give 20. The expected number of timestamps is the number of points, which is also
 * how many lines pointLines writes.
 */
function sessionRow(ride: Ride, { rider, way }: Outing) {
  const { id, track } = ride;
  let durationMs = 0;
  let distanceM = 0;
  for (let index = 1; index < track.length; index += 1) {
    const [a, b] = [track[index - 1]!, track[index]!];
    if (isRecordedStep(a, b)) durationMs += b.timestamp - a.timestamp;
    distanceM += recordingSegmentDistance(a, b);
  }
  return {
    id,
    profile_id: `5eed0000-0000-4000-8000-${String(rider).padStart(12, '0')}`,
    type: way.kind === 'loop' ? 'enduro' : 'free',
    started_at: timeAt(ride, 0),
    finished_at: timeAt(ride, track.at(-1)!.timestamp),
    duration_sec: Math.round(durationMs / 1000),
    distance_m: Math.round(distanceM),
    max_speed_kmh: Math.max(...track.map(({ speed }) => speed)),
    avg_speed_kmh: Number(((distanceM / durationMs) * 3600).toFixed(1)),
    elevation_gain_m: Math.round(recordingElevationGain(track)),
    sync_expected_timestamps: track.length,
  };
}

/**
 * One CSV line for each point, in the order of the columns that the copy in seed names. Numbers,
 * booleans and ISO times hold no commas, so nothing is quoted. Without its default, a missing
 * segmentStart would become an empty field, which copy reads as null.
 */
function pointLines(ride: Ride): string[] {
  return ride.track.map(
    ({ timestamp, lat, lng, alt, speed, bearing, accuracy, segmentStart = false }) =>
      [
        ride.id,
        timeAt(ride, timestamp),
        lat,
        lng,
        alt,
        speed,
        bearing,
        accuracy,
        segmentStart,
      ].join(),
  );
}

export async function seed(tx: Transaction): Promise<void> {
  // Read once, so that the list of outings and the ride that has just ended go by the same
  // present.
  const nowMs = Date.now();
  const outings = outingsUntil(nowMs);
  const rides = outings.map((outing) => rideOf(outing, nowMs));
  // Riders who were there before their seed have other ids, and no rides come to them.
  const { rows } = await tx.query<{ id: string }>(
    `insert into public.sessions (
       id, profile_id, motorcycle_id, type, started_at, finished_at, duration_sec, distance_m,
       max_speed_kmh, avg_speed_kmh, elevation_gain_m, status, sync_state, sync_expected_timestamps)
     select r.id, r.profile_id, m.id, r.type, r.started_at, r.finished_at, r.duration_sec, r.distance_m,
       r.max_speed_kmh, r.avg_speed_kmh, r.elevation_gain_m, 'completed', 'upload_complete',
       r.sync_expected_timestamps
     from json_populate_recordset(null::public.sessions, $1) r
     join public.profiles p on p.id = r.profile_id
     left join public.motorcycles m on m.profile_id = p.id and m.is_primary
     returning id`,
    [JSON.stringify(rides.map((ride, index) => sessionRow(ride, outings[index]!)))],
  );
  // The join with the profiles drops rides whose rider isn't there. A rider without a primary
  // motorcycle keeps the rides, with no motorcycle on them.
  const added = new Set(rows.map(({ id }) => id));
  const points = rides.filter(({ id }) => added.has(id)).flatMap(pointLines);
  // PGlite offers the blob from the options to copy as /dev/blob, so all the points go in with one
  // statement.
  await tx.query(
    `copy public.track_points (
       session_id, recorded_at, lat, lng, alt, speed_kmh, bearing, accuracy, segment_start)
     from '/dev/blob' (format csv)`,
    [],
    { blob: new Blob([points.join('\n')]) },
  );
  // As if each ride had been sent when it ended.
  await tx.query(
    `select private.reward_ride(id), private.award_badges(profile_id, finished_at)
     from public.sessions where id = any ($1) order by finished_at`,
    [[...added]],
  );
}
