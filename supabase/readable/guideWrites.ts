/*
 * Describes the writes between guides and their clients: profiles, routes, trips, applications,
 * requests and offers. Each entry builds a valid record, sends it through the single
 * `guide_command` function, reads it back through the guides API and names the SQL that clears it.
 * The entries rely on `world` being filled and on `guide` being a guide before any of their
 * functions runs.
 */
import { randomUUID } from 'node:crypto';

import * as guides from '@/lib/guides/api';
import type { GuideAction } from '@/lib/guides/commands';
import { calendarDate } from '@/lib/guides/dates';
import type { TestRider } from '@/test/backend';
import {
  anna,
  backend,
  boris,
  dayIn,
  guide,
  inHours,
  other,
  PROFILE,
  ROUTE,
  SOCHI,
  tripInput,
} from '@/test/guides';

import { call, ID, only, timesOf, world, type Writes } from './write';

const { searchArea, ...NEAR } = SOCHI;
/**
 * Keeps only the city id of the search area and drops whatever else `SOCHI` holds there.
 */
const PLACE = { ...NEAR, searchArea: { cityId: searchArea.cityId } };

/**
 * The new command id keeps repeated sends apart. The revision is null unless an entry works on
 * something that already has one.
 */
const command = (
  rider: TestRider,
  action: GuideAction,
  id: string,
  input: object,
  revision: number | null = null,
) =>
  call(rider, 'guide_command', {
    p_command: randomUUID(),
    p_action: action,
    p_id: id,
    p_input: input,
    p_expected_revision: revision,
  });

/** Of guides and their clients. */
export const GUIDE_WRITES: Writes = {
  'guide profile': {
    sent: () => ({
      ...PROFILE,
      areas: [{ ...SOCHI, searchArea: { ...SOCHI.searchArea, regionAliases: ['Кубань'] } }],
    }),
    // A profile that the server took is approved directly in the database before it is read. The
    // account is `other`, as the shared route belongs to `guide`, whose profile the clean-up
    // spares.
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
    // `world.program` is read when the record is built, not when the module loads, since it is
    // still unset then.
    sent: () => ({
      ...tripInput(world.program),
      place: PLACE,
      coordinate: { latitude: 43.6, longitude: 39.7 },
    }),
    send: (input) => command(guide, 'trip_save', ID, input),
    read: async () => {
      const { event, ...detail } = await guides.tripDetail(ID);
      return [event, detail, timesOf(event), only((await guides.guideDetail(guide.id)).trips)];
    },
    clean: `delete from public.social_events where id = '${ID}'`,
  },
  application: {
    sent: () => ({ party_size: 2, rentals: 1, note: 'Первый раз' }),
    send: (input) => command(boris, 'apply', world.trip, input, 1),
    // Applications are read by the guide who runs the trip, not by the default reader.
    reader: () => guide,
    read: async () => [
      (await guides.tripDetail(world.trip)).applications,
      await guides.dashboard(),
    ],
    clean: 'delete from private.guide_applications',
  },
  request: {
    sent: () => ({
      guide_id: guide.id,
      program_id: world.program,
      program_revision: 1,
      party_size: 2,
      rentals: 1,
      note: 'Вдвоём',
      requested_dates: [dayIn(5), dayIn(6)],
    }),
    send: (input) => command(boris, 'request_create', ID, input),
    reader: () => guide,
    read: async () => {
      const { data } = await guides.requestDetail(ID);
      // Converting each date makes the read fail on one that was stored but can't be converted.
      return [data, data.requested_dates!.map(calendarDate), await guides.dashboard()];
    },
    clean: 'delete from private.guide_requests',
  },
  offer: {
    sent: () => ({
      ...tripInput(world.program),
      place: { label: 'Сочи', searchArea: { cityId: '77' } },
      party_size: 2,
      rentals: 1,
      total_minor: 100_000,
      included: 'Гид и ужин',
      excluded: 'Бензин',
      cancellation: 'За три дня',
      expires_at: inHours(24),
    }),
    // The offer needs a request to answer. After a refused offer no clean-up runs and the request
    // is still there, so inserting it again must do nothing.
    async send(input) {
      await backend.db.query(
        `insert into private.guide_requests (id, guide_id, profile_id, data) values ($1, $2, $3, $4)
         on conflict do nothing`,
        [
          ID,
          guide.id,
          anna.id,
          { program_id: world.program, program_title: '', party_size: 2, rentals: 1, note: '' },
        ],
      );
      return command(guide, 'offer_save', ID, input, 1);
    },
    // No `reader` is named, so Анна reads: the request was inserted under her id.
    read: async () => [(await guides.requestDetail(ID)).offer, await guides.dashboard()],
    clean: 'delete from private.guide_requests',
  },
};
