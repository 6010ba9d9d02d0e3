/*
 * Checks, against a real database, that a record the server accepts also comes back through the
 * app's own reading functions in a familiar shape. Each entry of `WRITES` knows how to build a
 * valid record, send it, read it back and clear it away. The test first learns the shapes that
 * valid records give, then sends odd variants of the same record and compares. A refused record is
 * fine; an accepted one that breaks a read, changes a kind of value or swells the answer is
 * reported. The entries share the route and the trip that `beforeAll` publishes.
 */
import { randomUUID } from 'node:crypto';

import { emptyListingFilters } from '@/lib/classifieds/listingFilters';
import { getListing, listListingPage } from '@/lib/classifieds/classifiedsApi';
import { getClub, largestClubs } from '@/lib/clubs/clubApi';
import type { SocialEvent } from '@/lib/events/event';
import { eventDateRange, formatEventPeriod } from '@/lib/events/eventPeriod';
import { getEvent, listEvents } from '@/lib/events/eventReads';
import * as guides from '@/lib/guides/api';
import { calendarDate } from '@/lib/guides/dates';
import { fetchHistory, fetchInbox } from '@/lib/messaging/messengerApi';
import { listRideSearches } from '@/lib/social/rideSearches';
import { getRiderRides, getRiderSummary } from '@/lib/social/riderActivity';
import { getRider } from '@/lib/social/riderApi';
import {
  anna,
  backend,
  becomeGuide,
  boris,
  dayIn,
  guide,
  inHours,
  other,
  PROFILE,
  publishRoute,
  publishTrip,
  ROUTE,
  SOCHI,
  startGuides,
  tripInput,
} from '@/test/guides';
import type { TestRider } from '@/test/backend';
import { oddRecords } from '@/test/oddValues';
import { signIn } from '@/test/signIn';

/*
 * Whatever one rider gets stored, the phones of all others must be able to read. Odd records go through
 * all that writes for others; Анна reads after each one that the server took.
 */

const ID = '0dd00000-0000-4000-8000-000000000000';
/**
 * It starts with a slash because the owner's id goes in front. The upload in `beforeAll` and the
 * listing build the same path, so the listing names a photo that exists.
 */
const PHOTO = `/${ID}/11111111-1111-4111-8111-111111111111.jpg`;
const MOST_CHARACTERS = 100_000;
const { searchArea: _, ...NEAR } = SOCHI;
const PLACE = { ...NEAR, searchArea: { cityId: '77' } };

/**
 * Only `PromiseLike`, because the query builders of the Supabase client can be awaited without
 * being real promises. A refusal arrives as `error`, not as a rejection.
 */
type Answer = PromiseLike<{ error: unknown }>;

/**
 * One way of storing something that others read. Most entries store under the fixed `ID`, so
 * `clean` has to remove the last record before the next one is sent.
 */
interface Write {
  /**
   * A function, since some records need `program`, which is set only in `beforeAll`, after this
   * table is built.
   */
  sent(): object;
  /** Fields that phones may leave empty. */
  optional?: string[];
  send(record: object): Answer;
  /** What Анна gets, each part of it with the record. */
  read(): Promise<unknown>;
  /** SQL that makes room for the next record. */
  clean: string;
}

const call = (rider: TestRider, name: string, args: object): Answer =>
  rider.client.rpc(name, { ...args, p_expected_owner: rider.id });
/**
 * Each call gets a new command id, so that no two sends share one. A missing revision goes out as
 * an explicit null, because JSON would drop an undefined argument.
 */
const command = (rider: TestRider, action: string, id: string, input: object, revision?: number) =>
  call(rider, 'guide_command', {
    p_command: randomUUID(),
    p_action: action,
    p_id: id,
    p_input: input,
    p_expected_revision: revision ?? null,
  });

/**
 * Finds the record just stored among whatever else the list holds. Throwing when it is absent
 * makes a record that silently vanishes from a list count as a failed read.
 */
const only = <Row extends { id: string }>(rows: readonly Row[], id = ID) => {
  const row = rows.find((one) => one.id === id);
  if (!row) throw new Error('The list leaves it out');
  return row;
};
/**
 * Formats the times as text for the reader, so a start, duration or time zone that was stored but
 * can't be formatted shows up as a failure here.
 */
const drawn = (event: SocialEvent) => [
  eventDateRange(event.starts_at, event.duration_minutes, event.timezone),
  formatEventPeriod(event.starts_at, event.duration_minutes, event.timezone, Date.now()),
];

/**
 * Set once in `beforeAll` and shared by all tests, so the entries' clean-up must leave this route
 * and this trip in place.
 */
let program: string;
let trip: string;

const WRITES: Record<string, Write> = {
  listing: {
    sent: () => ({
      kind: 'goods',
      title: 'Шлем',
      description: 'Почти новый',
      category: 'Экипировка',
      city: 'Москва',
      price: 1000,
      price_unit: '',
      photos: [guide.id + PHOTO],
      details: { condition: 'new', a: '' },
    }),
    send: (p_data) => call(guide, 'classifieds_publish', { p_id: ID, p_revision: null, p_data }),
    read: async () => [
      await getListing(ID),
      only((await listListingPage({ filters: emptyListingFilters })).items),
    ],
    clean: 'delete from private.listings',
  },
  outing: {
    sent: () => ({
      kind: 'ride',
      audience: 'everyone',
      invitees: [],
      title: 'К озеру',
      description: 'Через лес',
      region: 'Карелия',
      city: 'Сортавала',
      timezone: 'Europe/Moscow',
      public_lat: 61.7,
      public_lng: 30.7,
      location_precision: 'area',
      meeting_lat: 61.71,
      meeting_lng: 30.71,
      meeting_details: 'У заправки',
      meeting_area: 'Заправка',
      discipline: 'enduro',
      experiences: ['beginner'],
      pace: 'Спокойный',
      terrain: 'Лес',
      official_url: 'https://velq.example',
      organizer: 'Клуб',
      gpx_url: null,
      duration_minutes: 120,
      starts_at: inHours(24),
    }),
    optional: ['organizer', 'official_url'],
    // Called on the client directly, since `call` would add `p_expected_owner` to the arguments.
    send: (p_input) =>
      guide.client.rpc('social_save_event_v2', { p_id: ID, p_input, p_expected_revision: null }),
    read: async () => {
      // If the event is missing, the code below throws on it, and the test counts that as a failed
      // read.
      const event = (await getEvent(ID))!;
      return [event, only(await listEvents()), drawn(event)];
    },
    clean: `delete from public.social_events where id = '${ID}'`,
  },
  'guide profile': {
    sent: () => ({
      ...PROFILE,
      areas: [{ ...SOCHI, searchArea: { ...SOCHI.searchArea, regionAliases: ['Кубань'] } }],
    }),
    // The profile is approved straight in the database, and only when the server took it. `other`
    // is used because `guide` owns the shared route and must keep a profile; the clean-up spares
    // the owner of a route for the same reason.
    async send(input) {
      const answer = await command(other, 'profile_save_submit', other.id, input);
      if (!answer.error) await backend.db.query('select private.guide_approve($1)', [other.id]);
      return answer;
    },
    read: async () => [
      only(await guides.directory('', null, '', false, null), other.id),
      await guides.directory('', SOCHI, '', false, null),
      await guides.guideDetail(other.id),
    ],
    clean: `delete from private.guide_profiles where id <> (select guide_id from private.guide_programs limit 1)`,
  },
  route: {
    sent: () => ({ ...ROUTE, pace: 'Ровный', terrain: 'Лес', distance_km: '80' }),
    send: (input) => command(guide, 'program_save', ID, input),
    read: async () => [
      await guides.programDetail(ID),
      only((await guides.guideDetail(guide.id)).programs),
      await guides.directory('', null, 'intermediate', true, null),
    ],
    clean: `delete from private.guide_programs where id = '${ID}'`,
  },
  trip: {
    sent: () => ({
      ...tripInput(program),
      place: PLACE,
      coordinate: { latitude: 43.6, longitude: 39.7 },
    }),
    send: (input) => command(guide, 'trip_save', ID, input),
    read: async () => {
      // The event is taken out of the detail so that each is compared under its own index: `.0`
      // for the event, `.1` for the rest.
      const { event, ...detail } = await guides.tripDetail(ID);
      return [event, detail, drawn(event), only((await guides.guideDetail(guide.id)).trips)];
    },
    clean: `delete from public.social_events where id = '${ID}'`,
  },
  application: {
    sent: () => ({ party_size: 2, rentals: 1, note: 'Первый раз' }),
    // Applies to the shared trip, expecting it to be at revision 1.
    send: (input) => command(boris, 'apply', trip, input, 1),
    // The test signs Анна in before each read, but this one is made as the guide, so it switches
    // the account first. The next read switches back.
    read: async () => {
      await signIn(guide);
      return [(await guides.tripDetail(trip)).applications, await guides.dashboard()];
    },
    clean: 'delete from private.guide_applications',
  },
  request: {
    sent: () => ({
      guide_id: guide.id,
      program_id: program,
      program_revision: 1,
      party_size: 2,
      rentals: 1,
      note: 'Вдвоём',
      requested_dates: [dayIn(5), dayIn(6)],
    }),
    send: (input) => command(boris, 'request_create', ID, input),
    // Read as the guide to whom the request is addressed. The dates also go through
    // `calendarDate`, so one that was stored but can't be converted fails the read.
    read: async () => {
      await signIn(guide);
      const { data } = await guides.requestDetail(ID);
      return [data, data.requested_dates!.map(calendarDate), await guides.dashboard()];
    },
    clean: 'delete from private.guide_requests',
  },
  offer: {
    sent: () => ({
      ...tripInput(program),
      place: PLACE,
      party_size: 2,
      rentals: 1,
      total_minor: 100_000,
      included: 'Гид и ужин',
      excluded: 'Бензин',
      cancellation: 'За три дня',
      expires_at: inHours(24),
    }),
    // An offer answers a request, so one from Анна is put straight into the table first. Clean-up
    // runs only after an accepted record; when an offer is refused, the request stays, and the
    // next insert has to tolerate it.
    async send(input) {
      await backend.db.query(
        `insert into private.guide_requests (id, guide_id, profile_id, data) values ($1, $2, $3, $4)
         on conflict do nothing`,
        [
          ID,
          guide.id,
          anna.id,
          { program_id: program, program_title: '', party_size: 2, rentals: 1, note: '' },
        ],
      );
      return command(guide, 'offer_save', ID, input, 1);
    },
    read: async () => [(await guides.requestDetail(ID)).offer, await guides.dashboard()],
    clean: 'delete from private.guide_requests',
  },
  message: {
    sent: () => ({
      v: 2,
      kind: 'location',
      text: 'Встречаемся тут',
      location: {
        latitude: 55.5,
        longitude: 37.5,
        label: 'Карьер',
        accuracyM: 10,
        capturedAt: inHours(0),
        sourceRef: { kind: 'place', id: 'quarry' },
      },
    }),
    // Goes to the chat of the shared trip, which Анна joined in `beforeAll`. The place `quarry` in
    // the record is the one that `beforeAll` adds to the catalog.
    send: (p_payload) =>
      call(guide, 'messenger_send', { p_kind: 'event', p_id: trip, p_message_id: ID, p_payload }),
    read: async () => [
      only(await fetchHistory(anna.id, { kind: 'event', id: trip })),
      await fetchInbox(),
    ],
    clean: `delete from public.social_messages`,
  },
  club: {
    sent: () => ({
      name: 'Лесные',
      description: 'Ездим по лесу',
      city: 'Сочи',
      location: NEAR,
      discipline: 'both',
      admission: 'request',
    }),
    send: (p_input) =>
      call(guide, 'club_save_v2', {
        p_command: randomUUID(),
        p_id: ID,
        p_action: 'create',
        p_input,
      }),
    read: async () => [await getClub(ID), only(await largestClubs())],
    clean: 'delete from private.clubs',
  },
  ride: {
    // The numbers agree with each other: from three hours ago to two hours ago is 3600 seconds,
    // and 20,000 m in that hour is 20 km/h on average.
    sent: () => ({
      id: ID,
      profile_id: guide.id,
      type: 'enduro',
      recording_context: { kind: 'personal' },
      started_at: inHours(-3),
      finished_at: inHours(-2),
      duration_sec: 3600,
      distance_m: 20_000,
      max_speed_kmh: 60,
      avg_speed_kmh: 20,
      elevation_gain_m: 100,
      status: 'completed',
      sync_state: 'upload_complete',
      sync_expected_timestamps: 0,
      sync_validation_codes: [],
    }),
    send: (row) => guide.client.from('sessions').insert(row),
    read: async () => [
      await getRiderRides(anna.id, guide.id),
      await getRiderSummary(anna.id, guide.id, 'all'),
    ],
    clean: 'delete from public.sessions',
  },
  'search for company': {
    sent: () => ({ latitude: 55.5, longitude: 37.5, audience: 'everyone', comment: 'На час' }),
    send: (p_input) =>
      call(guide, 'ride_search_mutate', {
        p_command: randomUUID(),
        p_action: 'start',
        p_input,
        p_revision: null,
      }),
    read: async () => {
      const searches = await listRideSearches();
      // No id is sent with a search, so `only` can't pick it out. Exactly one row must be there:
      // none means it was left out, two that an earlier one remained.
      if (searches.length !== 1) throw new Error('The list leaves it out');
      return searches;
    },
    clean: 'delete from public.ride_searches',
  },
  'rider profile': {
    sent: () => ({
      name: 'Игорь',
      bio: 'Езжу давно',
      city: 'Сочи',
      preferred_pace: 'Ровный',
      start_number: '77',
      social_links: ['https://velq.example/igor'],
      interests: ['Лес'],
    }),
    optional: ['bio', 'city', 'preferred_pace', 'start_number'],
    // Updates the guide's existing row, so there is nothing to delete afterwards and `clean` is a
    // statement without effect.
    send: (fields) => guide.client.from('profiles').update(fields).eq('id', guide.id),
    read: () => getRider(guide.id),
    clean: 'select 1',
  },
};

/**
 * Matches a date alone or a date and time with a zone: `2030-05-01` and `2030-05-01T10:00:00Z` do,
 * `2030-05-01T10:00` does not and stays a plain string.
 */
const TIME = /^\d{4}-\d\d-\d\d(T[\d:.]+(Z|[+-]\d\d:\d\d))?$/;
const kindOf = (value: unknown) => {
  if (Array.isArray(value)) return 'list';
  if (value === null) return 'nothing';
  return typeof value === 'string' && TIME.test(value) ? 'time' : typeof value;
};

/** Which kinds of values stand where, such as "0.photos.* string". */
function shape(value: unknown, path = ''): string[] {
  const own = `${path} ${kindOf(value)}`;
  if (typeof value !== 'object' || value === null) return [own];
  // The outermost list is a fixed row of different answers, so its indexes are kept; deeper lists
  // have items of one sort, so theirs become `*`. For `[{ photos: ['x'] }]` the parts are ` list`,
  // `.0 object`, `.0.photos list` and `.0.photos.* string`. An empty list tells nothing about its
  // items.
  const parts = Object.entries(value).flatMap(([key, part]) =>
    shape(part, `${path}.${path !== '' && Array.isArray(value) ? '*' : key}`),
  );
  return [own, ...parts];
}

beforeAll(async () => {
  await startGuides();
  await becomeGuide(guide);
  program = await publishRoute();
  trip = await publishTrip();
  await backend.db.query(
    `insert into private.catalogs values ('places', 1, '{}', '[{"id": "quarry"}]');`,
  );
  // Анна has to be in the trip before the message entry reads its chat as her.
  await backend.db.query('select private.join_trip($1, $2)', [trip, anna.id]);
  const photo = new Blob(['a photo'], { type: 'image/jpeg' });
  const bucket = guide.client.storage.from('classified-photos');
  const { error } = await bucket.upload(guide.id + PHOTO, photo);
  if (error) throw error;
});
afterAll(() => backend.close());

/**
 * Cleared after each successful read along with the entry's own rows, so these tables don't fill
 * up over the many records of one test.
 */
const FORGET = `delete from private.askings; delete from private.commands; delete from private.event_saves`;

test.each(Object.entries(WRITES))('%s: what is taken can be read', async (_name, write) => {
  const read = async () => {
    await signIn(anna);
    const answer = await write.read();
    await backend.db.exec(`${write.clean}; ${FORGET}`);
    return answer;
  };
  const valid = write.sent();
  const empty = Object.fromEntries((write.optional ?? []).map((field) => [field, null]));
  const known = new Set<string>();
  // Learns the known shapes from the full record and from one with its optional fields null, so
  // both `string` and `nothing` are allowed there. Without optional fields the same record goes
  // twice, which also shows that `clean` makes room.
  for (const record of [valid, { ...valid, ...empty }]) {
    expect((await write.send(record)).error).toBeNull();
    for (const part of shape(await read())) known.add(part);
  }

  const spoiled: string[] = [];
  let taken = 0;
  for (const record of oddRecords(valid)) {
    const { error } = await write.send(record);
    if (error) continue;
    taken += 1;
    // A failed read becomes its message. As a bare string it has the shape ` string`, while the
    // valid answers are lists or objects at the top, so it is reported as odd.
    const answer = await read().catch((failure: Error) => `${failure.message}`);
    // A text may also be written like a time.
    const isKnown = (part: string) =>
      known.has(part) || known.has(part.replace(/ time$/, ' string'));
    // The allowance goes one way: a title that reads `2030-05-01` is a `time` where a `string` is
    // known and passes, but a plain string where only a time is known is odd.
    const odd = shape(answer).filter((part) => !isKnown(part));
    if (JSON.stringify(answer).length > MOST_CHARACTERS) odd.push('megabytes');
    if (odd.length > 0) spoiled.push(`${JSON.stringify(record).slice(0, 600)} → ${odd.join()}`);
  }
  // Failures are collected and compared at the end, so one run shows every bad record and not just
  // the first.
  expect(spoiled).toEqual([]);
  // If the server refused all odd records, the check above would pass without having read
  // anything.
  expect(taken).toBeGreaterThan(0);
});
