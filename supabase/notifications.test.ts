/*
 * Runs the jobs and actions that write notifications and checks what riders then find in their
 * inboxes. The jobs take the current time as an argument, so the tests move through fixed days of
 * 2030 without waiting. Preferences go in as the rider, jobs are started through `backend.db`, and
 * `entries` reads the result as the rider again. The backend is shared and nothing here clears it
 * between tests, so a job also meets riders of earlier tests.
 */
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());

/**
 * `args` comes last and may replace the owner. Errors are thrown, so that a refused preference
 * can't look like a rider who simply hears nothing.
 */
const call = async ({ client, id }: TestRider, name: string, args: object = {}) => {
  const { data, error } = await client.rpc(name, { p_expected_owner: id, ...args });
  if (error) throw new Error(error.message);
  return data;
};

async function entries({ client }: TestRider, kind: string) {
  const { data } = await client.rpc('social_notification_inbox');
  return (data as { id: string; kind: string; body: string; read_at: string | null }[]).filter(
    (entry) => entry.kind === kind,
  );
}

const publishRaces = (races: object[]) =>
  backend.db.query(`select public.publish_catalog('races', '{}', $1)`, [JSON.stringify(races)]);

/**
 * A Saturday and a Sunday. The place is about 60 km from the home area of `riderAtHome`: within
 * its 100 km, but outside the 20 km that some riders choose.
 */
const RACE = {
  id: '1',
  title: 'Кубок Коврова',
  discipline: 'motocross',
  country_code: 'RU',
  start_date: '2030-06-01',
  end_date: '2030-06-02',
  city: 'Ковров',
  region: 'Владимирская область',
  status: 'announced',
  coordinates: { latitude: 56.33, longitude: 41.29 },
};

/** A rider with a home area around Владимир. */
async function riderAtHome(name: string, home: object = {}): Promise<TestRider> {
  // `home` is spread last and overrides single fields, so each rider in a test differs from the
  // usual one in just what matters there.
  const rider = await backend.createRider(name);
  const { error } = await rider.client.from('social_preferences').insert({
    profile_id: rider.id,
    region: 'Владимирская область',
    city: 'Владимир',
    disciplines: ['enduro', 'mx'],
    ride_latitude: 56.13,
    ride_longitude: 40.41,
    ride_radius_km: 100,
    ...home,
  });
  if (error) throw error;
  return rider;
}

test('races of the weekend are told once, in the evening, to those who want to hear of them', async () => {
  const near = await riderAtHome('Рядом');
  // Without coordinates no distance can be reckoned, so the region has to match by name.
  const inRegion = await riderAtHome('В области', { ride_latitude: null, ride_longitude: null });
  const far = await riderAtHome('Далеко', { ride_radius_km: 20 });
  // Same short radius as `far`; the national scope set below is what makes the difference between
  // 0 and 1.
  const everywhere = await riderAtHome('Везде', { ride_radius_km: 20 });
  const enduro = await riderAtHome('Эндуро');
  const east = await riderAtHome('Восток');
  await call(everywhere, 'weekend_race_preferences_v2', { p_scope: 'national' });
  await call(enduro, 'notification_preferences', { p_patch: { disciplines: ['enduro'] } });
  await call(east, 'weekend_race_preferences_v2', { p_timezone: 'Asia/Vladivostok' });
  // Two of these four count for the weekend: the first and 'Вторая', which begins on Sunday. One
  // is cancelled and one is a week later, hence 'и ещё 1' in the text below.
  await publishRaces([
    RACE,
    { ...RACE, id: '2', title: 'Вторая', start_date: '2030-06-02' },
    { ...RACE, id: '3', title: 'Отменена', status: 'cancelled' },
    { ...RACE, id: '4', title: 'Позже', start_date: '2030-06-08', end_date: '2030-06-09' },
  ]);
  const tell = (time: string) => backend.db.query('select private.tell_weekend_races($1)', [time]);
  const told = async () => {
    const riders = { near, inRegion, far, everywhere, enduro, east };
    const counts = Object.entries(riders).map(async ([name, rider]) => [
      name,
      (await entries(rider, 'weekend_races')).length,
    ]);
    return Object.fromEntries(await Promise.all(counts)) as Record<string, number>;
  };
  const nobody = { near: 0, inRegion: 0, far: 0, everywhere: 0, enduro: 0, east: 0 };

  // Thursday morning in Moscow and 16:00 in Vladivostok: evening for nobody.
  await tell('2030-05-30 09:00+03');
  expect(await told()).toEqual(nobody);
  // The same Thursday, 19:00 in Vladivostok but noon in Moscow, so only `east` is told.
  await tell('2030-05-30 19:00+10');
  expect(await told()).toEqual({ ...nobody, east: 1 });
  // Two runs on Thursday evening and one on Friday evening by Moscow time. Together they may leave
  // one entry per rider, and `east` gets no second one.
  for (const time of ['2030-05-30 18:00+03', '2030-05-30 19:00+03', '2030-05-31 18:30+03']) {
    await tell(time);
  }
  expect(await told()).toEqual({ ...nobody, near: 1, inRegion: 1, everywhere: 1, east: 1 });
  expect((await entries(near, 'weekend_races'))[0]).toMatchObject({
    body: 'Кубок Коврова, Ковров и ещё 1',
    weekend_from: '2030-06-01',
    weekend_to: '2030-06-02',
    weekend_scope: 'local',
  });
});

test('whoever has news of the weekend on their way isn’t told again when the upkeep begins anew', async () => {
  // More than a request writes into inboxes itself.
  await backend.db.exec(`
    insert into auth.users (id, phone, phone_confirmed_at)
      select gen_random_uuid(), 79990000000 + n, now() from generate_series(1, 101) n;
    insert into public.social_preferences (profile_id, region)
      select id, 'Чукотка' from auth.users where phone like '79990000%'`);
  // Race and riders have no coordinates here, so they find each other by region.
  const { coordinates: _, ...race } = RACE;
  await publishRaces([{ ...race, id: '5', region: 'Чукотка', discipline: 'enduro' }]);
  const tell = () => backend.db.exec(`select private.tell_weekend_races('2030-05-30 19:00+03')`);
  const onTheirWay = async () =>
    (await backend.db.query('select cardinality(recipients) as riders from private.news_due')).rows;
  await tell();
  await tell();
  // The second run comes before anything was delivered. It must see the 101 riders who are still
  // waiting, or they would stand here twice.
  expect(await onTheirWay()).toEqual([{ riders: 101 }]);
  await backend.db.exec('select private.write_due_news()');
  // After delivery nobody is waiting any more, so this run has to know from what was already
  // written that they have been told.
  await tell();
  expect(await onTheirWay()).toEqual([]);
});

test('a rider who has been away gets one idea, which leads to the same place at every tap', async () => {
  const maria = await backend.createRider();
  await call(maria, 'rider_recommendation_activity');
  const tell = () => backend.db.exec(`select private.tell_recommendations('2030-06-04 19:00+03')`);
  // There is no `where`: the time is set for all riders with preferences. One day of absence is
  // too short for an idea.
  await backend.db.exec(
    `update private.notification_preferences set active_at = '2030-06-03 19:00+03'`,
  );
  await tell();
  expect(await entries(maria, 'rider_recommendation')).toEqual([]);

  // Now the absence is 32 days. The job runs twice and still leaves one entry.
  await backend.db.exec(
    `update private.notification_preferences set active_at = '2030-05-03 19:00+03'`,
  );
  await tell();
  await tell();
  const [idea, ...others] = await entries(maria, 'rider_recommendation');
  expect(others).toEqual([]);
  const open = () => call(maria, 'rider_recommendation_activity', { p_notification: idea!.id });
  expect(await open()).toEqual({ kind: 'record_ride', target: 'once' });
  expect((await entries(maria, 'rider_recommendation'))[0]!.read_at).not.toBeNull();
  // The first tap has marked the entry as read, and the second must lead to the same place
  // nonetheless.
  expect(await open()).toEqual({ kind: 'record_ride', target: 'once' });

  // Another rider's notification gives null, with neither its target nor an error.
  const oleg = await backend.createRider('Олег');
  expect(
    await call(oleg, 'rider_recommendation_activity', { p_notification: idea!.id }),
  ).toBeNull();
});

test('a name that a moderator takes away is gone from all inboxes', async () => {
  const [maria, oleg] = [await backend.createRider(), await backend.createRider('Дурное Имя')];
  await call(oleg, 'rider_connection', { p_peer: maria.id, p_action: 'request' });
  // The request has already put the name into Maria's inbox. Removing it from the profile must
  // reach that entry as well, which then says 'Райдер'.
  await backend.db.query(`select private.remove_reported_content('profile', $1)`, [oleg.id]);
  expect(await entries(maria, 'friend_request')).toMatchObject([
    { title: 'Райдер', body: 'Хочет дружить' },
  ]);
});

test('a time zone that nobody knows is refused, so that it stops no one else', async () => {
  const maria = await backend.createRider();
  // Refused while saving, with the zone named in the error, so the value never reaches the job
  // that reckons evenings for many riders.
  await expect(
    call(maria, 'weekend_race_preferences_v2', { p_timezone: 'Mars/Olympus' }),
  ).rejects.toThrow('Mars/Olympus');
});
