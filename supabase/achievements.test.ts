/*
 * Sends rides to a test backend through the upload functions and checks the results, streaks and
 * badges that come of them. Tests call ride to publish one, then read through readSeries and
 * earned with the rider's client, or through resultAt, which asks the database for a chosen moment
 * instead of now. The backend is shared, but each test starts with a new rider and so without
 * rides.
 */
import { parseAchievementSnapshot } from '@/lib/achievements/achievementSnapshot';
import type { LocalSession } from '@/lib/db/localSession';
import { randomUuid, sha256 } from '@/lib/platform/crypto';
import { buildUploadSnapshot } from '@/lib/sync/uploadSnapshot';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { trackPoint } from '@/test/trackPoints';

let backend: TestBackend;
let rider: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  rider = await backend.createRider();
});

/** Sends a ride as phones do; it is just long enough to count. */
async function ride(startedAt: string, changes: Partial<LocalSession> = {}): Promise<string> {
  // The ride counts from 600 seconds and 1000 metres on; with 599 or 999 it earns nothing, as a
  // test below shows. The duration is set apart from the finish, which is an hour after the start.
  const session: LocalSession = {
    id: randomUuid(),
    ownerId: rider.id,
    recordingContext: { kind: 'personal' },
    motorcycleId: null,
    type: 'enduro',
    startedAt: new Date(startedAt).toISOString(),
    finishedAt: new Date(Date.parse(startedAt) + 3_600_000).toISOString(),
    durationSec: 600,
    distanceM: 1000,
    maxSpeedKmh: 50,
    avgSpeedKmh: 20,
    elevationGainM: 0,
    synced: false,
    ...changes,
  };
  // A single point fits in one chunk, which is why only chunk 0 is sent.
  const track = [trackPoint({ timestamp: Date.parse(startedAt) })];
  const upload = await buildUploadSnapshot(session, track, randomUuid(), sha256);
  const owner = { p_expected_owner: rider.id, p_upload_id: upload.uploadId };
  // The manifest has to be announced before the chunk that belongs to it.
  await rider.client.rpc('session_upload_begin_v2', {
    ...owner,
    p_manifest_text: upload.manifestText,
    p_manifest_sha256: upload.manifestSha256,
  });
  const { data } = await rider.client.rpc('session_upload_put_chunk_v2', {
    ...owner,
    p_chunk_index: 0,
    p_payload_text: upload.chunks[0]!.payloadText,
    p_sha256: upload.chunks[0]!.sha256,
  });
  // The last chunk publishes the ride. Without this check a failed upload would look like a ride
  // that does not count.
  expect(data).toMatchObject({ status: 'published' });
  return session.id;
}

async function readSeries() {
  const { data } = await rider.client.rpc('get_profile_achievements', {
    target_profile_id: rider.id,
  });
  return parseAchievementSnapshot(data).series;
}

/**
 * The ids keep the order of the series and their tiers, so tests compare the order too.
 */
async function earned() {
  const tiers = (await readSeries()).flatMap((series) => series.tiers);
  return tiers.filter((tier) => tier.earned).map((tier) => tier.id);
}

/** Best and current result at a moment. */
async function resultAt(metric: string, time: string) {
  const { rows } = await backend.db.query<{ best: string; current: string }>(
    'select best, current from private.riding_results($1, $2) where metric = $3',
    [rider.id, time, metric],
  );
  // Without a row for the metric this gives NaN, which equals no expected number, so a misspelt
  // metric fails.
  return [Number(rows[0]?.best), Number(rows[0]?.current)];
}

test('a week begins at midnight in Moscow, and a streak lives until a whole one was missed', async () => {
  // Moscow is three hours ahead of UTC, so both rides fall on Sunday, 1 June, before midnight: one
  // day and one week.
  await ride('2025-06-01T20:58:00Z');
  await ride('2025-06-01T20:59:59Z');
  expect(await resultAt('streak_weeks', '2025-06-01T20:59:59Z')).toEqual([1, 1]);
  expect(await resultAt('weekly_days', '2025-06-01T20:59:59Z')).toEqual([1, 1]);

  // One second later it is Monday in Moscow, and a new week begins. With the ride on Tuesday it
  // has two days.
  await ride('2025-06-01T21:00:00Z');
  await ride('2025-06-03T09:00:00Z');
  expect(await resultAt('weekly_days', '2025-06-03T10:00:00Z')).toEqual([2, 2]);
  // The week from 9 to 15 June has no ride but still lasts one more second, so the streak of 2
  // lives. At 21:00 it is over, and only the best result stays.
  expect(await resultAt('streak_weeks', '2025-06-15T20:59:59Z')).toEqual([2, 2]);
  expect(await resultAt('streak_weeks', '2025-06-15T21:00:00Z')).toEqual([2, 0]);

  await ride('2025-06-16T09:00:00Z');
  expect(await resultAt('streak_weeks', '2025-06-16T10:00:00Z')).toEqual([2, 1]);
  // This is midnight on 1 July in Moscow. June had rides on the 1st, 2nd, 3rd and 16th, so the
  // best is 4 and the new month has 0.
  expect(await resultAt('monthly_days', '2025-06-30T21:00:00Z')).toEqual([4, 0]);
});

test('a badge comes with the ride that earns it, once, and stays when the ride is deleted', async () => {
  // One ride is a second too short and the next a metre, so each limit is tested alone.
  await ride('2025-06-01T09:00:00Z', { durationSec: 599 });
  await ride('2025-06-02T09:00:00Z', { distanceM: 999 });
  expect(await earned()).toEqual([]);

  // 70 km reach the tiers of 30 and 70 at once.
  const long = await ride('2025-06-03T09:00:00Z', { distanceM: 70_000, elevationGainM: 1000 });
  expect(await earned()).toEqual(['rides-1', 'climb-1', 'longest-30', 'longest-70']);
  const refresh = async () => {
    const answer = await rider.client.rpc('refresh_profile_badges', {
      target_profile_id: rider.id,
    });
    return answer.data;
  };
  // Taken before the deletion, to be compared at the end.
  const first = await refresh();
  await rider.client.rpc('delete_own_session', { p_session_id: long });
  // The value falls to 0 and not to the length of the short rides, which do not count here either.
  expect(await readSeries()).toEqual(
    expect.arrayContaining([expect.objectContaining({ id: 'longest', value: 0 })]),
  );
  await ride('2025-06-04T09:00:00Z', { distanceM: 71_000 });
  // The 71 km would earn the same tiers again, but the whole answer is unchanged: no badge was
  // lost, doubled or given anew.
  expect(await refresh()).toEqual(first);
});

test('nobody reads or refreshes the achievements of another rider', async () => {
  const other = await backend.createRider('Олег');
  // The request is signed by Oleg but names the other rider, and both functions must refuse it.
  for (const name of ['get_profile_achievements', 'refresh_profile_badges']) {
    const { error } = await other.client.rpc(name, { target_profile_id: rider.id });
    expect(error?.message).toBe('account_changed');
  }
});
