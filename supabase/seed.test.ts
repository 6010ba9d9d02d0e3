/*
 * Examines a backend planted with the whole seed, by SQL and as a signed-in client, and then the
 * generators of the rides by themselves. The database tests share one backend and depend on their
 * order: the one that deletes the demo rider's account comes after those that need the rider. The
 * ride tests use no database. They take the outings up to a fixed moment and build each track with
 * a chance made from the outing's number, as the seed does.
 */
import { seed } from '@/backend/database/seed';
import { memoryFiles } from '@/backend/storage/files';
import { achievementLevel } from '@/lib/achievements/achievementLevel';
import { randomUuid } from '@/lib/platform/crypto';
import { getPointQualityIssue, getSegmentQualityIssue } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { readShapes, type SourceShape } from '@/scripts/buildBasemap/source';
import { startTestBackend, type TestBackend } from '@/test/backend';

import { createChance } from './seed/rides/chance';
import { outingsUntil } from './seed/rides/habits';
import { rideOuting } from './seed/rides/rideOuting';

const DEMO = '5eed0000-0000-4000-8000-000000000001';

let backend: TestBackend;
// Planting it all can take a minute, and more on a busy machine.
beforeAll(async () => {
  backend = await startTestBackend({ seeded: true });
}, 300_000);
afterAll(() => backend.close());

test('the demo rider has just come back and stands shortly before the next level', async () => {
  // The next start of the backend adds nothing.
  await seed(backend.db, memoryFiles());
  // Age is in minutes since the latest ride ended, and silent counts the sessions that have no
  // track points at all.
  const { rows } = await backend.db.query<{ xp: number; age: number; silent: number }>(
    `select p.xp, extract(epoch from now() - max(s.finished_at))::float8 / 60 as age,
       count(*) filter (where not exists (
         select from public.track_points t where t.session_id = s.id))::integer as silent
     from public.profiles p join public.sessions s on s.profile_id = p.id
     where p.id = $1 group by p.id`,
    [DEMO],
  );
  const { xp, age, silent } = rows[0]!;
  expect(achievementLevel(xp).progress).toBeGreaterThan(0.85);
  expect(silent).toBe(0);
  // The last ride is planted to end 40 minutes before the seed runs. The five minutes above that
  // match the 300,000 ms that planting may take.
  expect(age).toBeGreaterThanOrEqual(40);
  expect(age).toBeLessThan(45);
});

test('the demo rider finds friends, a request, an outing and a club in the inbox', async () => {
  const client = backend.createClient();
  await client.auth.setSession(await backend.signIn(DEMO));
  const { data: inbox } = await client.rpc('messenger_inbox');
  const rows = inbox as { kind: string; status: string; unread_count: number; preview: string }[];
  const talks = rows.filter(({ preview }) => preview);
  // Sorting without a comparer goes by the joined text, in which null is empty:
  // "direct,accepted,0" comes before "direct,accepted,2", and "event,,2" after both. The expected
  // list has to keep that order.
  expect(talks.map(({ kind, status, unread_count: news }) => [kind, status, news]).sort()).toEqual([
    ['direct', 'accepted', 0],
    ['direct', 'accepted', 2],
    ['direct', 'pending', 1],
    ['event', null, 2],
    ['team', null, 3],
  ]);
  const { data: page } = await client.rpc('messenger_history', {
    p_kind: 'direct',
    p_id: '5eed0015-0000-4000-8000-000000000001',
  });
  // Longer than two pages.
  expect((page as { seq: number }[])[0]!.seq).toBeGreaterThan(80);
});

test('nothing is left of a rider who took part in everything, once the account is deleted', async () => {
  const client = backend.createClient();
  await client.auth.setSession(await backend.signIn(DEMO));
  const { data: rider } = await client.from('profiles').select('name').eq('id', DEMO).single();
  const photos = client.storage.from('classified-photos');
  const { data: folders } = await photos.list(DEMO);
  // If the rider had no photos to begin with, finding none later would prove nothing.
  expect(folders).not.toEqual([]);
  const avatars = client.storage.from('rider-photos');
  const avatar = `${DEMO}/replaced.jpg`;
  await avatars.upload(avatar, new Uint8Array(9), { contentType: 'image/jpeg' });
  // The profile first names the uploaded file and then no file. Deletion can't find the upload
  // through the profile any more, though its path still begins with the rider's id.
  for (const avatar_url of [avatars.getPublicUrl(avatar).data.publicUrl, null]) {
    const { error } = await client.from('profiles').update({ avatar_url }).eq('id', DEMO);
    expect(error).toBeNull();
  }
  await client.rpc('delete_own_session', { p_session_id: randomUuid() });
  // Puts the rider's id inside JSON, where no foreign key can reach it and no cascade clears it.
  await backend.db.query(
    `update public.club_messages set reactions = jsonb_build_array(jsonb_build_object(
       'emoji', '🔥', 'userIds', jsonb_build_array($1::uuid))) where deleted_at is null`,
    [DEMO],
  );

  const erase = () => client.rpc('chat_request_account_deletion');
  const { data: reference } = await erase();
  expect(reference).toMatch(/^[0-9a-f-]{36}$/);
  // Asking again must give the same reference, not start a second deletion.
  expect((await erase()).data).toBe(reference);
  await backend.runUpkeep();

  // Taking the tables from the catalog means that a new one is searched without a change here. The
  // regclass text carries the schema and quotes where they are needed, so it can go straight into
  // the query.
  const { rows: tables } = await backend.db.query<{ name: string }>(
    `select oid::regclass::text as name from pg_class where relkind = 'r' and relnamespace
     in ('public'::regnamespace, 'private'::regnamespace, 'auth'::regnamespace, 'storage'::regnamespace)`,
  );
  const traces = [];
  for (const table of tables) {
    // Casting the whole row to text searches all its columns at once. The select list is empty
    // because only the number of rows matters. The \M at the end of the pattern matches only where
    // a word ends, so a longer run of digits doesn't count.
    const { rows } = await backend.db.query(
      `select from ${table.name} t where t::text ~ any ($1)`,
      // The phone's number as a whole: a place on the way can lie at 59.79990000000001.
      [[DEMO, rider!.name, '79990000000\\M']],
    );
    if (rows.length > 0) traces.push(table.name);
  }
  // The record of the deletion is the one place that still matches, and it has to: the test also
  // fails if that table holds no trace.
  expect(traces).toEqual(['private.account_deletions']);
});

// A Monday shortly after midnight in Moscow, and the last evening of a week.
test.each(['2026-05-31T21:05Z', '2026-06-07T20:55Z'])('by %s everybody is back', (time) => {
  const outings = outingsUntil(Date.parse(time));
  // Session ids and the chance of each ride come from this number, so a duplicate would clash.
  expect(new Set(outings.map(({ number }) => number)).size).toBe(outings.length);
  // The outing without a start is the one that has just ended, and it counts as 0 here. The others
  // must have begun more than five hours ago; as the next test holds tracks under five hours, they
  // are over by then.
  expect(Math.max(...outings.map(({ startMs }) => startMs ?? 0))).toBeLessThan(
    Date.parse(time) - 5 * 3_600_000,
  );
});

test('rides are such as phones record', () => {
  for (const outing of outingsUntil(Date.UTC(2026, 5, 1)).filter(({ number }) => number < 1100)) {
    const track = rideOuting(outing, createChance(outing.number));
    expect(track.at(-1)!.timestamp).toBeLessThan(5 * 3_600_000);
    // A gap in the signal is allowed, any other issue is not. The first point has no step before
    // it and yields false, which the filter below drops.
    const issues = track.map((point, index) => {
      const step = index > 0 && getSegmentQualityIssue(track[index - 1]!, point);
      return getPointQualityIssue(point) ?? (step === 'gps-gap' ? null : step);
    });
    expect(issues.filter(Boolean)).toEqual([]);
  }
});

/** Whether an area, given by its rings, holds the point; a ring within another is a hole. */
function covers({ lines }: SourceShape, { lng, lat }: TrackPoint): boolean {
  // Counts the edges that a line from the point towards the east crosses; an odd number means
  // inside. A hole adds its own crossing and so turns the answer back.
  let inside = false;
  for (const ring of lines) {
    for (let index = 0; index < ring.length; index += 1) {
      const from = ring[index]!;
      // The remainder leads from the last position back to the first. If the ring repeats its
      // first position at the end, this edge has no length and is skipped below.
      const to = ring[(index + 1) % ring.length]!;
      // Skips edges that lie wholly on one side of the latitude. That also keeps the division
      // below from having a zero divisor.
      if (from[1] > lat === to[1] > lat) continue;
      // The longitude at which the edge meets the latitude. From (30, 60) to (32, 61) at latitude
      // 60.5 it is 30 + 2 * 0.5 / 1 = 31, so a point at 30.2 crosses the edge and one at 31.5
      // doesn't.
      const crossing = from[0] + ((to[0] - from[0]) * (lat - from[1])) / (to[1] - from[1]);
      if (lng < crossing) inside = !inside;
    }
  }
  return inside;
}

test('nobody rides across a lake or the sea', () => {
  // One corner of the outer ring within the window is enough to keep a shape; the rest needn't be
  // tested for each place.
  const isHere = ({ lines }: SourceShape) =>
    lines[0]!.some(([x, y]) => x > 28 && x < 32 && y > 59 && y < 62);
  const lakes = readShapes('lakes').filter(isHere);
  const land = readShapes('land').filter(isHere);
  const isWet = (place: TrackPoint) =>
    lakes.some((lake) => covers(lake, place)) || !land.some((shore) => covers(shore, place));
  for (const outing of outingsUntil(Date.UTC(2026, 5, 1)).filter(
    ({ way }) => way.kind !== 'laps',
  )) {
    // Every 150th point is enough to notice a crossing of open water and keeps the test quick.
    const places = rideOuting(outing, createChance(outing.number)).filter(
      (_, at) => at % 150 === 0,
    );
    // The number is compared along with the places so that a failure names the outing.
    expect([outing.number, places.filter(isWet)]).toEqual([outing.number, []]);
  }
});
