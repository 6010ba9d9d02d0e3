/*
 * Fills a fresh backend with 5,000 approved guides, then times two things through its RPC
 * endpoint. First one rider asks for the guide directory with different filters, call after call.
 * Then 100 riders apply at once for a trip with six places, and the guide confirms all
 * applications at once. Both parts call through functions that are already signed in, so no
 * sign-in falls into the timings. The catalog has to be measured on the untouched setup, before
 * the rush adds a trip and applications.
 */
import { randomUUID } from 'node:crypto';

import { startBackend, type Backend } from '@/backend/server';

import { report, rounded } from './report';

/* A catalog of many guides, and riders who all want the last places of one trip. */

const GUIDES = 5000;
const RIDERS = 100;
const PLACES = 6;

/**
 * The statements build on each other: profiles have to exist before they become members and
 * guides, and programs are made from the guides. Each guide is approved one minute before the
 * previous one, which gives the catalog a definite order. Every guide gets three programs, one of
 * each difficulty. The closing analyze refreshes the planner's statistics, which would otherwise
 * not reflect the bulk inserts.
 */
const SETUP = `
  insert into auth.users (id, phone, phone_confirmed_at)
    select gen_random_uuid(), '7901' || lpad(n::text, 7, '0'), now() from generate_series(1, ${GUIDES}) n;
  update public.profiles set name = 'Райдер', onboarding_completed = true;
  insert into private.community_members (profile_id, terms_version)
    select p.id, s.terms_version from public.profiles p, private.community_settings s;
  -- The check for obscene words would only make the preparation longer.
  alter table private.guide_profiles disable trigger check_public_texts;
  alter table private.guide_programs disable trigger check_public_texts;
  insert into private.guide_profiles (id, state, draft, data, approved_at)
    select id, 'approved', form, form, now() - n * interval '1 minute'
    from (select id, row_number() over () as n from public.profiles) _, lateral (
      select jsonb_build_object('title', 'Гид ' || n, 'description', repeat('Вожу по лесам. ', 60),
        'experience', 'Десять лет', 'photos', '[]'::jsonb, 'areas', jsonb_build_array(jsonb_build_object(
          'label', 'Город ' || n % 500, 'searchArea', jsonb_build_object(
            'countryCode', 'RU', 'regionId', 'R' || n % 80, 'cityId', (n % 500)::text)))) as form) _2;
  insert into private.guide_programs (id, guide_id, data)
    select gen_random_uuid(), id, jsonb_build_object('title', 'Маршрут', 'description', 'По лесу и обратно',
      'difficulty', (array['beginner', 'intermediate', 'advanced'])[1 + n % 3], 'rental', n % 4 = 0,
      'days', 1, 'max_party', 6, 'price_minor', 500000, 'price_unit', 'person', 'price_period', 'trip',
      'price_from', false, 'photos', '[]'::jsonb, 'included', 'Гид', 'excluded', '', 'cancellation', 'Нет')
    from private.guide_profiles, generate_series(1, 3) n;
  analyze;`;

async function callAs(backend: Backend, riderId: string) {
  // One sign-in serves all calls of the returned function, since the token stays in its headers.
  const { access_token: token } = await backend.signIn(riderId);
  const headers = {
    apikey: backend.key,
    authorization: `Bearer ${token}`,
    'content-type': 'application/json',
  };
  return async (name: string, args: object) => {
    const address = `http://127.0.0.1/rest/v1/rpc/${name}`;
    const answer = await backend.fetch(address, {
      method: 'POST',
      headers,
      body: JSON.stringify(args),
    });
    // A refusal is returned and not thrown: the rush has to count refusals, while other callers
    // check ok themselves. The body is parsed as JSON in both cases.
    return { ok: answer.ok, body: (await answer.json()) as unknown };
  };
}

async function measureCatalog(backend: Backend, riderId: string) {
  const call = await callAs(backend, riderId);
  const all = {
    p_query: '',
    p_area: null,
    p_difficulty: '',
    p_rental: false,
    p_before: null as string | null,
    p_groups: false,
  };
  // Towns repeat every 500 guides and regions every 80, so both match only every 2,000: guides 7,
  // 2007 and 4007.
  const area = { searchArea: { countryCode: 'RU', regionId: 'R7', cityId: '7' } };
  // The cursor for the middle page is the id of a real guide. Offset 2,500 skips the newer half in
  // order of approval, with the id settling ties.
  const { rows } = await backend.db.query<{ id: string }>(
    `select id from private.guide_profiles order by approved_at desc, id offset ${GUIDES / 2} limit 1`,
  );
  const pages = {
    'first page': all,
    'page in the middle': { ...all, p_before: rows[0]!.id },
    'one town': { ...all, p_area: area },
    'advanced, with rental': { ...all, p_difficulty: 'advanced', p_rental: true },
    'open groups, none there': { ...all, p_groups: true },
  };
  const figures = [];
  for (const [what, args] of Object.entries(pages)) {
    const times: number[] = [];
    for (let round = 0; round < 20; round += 1) {
      const start = performance.now();
      const { ok, body } = await call('guide_directory', args);
      if (!ok) throw new Error(JSON.stringify(body));
      times.push(performance.now() - start);
    }
    // The default sort would compare the numbers as strings. Of 20 sorted times, index 10 is the
    // upper of the two middle ones and the last is the slowest.
    times.sort((one, other) => one - other);
    figures.push({ what, 'median ms': rounded(times[10]!), 'longest ms': rounded(times.at(-1)!) });
  }
  report(`Catalog of ${GUIDES} guides`, figures);
}

/**
 * The first id becomes the guide and the remaining 100 are the applicants, so the guide never
 * applies for the own trip.
 */
async function measureRush(backend: Backend, [guide, ...riders]: string[]) {
  const trip = randomUUID();
  const { rows } = await backend.db.query<{ id: string }>(
    'select id from private.guide_programs where guide_id = $1 limit 1',
    [guide],
  );
  // Builds the arguments of guide_command. Each call gets a command id of its own, so that no two
  // applications or decisions share one; the owner is the rider in whose name the call is made.
  const command = (
    owner: string,
    action: string,
    id: string,
    input: object,
    revision: number | null,
  ) => ({
    p_command: randomUUID(),
    p_action: action,
    p_id: id,
    p_input: input,
    p_expected_revision: revision,
    p_expected_owner: owner,
  });
  const callGuide = await callAs(backend, guide!);
  // The trip begins a little over ten days from now (9e8 ms) and lasts about five and a half hours
  // (2e7 ms).
  const starts = Date.now() + 9e8;
  const plan = {
    program_id: rows[0]!.id,
    starts_at: new Date(starts),
    ends_at: new Date(starts + 2e7),
    timezone: 'Europe/Moscow',
    place: { label: 'Сосново', searchArea: { regionId: 'R7' } },
    meeting: 'У леса',
    capacity: PLACES,
    minimum: 1,
  };
  // The trip is new, so no revision is expected. The applications below pass 1, the trip having
  // been saved once.
  const made = await callGuide('guide_command', command(guide!, 'trip_save', trip, plan, null));
  if (!made.ok) throw new Error(JSON.stringify(made.body));

  const used = async () =>
    ((await callGuide('guide_trip_detail', { p_id: trip })).body as { used: number }).used;
  // All riders sign in before the first application, so that the applications start together and
  // not as each sign-in ends.
  const phones = await Promise.all(
    riders.map(async (id) => ({ id, call: await callAs(backend, id) })),
  );
  // Counts the accepted answers and then asks the guide's view for the places taken, so the two
  // figures can be compared after each wave. The places are read only when all answers of the wave
  // are in.
  const timed = async (what: string, work: () => Promise<{ ok: boolean }[]>) => {
    const start = performance.now();
    const answers = await work();
    return {
      what,
      accepted: answers.filter(({ ok }) => ok).length,
      'places taken': await used(),
      'all together ms': Math.round(performance.now() - start),
    };
  };
  const input = { party_size: 1, rentals: 0, note: '' };
  const applied = await timed(`${riders.length} riders apply`, () =>
    Promise.all(
      phones.map(({ id, call }) => call('guide_command', command(id, 'apply', trip, input, 1))),
    ),
  );
  // The ids to decide on come from the server, which lists the applications that it has stored for
  // the trip.
  const { body } = await callGuide('guide_trip_detail', { p_id: trip });
  const { applications } = body as { applications: { id: string }[] };
  // The guide confirms every listed application without regard to the capacity, so it is left to
  // the server which ones it accepts.
  const confirmed = await timed('the guide confirms all', () =>
    Promise.all(
      applications.map(({ id }) =>
        callGuide(
          'guide_command',
          command(guide!, 'application_decide', id, { decision: 'confirm' }, 1),
        ),
      ),
    ),
  );
  report(`The last ${PLACES} places of a trip`, [applied, confirmed]);
}

async function main(): Promise<void> {
  const backend = await startBackend({});
  try {
    await backend.db.exec(SETUP);
    const { rows } = await backend.db.query<{ id: string }>(
      `select id from public.profiles limit ${RIDERS + 1}`,
    );
    // The first profile plays two parts: it browses the catalog and is then the guide of the trip.
    const riders = rows.map(({ id }) => id);
    await measureCatalog(backend, riders[0]!);
    await measureRush(backend, riders);
  } finally {
    await backend.close();
  }
}

void main().catch((error: Error) => {
  console.error(error);
  process.exitCode = 1;
});
