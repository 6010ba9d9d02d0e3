/*
 * Sets up a backend with four riders and drives the guide features through the app's own commands
 * and reads. There is one signed-in rider at a time, so the helpers that act or read for somebody
 * sign that rider in first and leave them signed in. The usual order is startGuides, becomeGuide,
 * publishTrip, apply, confirm.
 */
import { randomUUID } from 'node:crypto';

import * as api from '@/lib/guides/api';
import { execute, type GuideAction } from '@/lib/guides/commands';
import type { GuideProfileForm, ProgramTerms } from '@/lib/guides/records';
import { acceptChatTerms, CHAT_TERMS_VERSION } from '@/lib/safety/chatSafety';

import { startTestBackend, type TestBackend, type TestRider } from './backend';
import { resetDevice } from './device';
import { signIn } from './signIn';

/* Two guides, the routes and trips of one of them, and two riders who want to go. */

export let backend: TestBackend;
/**
 * The riders are unset until startGuides has run, so read them inside hooks and tests, not while a
 * test module loads.
 */
export let guide: TestRider;
export let other: TestRider;
export let anna: TestRider;
export let boris: TestRider;

export async function startGuides(): Promise<void> {
  // Goes first, since it wipes what the pretended phone keeps, and the sign-ins below must not be
  // lost with it.
  resetDevice();
  backend = await startTestBackend();
  const riders: TestRider[] = [];
  // One after another, because accepting the terms counts for whoever is signed in. The order of
  // names must match the destructuring after the loop. Борис stays signed in at the end.
  for (const name of ['Игорь', 'Ольга', 'Анна', 'Борис']) {
    const rider = await backend.createRider(name);
    await signIn(rider);
    await acceptChatTerms(CHAT_TERMS_VERSION);
    riders.push(rider);
  }
  [guide, other, anna, boris] = riders as [TestRider, TestRider, TestRider, TestRider];
}

/**
 * P0001 is the code PostgreSQL gives to an exception raised without a code of its own.
 */
export const refusal = (message: string) => ({ code: 'P0001', message });

const HOUR = 3_600_000;
export const inHours = (hours: number) => new Date(Date.now() + hours * HOUR).toISOString();
/**
 * The day is cut from an ISO string and so is a UTC date, which near midnight can differ from the
 * local one.
 */
export const dayIn = (days: number) => inHours(days * 24).slice(0, 10);

export const SOCHI = {
  latitude: 43.6,
  longitude: 39.7,
  city: 'Сочи',
  region: 'Краснодарский край',
  country: 'Россия',
  label: 'Сочи, Краснодарский край',
  searchArea: {
    countryCode: 'RU',
    country: 'Россия',
    regionId: '23',
    region: 'Краснодарский край',
    regionAliases: [],
    cityId: '77',
    city: 'Сочи',
  },
};

export const PROFILE: GuideProfileForm = {
  title: 'Игорь, горы у моря',
  description: 'Вожу по хребтам над Сочи',
  experience: 'Десять лет',
  areas: [SOCHI],
  photos: [],
};

export const ROUTE: ProgramTerms = {
  title: 'Хребет Ачишхо',
  description: 'Подъём по лесной дороге и ночёвка у озера',
  difficulty: 'intermediate',
  included: 'Гид, ужин',
  excluded: '',
  cancellation: 'За три дня бесплатно',
  photos: [],
  rental: true,
  days: 2,
  max_party: 6,
  price_minor: 1_250_050,
  price_unit: 'person',
  price_period: 'day',
  price_from: false,
};

/**
 * A fresh key for each call makes it a new command; pass the same key twice to send a command
 * again. The revision stays null unless the caller has read one.
 */
export async function act(
  rider: TestRider,
  action: GuideAction,
  id: string,
  input: object = {},
  revision: number | null = null,
  key: string = randomUUID(),
) {
  await signIn(rider);
  return execute({ key, action, id, input, revision });
}

/**
 * Takes a function rather than a promise, so that the read starts only after the sign-in.
 */
export const as = async <Result>(rider: TestRider, read: () => Promise<Result>) => {
  await signIn(rider);
  return read();
};
export const trip = (rider: TestRider, id: string) => as(rider, () => api.tripDetail(id));
export const request = (rider: TestRider, id: string) => as(rider, () => api.requestDetail(id));

/**
 * The rider's own id is the id of the profile. Approval is no action of the rider, so it goes
 * straight to the database, after the form has been submitted.
 */
export async function becomeGuide(rider: TestRider, form: Partial<GuideProfileForm> = {}) {
  await act(rider, 'profile_save_submit', rider.id, { ...PROFILE, ...form });
  await backend.db.query('select private.guide_approve($1)', [rider.id]);
}

/**
 * The id is chosen here and not by the server, so it can be returned without reading the answer.
 */
export async function publishRoute(change: Partial<ProgramTerms> = {}): Promise<string> {
  const id = randomUUID();
  await act(guide, 'program_save', id, { ...ROUTE, ...change });
  return id;
}

/**
 * Starts in ten days and ends 40 hours later. The times are counted from the moment of the call.
 */
export const tripInput = (program: string, change: object = {}) => ({
  program_id: program,
  starts_at: inHours(240),
  ends_at: inHours(280),
  timezone: 'Europe/Moscow',
  place: SOCHI,
  meeting: 'У заправки на выезде',
  capacity: 6,
  minimum: 2,
  ...change,
});

/**
 * Every trip gets a new route with the terms of ROUTE; the change applies to the trip alone.
 */
export async function publishTrip(change: object = {}): Promise<string> {
  const id = randomUUID();
  await act(guide, 'trip_save', id, tripInput(await publishRoute(), change));
  return id;
}

/**
 * Reads the trip twice: first for the revision that the command must carry, then for the
 * application it has created. The first application in the rider's view is returned, so this suits
 * a rider with one application to the trip.
 */
export const apply = async (rider: TestRider, id: string, places: number) => {
  const { revision } = await trip(rider, id);
  await act(rider, 'apply', id, { party_size: places, rentals: 1, note: 'Первый раз' }, revision);
  const [application] = (await trip(rider, id)).applications;
  return application!;
};

/**
 * Takes the application's revision, not the trip's. What apply returns can be passed as it is.
 */
export const confirm = ({ id, revision }: { id: string; revision: number }) =>
  act(guide, 'application_decide', id, { decision: 'confirm' }, revision);

/**
 * Newest first, and read from the table itself, so nobody's sign-in changes.
 */
export const newsOf = async (rider: TestRider) => {
  const { rows } = await backend.db.query<{ body: string }>(
    `select body from public.social_notifications where recipient_id = $1 and kind = 'guide'
     order by created_at desc`,
    [rider.id],
  );
  return rows.map(({ body }) => body);
};
