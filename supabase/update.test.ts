/*
 * Checks that migrations repair or set aside rows that older rules let in. The database is first
 * brought to an early version, filled with bad values by direct SQL, and then migrated to the end.
 * The order is essential: inserted later, the same rows would meet the new rules themselves.
 */
import { PGlite } from '@electric-sql/pglite';

import { createUser } from '@/backend/auth/users';
import { migrate, readMigrations } from '@/backend/database/migrations';

/* A new rule meets what was stored before: it may neither stop the update nor cost riders their records. */

const RIDE = '0dd00000-0000-4000-8000-000000000001';
const HOUR = 3_600_000;
/**
 * Relative to now, so that -1 stays in the past and 1 in the future whenever the test runs.
 */
const at = (hours: number) => new Date(Date.now() + hours * HOUR).toISOString();

const workout = (id: string, endedAt: string) => ({
  version: 1,
  id,
  source: 'apple_health',
  startedAt: '2025-05-02T10:00:00+0300',
  endedAt,
  fingerprint: 'f',
  catalogVersion: '1',
  coverage: null,
  buckets: [],
  placeMeters: {},
  distanceM: 0,
});
/**
 * `hours` is unknown on purpose, to let a word stand where a number belongs.
 */
const service = (hours: unknown) => ({
  recordId: RIDE,
  taskIds: ['a'],
  date: '2026-05-02',
  hours,
  note: '',
});

test('records from before there were rules for them', async () => {
  const db = await PGlite.create();
  const migrations = readMigrations();
  // Rides had no rules for their times then.
  await migrate(
    db,
    migrations.filter(({ version }) => version <= '0219'),
  );
  const { id } = await createUser(db, { phone: '+79000000001', phone_confirm: true });
  // Three bad values in one row, a start at minus infinity, a negative duration and 101 codes,
  // beside a sound distance that has to survive.
  await db.query(
    `insert into public.sessions
       (id, profile_id, type, started_at, status, sync_state, duration_sec, distance_m, sync_validation_codes)
     values ($1, $2, 'free', '-infinity', 'completed', 'upload_complete', -1, 5000, array_fill('x'::text, '{101}'))`,
    [RIDE, id],
  );
  await db.query(
    `insert into public.garage_events
     select gen_random_uuid(), $1, $1, 'service', payload, now() from jsonb_array_elements($2) payload`,
    [id, JSON.stringify([service(40.5), service('много')])],
  );
  // Only the first workout is plausible: the second ends an hour from now, and the third's
  // distance is too large for a double.
  await db.query(
    `insert into private.exploration_activities (profile_id, id, revision, activity)
     select $1::uuid, activity ->> 'id', 1, activity from json_array_elements($2) activity
     union all select $1, 'apple_health:3', 1, '{"distanceM": 1e999999}'`,
    [id, JSON.stringify([workout('apple_health:1', at(-1)), workout('apple_health:2', at(1))])],
  );

  await migrate(db, migrations);
  const read = async (sql: string) => (await db.query(sql)).rows;
  // The ride is kept with its faults replaced: the epoch, 0 and an empty list.
  expect(
    await read(
      'select started_at, duration_sec, distance_m, sync_validation_codes as codes from public.sessions',
    ),
  ).toEqual([{ started_at: new Date(0), duration_sec: 0, distance_m: 5000, codes: [] }]);
  const hours = `select payload -> 'hours' as hours from`;
  expect(await read(`${hours} public.garage_events`)).toEqual([{ hours: 40.5 }]);
  // The unreadable entry is moved with its payload intact, not dropped.
  expect(await read(`${hours} private.unread_garage_events`)).toEqual([{ hours: 'много' }]);
  // The phone that has the others sends them again.
  expect(
    await read(
      'select deleted, deleted_reason as reason from private.exploration_activities order by id',
    ),
  ).toEqual([
    { deleted: false, reason: null },
    { deleted: true, reason: 'consent' },
    { deleted: true, reason: 'consent' },
  ]);
  await db.close();
});
