/*
 * Runs the rider activity calls against a test backend with two riders, then feeds the answer
 * guards hand-made objects. One backend serves the whole run, so privacy choices, the connection
 * and the block made in one test still hold in the next, and the order of the tests matters. The
 * account signed in decides who is asking, which is why the helpers that call the backend sign
 * their rider in first and leave that rider signed in. Later tests read as Ольга herself or create
 * a fresh rider, so the block does not touch them.
 */
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { addServerRides } from '@/test/serverRides';
import { signIn } from '@/test/signIn';

import { changeConnection } from './connections';
import {
  getRiderPlans,
  getRiderPrivacy,
  getRiderRides,
  getRiderSummary,
  isRiderPlans,
  isRiderPrivacy,
  isRiderRides,
  isRiderSummary,
  setRiderPrivacy,
  type Audience,
  type PrivacySection,
  type VisiblePlans,
  type VisibleRides,
} from './riderActivity';
import { listRiders } from './riderApi';
import { getRiderBadges } from './riderBadges';

let backend: TestBackend;
let olga: TestRider;
let misha: TestRider;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  olga = await backend.createRider('Ольга');
  misha = await backend.createRider('Миша');
  // Seven rides against a page size of five make one full page and a rest of two, which the paging
  // test counts on.
  await addServerRides(backend, olga.id, { count: 7, points: 2 });
  // The blocking test needs a list of badges that is not empty at first, or the empty one after
  // the block would prove nothing.
  await backend.db.query(`select private.award_badges($1)`, [olga.id]);
});
afterAll(() => backend.close());

/**
 * The choice is made by the rider it belongs to, who stays signed in afterwards; whatever follows
 * as somebody else has to sign in again.
 */
async function choose(rider: TestRider, section: PrivacySection, audience: Audience) {
  await signIn(rider);
  await setRiderPrivacy(rider.id, section, audience);
}

/** Which of Ольга's sections this rider sees. */
async function seenBy(viewer: TestRider): Promise<string> {
  await signIn(viewer);
  const sections = await Promise.all([
    getRiderSummary(viewer.id, olga.id, 'all'),
    getRiderRides(viewer.id, olga.id),
    getRiderPlans(viewer.id, olga.id),
  ]);
  // Same order as the three calls above, since the index ties a name to its answer. If only the
  // first answer is visible, the result is 'activity'; if none is, it is an empty string.
  const names = ['activity', 'rides', 'plans'];
  return names.filter((_, index) => sections[index]!.visibility === 'visible').join(' ');
}

test('each section shows to those whom the rider has chosen', async () => {
  await signIn(olga);
  // Nothing has been chosen yet, so these are the defaults.
  await expect(getRiderPrivacy(olga.id)).resolves.toEqual({
    activity: 'everyone',
    rides: 'everyone',
    plans: 'everyone',
  });
  await expect(seenBy(misha)).resolves.toBe('activity rides plans');

  // Миша is no friend yet, so 'friends' and 'only' both shut him out here; the difference shows
  // once the request is accepted.
  await choose(olga, 'rides', 'friends');
  await choose(olga, 'plans', 'only');
  await expect(seenBy(misha)).resolves.toBe('activity');
  // Sent as Миша, whom seenBy has left signed in. A request alone opens nothing; the other side
  // must accept it first.
  await changeConnection(olga.id, 'request');
  await expect(seenBy(misha)).resolves.toBe('activity');
  await signIn(olga);
  await changeConnection(misha.id, 'accept');
  await expect(seenBy(misha)).resolves.toBe('activity rides');
  // The rider's own view ignores the choices: plans stay visible to Ольга even at 'only'.
  await expect(seenBy(olga)).resolves.toBe('activity rides plans');
});

test('of two choices the later one holds, also when the earlier one takes its time', async () => {
  await signIn(olga);
  // Taken before the spy replaces it; a call to globalThis.fetch inside the mock would end up in
  // the spy again.
  const { fetch } = globalThis;
  // Only the first request is held back, by 300 ms; later ones go straight through. Without the
  // queue in riderActivity the second choice would overtake it, and 'friends' would be what
  // remains.
  const slow = jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    return fetch(...request);
  });
  const first = setRiderPrivacy(olga.id, 'plans', 'friends');
  // Not awaited, so that it queues between the two writes. It has to answer with the first choice,
  // although the second is already waiting behind it.
  const again = getRiderPrivacy(olga.id);
  await Promise.all([first, setRiderPrivacy(olga.id, 'plans', 'everyone')]);
  slow.mockRestore();
  await expect(again).resolves.toMatchObject({ plans: 'friends' });
  await expect(getRiderPrivacy(olga.id)).resolves.toMatchObject({ plans: 'everyone' });
});

test('whom a rider blocks sees neither activity nor badges, and finds the rider no more', async () => {
  const everyone = { search: '', region: '', discipline: '', experience: '' };
  const found = async (viewer: TestRider) => {
    await signIn(viewer);
    const riders = await listRiders(everyone);
    return riders.map(({ name }) => name);
  };
  // The viewer is not in the list: Миша finds Ольга, but not himself.
  await expect(found(misha)).resolves.toEqual(['Ольга']);
  await expect(getRiderBadges(olga.id)).resolves.not.toEqual([]);

  await signIn(olga);
  await changeConnection(misha.id, 'block');
  // The block works both ways, so the one who blocks no longer finds the other either.
  await expect(found(olga)).resolves.toEqual([]);
  await expect(found(misha)).resolves.toEqual([]);
  await expect(seenBy(misha)).resolves.toBe('');
  // Asked as Миша, whom seenBy signed in last.
  await expect(getRiderBadges(olga.id)).resolves.toEqual([]);
});

test('rides come in pages, with their region and without their place', async () => {
  await signIn(olga);
  const first = (await getRiderRides(olga.id, olga.id)) as VisibleRides;
  // The cursor of the first page goes back unchanged. It cannot be null here, as two rides are
  // still to come.
  const second = (await getRiderRides(olga.id, olga.id, first.next!)) as VisibleRides;
  expect([first.items.length, second.items.length, second.next]).toEqual([5, 2, null]);
  const rides = [...first.items, ...second.items];
  // Seven different ids among seven rides show that the pages neither overlap nor leave one out.
  expect(new Set(rides.map(({ id }) => id)).size).toBe(7);
  // toEqual also fails on extra fields, so a coordinate that slipped into the answer would be
  // noticed here.
  expect(rides[0]).toEqual({
    id: expect.any(String) as string,
    started_at: expect.stringMatching(/^2026-05-02T07:00:00/) as string,
    type: 'enduro',
    distance_m: 20_000,
    duration_sec: 3600,
    area: 'Калужская область',
  });
});

test.each<[string, string]>([
  ['60.03, 30.6', 'Ленинградская область'],
  ['59.94, 30.31', 'Санкт-Петербург'],
  ['52.43, 31', 'Гомельская область'],
  ['43.4, 39.95', 'Краснодарский край'],
])('knows the region at %s', async (spot, region) => {
  // The spot is pasted in as two SQL arguments, latitude first: '60.03, 30.6' becomes
  // region_at(60.03, 30.6).
  const { rows } = await backend.db.query(`select private.region_at(${spot}) as region`);
  expect(rows).toEqual([{ region }]);
});

test('the totals of a period are those that its weeks add up to', async () => {
  // A fresh rider, so that the seven rides of Ольга do not enter the sums.
  const rider = await backend.createRider('Саша');
  // Three rides of 1800 s and 9000 m, begun today, 8 days ago and 400 days ago. Over all time that
  // makes 5400 s and 27,000 m. The last of the twelve weeks holds today's ride alone, because 8
  // days back is an earlier week on whatever weekday the test runs.
  await backend.db.query(
    `insert into public.sessions (id, profile_id, type, started_at, duration_sec, distance_m, status, sync_state)
     select gen_random_uuid(), $1, 'free', now() - day * interval '1 day', 1800, 9000, 'completed', 'upload_complete'
     from unnest(array[0, 8, 400]) day`,
    [rider.id],
  );
  await signIn(rider);
  await expect(getRiderSummary(rider.id, rider.id, 'all')).resolves.toMatchObject({
    totals: { rides: 3, distance_m: 27_000, duration_sec: 5400 },
    weeks: { length: 12, 11: { duration_sec: 1800 } },
  });
  // 'all' cannot be checked this way: its totals include the ride from 400 days ago, which twelve
  // weeks do not reach.
  for (const period of ['month', 'season'] as const) {
    const summary = await getRiderSummary(rider.id, rider.id, period);
    // Narrows the union, without which weeks and totals could not be read.
    if (summary.visibility === 'hidden') throw new Error('hidden');
    const hours = summary.weeks.map(({ duration_sec: seconds }) => seconds);
    expect(hours.reduce((sum, one) => sum + one, 0)).toBe(summary.totals.duration_sec);
  }
  // Called directly, since getRiderSummary takes the time zone from the device and has no way to
  // send an unknown one. The server falls back to UTC instead of failing.
  const { data } = await rider.client.rpc('rider_activity_summary', {
    p_id: rider.id,
    p_period: 'month',
    p_timezone: 'Mars/Olympus',
  });
  expect(data).toMatchObject({ timezone: 'UTC' });
});

test('plans come from the areas that have some, the next ones first', async () => {
  // Two sources of plans: sixty events on days 2, 4, 6 and so on, and a race on day 3. The race
  // has no start time, so it can only take its place between the first two events by its date.
  // Together they are 61 plans, more than the 50 asked for, hence has_more.
  await backend.db.exec(`
    create function private.test_events(p_rider uuid, p_viewer uuid) returns setof private.rider_plan
    language sql stable set search_path = '' as $$
      select 'event', gen_random_uuid()::text, now() + n * interval '2 days', 'Выезд ' || n,
        current_date + 2 * n, 'Europe/Moscow', 'Токсово', null, 'going', 'friends'
      from generate_series(1, 60) n
    $$;
    create function private.test_races(p_rider uuid, p_viewer uuid) returns setof private.rider_plan
    language sql stable set search_path = '' as $$
      select 'race', 'race-1', null::timestamptz, 'Гонка', current_date + 3, null, null, null, 'going', 'everyone'
    $$;
    insert into private.plan_sources values ('test_events'), ('test_races');`);
  await signIn(olga);
  const plans = (await getRiderPlans(olga.id, olga.id)) as VisiblePlans;
  expect(plans.has_more).toBe(true);
  expect(plans.items).toHaveLength(50);
  expect(plans.items.slice(0, 3).map(({ title }) => title)).toEqual([
    'Выезд 1',
    'Гонка',
    'Выезд 2',
  ]);
});

/**
 * A valid ride with null where null is allowed. The cases below change one field at a time, so a
 * refusal has one cause.
 */
const RIDE = {
  id: '11111111-1111-4111-8111-111111111111',
  started_at: '2026-05-02T07:00:00Z',
  type: 'free',
  distance_m: null,
  duration_sec: 60,
  area: null,
};
/**
 * A valid race: its id is plain text and it has no start time. As an event it would need a UUID
 * and a time, which the cases below try out.
 */
const PLAN = {
  kind: 'race',
  id: 'baja',
  starts_at: null,
  title: 'Баха',
  date: '2026-05-02',
  timezone: null,
  city: null,
  region: null,
  role: 'going',
  audience: 'everyone',
};
const rides = (ride: object) => isRiderRides({ visibility: 'visible', next: null, items: [ride] });
const plans = (plan: object) =>
  isRiderPlans({ visibility: 'visible', has_more: false, items: [plan] });

// The guards run while this table is built, before any test starts; they need neither the backend
// nor an account.
test.each<[boolean, boolean]>([
  [isRiderSummary({ visibility: 'hidden' }), true],
  [isRiderSummary({ visibility: 'friends' }), false],
  [isRiderSummary({ visibility: 'visible', period: 'month' }), false],
  [rides(RIDE), true],
  [rides({ ...RIDE, type: 'race' }), false],
  [rides({ ...RIDE, distance_m: -1 }), false],
  [rides({ ...RIDE, started_at: 'вчера' }), false],
  [plans(PLAN), true],
  [plans({ ...PLAN, starts_at: '2026-05-02T07:00:00Z' }), false],
  [plans({ ...PLAN, kind: 'event' }), false],
  [plans({ ...PLAN, kind: 'event', id: RIDE.id, starts_at: '2026-05-02T07:00:00Z' }), true],
  [isRiderPrivacy({ activity: 'everyone', rides: 'friends', plans: 'only' }), true],
  [isRiderPrivacy({ activity: 'everyone', rides: 'friends', plans: 'nobody' }), false],
])('accepts only what it can show (%#)', (accepted, expected) => {
  expect(accepted).toBe(expected);
});
