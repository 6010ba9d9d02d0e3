/*
 * Fills the guide part of the database inside the transaction it is given. For each seeded guide
 * whose profile exists, it stores a picture, saves and approves the guide profile, then saves the
 * routes. Trips and requests point at the first route of a guide, so they come only after that
 * loop. Steps refer to each other's rows by ids computed from small numbers, not by ids read back
 * from the database, so the numbers used in one step have to match those in another. The last step
 * deletes guide notifications, and so has to stay behind the calls.
 */
import type { Transaction } from '@electric-sql/pglite';

import type { StorePicture } from '@/backend/database/seed';
import type { OfferTerms, ProgramTerms } from '@/lib/guides/records';

import { ROUTES, SEED_GUIDES, type RouteName } from './guides/guides';
import { placeOf, type Town } from './guides/places';

/*
 * Guides with their routes, and a trip and a request in each state. The demo rider is a guide too,
 * and rides with others. All goes through the functions that the app calls, so that sums agree.
 */

const DEMO = 1;
const HOUR_MS = 3_600_000;

/**
 * Fills the last group of a UUID, which has to be twelve digits long: 30 becomes 000000000030.
 */
const digits = (number: number) => String(number).padStart(12, '0');
/**
 * The prefix has to match the ids of the seeded profiles. Otherwise `riders.has` finds nobody and
 * each guide is skipped without an error.
 */
const riderId = (number: number) => `5eed0000-0000-4000-8000-${digits(number)}`;
/** Routes, trips, requests and commands, each with numbers of their own. */
const idOf = (kind: 1 | 2 | 3 | 4, number: number) =>
  `5eed0020-000${kind}-4000-8000-${digits(number)}`;
/**
 * Leaves ten numbers to a rider: the routes of rider 3 run from 30 to 39. An eleventh would get
 * 40, which is already the first route of rider 4.
 */
const routeId = (rider: number, index: number) => idOf(1, rider * 10 + index);
const inHours = (hours: number) => new Date(Date.now() + hours * HOUR_MS).toISOString();

/** On a later day at nine in Moscow, which is six in UTC. */
function morningIn(days: number, hours = 0): string {
  // Keeps only the UTC date, so that the minute at which the seed runs doesn't shift the start.
  const day = inHours(days * 24).slice(0, 10);
  // `hours` moves on from six in UTC: `morningIn(9, 8)` is 14:00 UTC nine days ahead, or five in
  // the afternoon in Moscow.
  return new Date(Date.parse(`${day}T06:00:00Z`) + hours * HOUR_MS).toISOString();
}

/**
 * Derives the long form of a route from its few facts. One day is priced per trip and several per
 * day, so a three-day route gets `day` along with lodging and meals. A price for the group limits
 * the party to 6, any other unit to 8.
 */
function termsOf(name: RouteName, isFrom: boolean, photos: string[]): ProgramTerms {
  // The tuple is read by position. Title and description are both text, so swapping them in the
  // table could pass the type check unnoticed.
  const [title, description, difficulty, days, unit, rubles, terrain] = ROUTES[name];
  return {
    title,
    description,
    difficulty,
    days,
    terrain,
    pace: difficulty === 'advanced' ? 'Бодрый' : 'Под самого медленного',
    requirements: difficulty === 'beginner' ? 'Опыт не нужен' : 'Уверенная езда стоя',
    included: days > 1 ? 'Гид, ночлег, завтраки и ужины' : 'Гид, обед, фото',
    excluded: 'Бензин и дорога до места сбора',
    cancellation: 'За три дня бесплатно, позже половина стоимости',
    photos,
    rental: difficulty !== 'advanced',
    max_party: unit === 'group' ? 6 : 8,
    price_minor: rubles * 100,
    price_unit: unit,
    price_period: days > 1 ? 'day' : 'trip',
    price_from: isFrom,
  };
}

export async function seed(tx: Transaction, storePicture: StorePicture): Promise<void> {
  const { rows } = await tx.query<{ id: string }>('select id from public.profiles');
  const riders = new Set(rows.map(({ id }) => id));
  // Numbers the placeholders by argument: two arguments give `($1, $2)`. The values are bound, but
  // the function name goes into the SQL as it is, so it has to be a name written in this code.
  const call = (name: string, ...args: unknown[]) =>
    tx.query(`select private.${name}(${args.map((_, index) => `$${index + 1}`).join(', ')})`, args);

  // `place` counts skipped guides too. It moves `approved_at` back by nine hours a step, so place
  // 0 is approved now and place 3 was approved 27 hours ago, which gives the guides distinct
  // times.
  for (const [place, guide] of SEED_GUIDES.entries()) {
    const id = riderId(guide.rider);
    if (!riders.has(id)) continue;
    const photo = `${id}/${idOf(4, guide.rider)}.jpg`;
    await storePicture('guide-photos', photo, `guides/${guide.picture}.jpg`);
    const form = {
      title: guide.title,
      description: guide.about,
      experience: guide.experience,
      areas: guide.towns.map(placeOf),
      photos: [photo],
    };
    await call('save_guide_profile', id, form, null);
    await call('guide_approve', id);
    await tx.query(
      `update private.guide_profiles set approved_at = now() - $2 * interval '9 hours' where id = $1`,
      [id, place],
    );
    for (const [index, route] of guide.routes.entries()) {
      // A trailing plus in the guide's list isn't part of the route's name. It marks a price that
      // is "from" a sum, so it is cut off here for the lookup and read again below.
      const name = route.replace('+', '') as RouteName;
      const terms = termsOf(name, route.endsWith('+'), [photo]);
      await call('save_program', id, routeId(guide.rider, index), terms, null);
    }
  }

  // A place that is missing here belongs to a rider who came before the seed.
  const present = (...numbers: number[]) => numbers.every((number) => riders.has(riderId(number)));
  // The numbers are those of the riders who act in the trips. Of these, 1, 2, 3 and 6 also lead,
  // so each of them needs at least one route in `SEED_GUIDES`.
  if (present(1, 2, 3, 5, 6, 8)) await addTrips(call);
  if (present(1, 2, 3, 5, 6, 8)) await addRequests(call);
  // The checks of all these profiles are over, and only the demo rider still has news to read.
  await tx.query(
    `delete from public.social_notifications
     where kind = 'guide' and (recipient_id <> $1 or target ->> 'guide_target_type' = 'profile')`,
    [riderId(DEMO)],
  );
}

type Call = (name: string, ...args: unknown[]) => Promise<unknown>;

async function addTrips(call: Call): Promise<void> {
  // Counts applications across all trips, so their ids follow the order of the calls below. An
  // application added in the middle renumbers those after it.
  let commands = 0;
  const trip = async (number: number, guide: number, town: Town, days: number, capacity = 6) => {
    const place = placeOf(town);
    const input = {
      program_id: routeId(guide, 0),
      starts_at: morningIn(days),
      ends_at: morningIn(days, 8),
      timezone: 'Europe/Moscow',
      place,
      meeting: 'Парковка у въезда в лес, собираемся за полчаса.',
      coordinate: { latitude: place.latitude + 0.012, longitude: place.longitude + 0.02 },
      capacity,
      minimum: 2,
    };
    await call('save_trip', riderId(guide), idOf(2, number), input, null);
  };
  // Returns the id it has made up, which `decide` needs to name the same application. The first
  // one gets 1001, apart from the 2000 used for the accepted offer.
  const apply = async (number: number, rider: number, party: number, note: string) => {
    commands += 1;
    const id = idOf(4, 1000 + commands);
    const input = { party_size: party, rentals: 0, note };
    await call('apply_for_trip', riderId(rider), id, idOf(2, number), input, 1);
    return id;
  };
  const decide = (guide: number, application: string, decision: 'confirm' | 'decline') =>
    call('decide_application', riderId(guide), application, decision, 1);

  // Open, with the demo rider among those who go and a second guide who still thinks about it.
  await trip(1, 3, 'Сосново', 9);
  // The inner `await` finishes first: an application has to exist, and its id be known, before the
  // guide can decide on it.
  await decide(3, await apply(1, DEMO, 2, 'Едем с другом, он на своём мотоцикле.'), 'confirm');
  await apply(1, 8, 1, 'Второй раз в лесу, справлюсь?');
  await call('invite_leader', riderId(3), idOf(2, 1), riderId(2), 1);
  // Full.
  await trip(2, 6, 'Выборг', 12, 3);
  // One party of 3 takes the whole capacity of 3, so a single confirmation fills the trip.
  await decide(6, await apply(2, 5, 3, ''), 'confirm');
  // The demo rider waits, and was declined.
  await trip(3, 2, 'Сосново', 16);
  await apply(3, DEMO, 1, 'Хочу научиться ездить по гатям.');
  await trip(4, 6, 'Выборг', 19);
  await decide(6, await apply(4, DEMO, 4, ''), 'decline');
  // Closed to newcomers, and cancelled.
  await trip(5, 3, 'Приозерск', 23);
  await call('set_recruitment', riderId(3), idOf(2, 5), false, 1);
  await trip(6, 2, 'Сосново', 26);
  await apply(6, 8, 2, '');
  await call('cancel_trip', riderId(2), idOf(2, 6), 1);
  // The demo rider's own.
  await trip(7, DEMO, 'Сосново', 11);
  await decide(DEMO, await apply(7, 5, 2, 'Возьму термос на всех.'), 'confirm');
  await apply(7, 8, 1, 'Можно на DR-Z?');
}

async function addRequests(call: Call): Promise<void> {
  // Asks for the first route of the guide, on either of two days a week apart, 30 and 37 days
  // ahead.
  const ask = (number: number, rider: number, guide: number, party: number, note: string) =>
    call('create_request', riderId(rider), idOf(3, number), {
      guide_id: riderId(guide),
      program_id: routeId(guide, 0),
      program_revision: 1,
      party_size: party,
      rentals: 0,
      requested_dates: [inHours(30 * 24).slice(0, 10), inHours(37 * 24).slice(0, 10)],
      note,
    });
  // `number`, `guide` and `party` repeat those of the `ask` before it, by hand. The start falls on
  // the first of the requested days, as both count 30 days ahead, and the sum is for the whole
  // party: 17_000 rubles become 1_700_000 minor units.
  const offer = (number: number, guide: number, town: Town, party: number, rubles: number) => {
    const terms: OfferTerms = {
      program_id: routeId(guide, 0),
      starts_at: morningIn(30),
      ends_at: morningIn(30, 9),
      timezone: 'Europe/Moscow',
      place: placeOf(town),
      meeting: 'Встретимся у заправки на выезде.',
      capacity: party,
      minimum: 1,
      party_size: party,
      rentals: 0,
      total_minor: rubles * 100,
      included: 'Гид, обед, фото',
      excluded: 'Бензин',
      cancellation: 'За три дня бесплатно',
      expires_at: inHours(47),
    };
    return call('save_offer', riderId(guide), idOf(3, number), terms, 1);
  };

  await ask(1, DEMO, 3, 3, 'Отмечаем день рождения, хочется красивых видов.');
  await ask(2, DEMO, 6, 2, 'Один из нас новичок.');
  await offer(2, 6, 'Выборг', 2, 17_000);
  await ask(3, DEMO, 2, 4, '');
  await offer(3, 2, 'Сосново', 4, 30_000);
  // Passes 2 at the end, where calls on a request without an offer pass 1: request 3 has taken an
  // offer by now.
  await call('accept_offer', riderId(DEMO), idOf(4, 2000), idOf(3, 3), 2);
  await ask(4, DEMO, 3, 1, '');
  await call('close_request', riderId(3), idOf(3, 4), 1);
  // The one request in which the demo rider is the guide who is asked.
  await ask(5, 8, DEMO, 2, 'Мы с братом, оба спокойные.');
}
