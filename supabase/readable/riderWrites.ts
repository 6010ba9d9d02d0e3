/*
 * Describes what riders write for others outside the guide business, from listings and outings to
 * clubs, rides, profiles and group recording. Each entry pairs a valid record with the call that
 * stores it, the app functions that read it and the SQL that clears it. All are sent as `guide`,
 * and none names a reader, so the test's default one reads them. Several depend on the shared trip
 * or group in `world`, so their clean-up removes only what was added to it.
 */
import { randomUUID } from 'node:crypto';

import { getListing, listListingPage } from '@/lib/classifieds/classifiedsApi';
import { emptyListingFilters } from '@/lib/classifieds/listingFilters';
import { getClub, largestClubs } from '@/lib/clubs/clubApi';
import { getEventGroup } from '@/lib/events/eventCompany';
import { getEvent, listEvents } from '@/lib/events/eventReads';
import { transportLine } from '@/lib/events/transportTexts';
import { fetchHistory, fetchInbox } from '@/lib/messaging/messengerApi';
import { groupCommand } from '@/lib/recording/groupCommand';
import { parseGroup } from '@/lib/recording/groups';
import { getRiderRides, getRiderSummary } from '@/lib/social/riderActivity';
import { getRider } from '@/lib/social/riderApi';
import { listRideSearches } from '@/lib/social/rideSearches';
import { anna, guide, inHours, SOCHI } from '@/test/guides';

import { call, ID, only, timesOf, world, type Writes } from './write';

/**
 * Exported because the test has to upload a file at this very path, behind the guide's id, before
 * a listing can refer to it.
 */
export const PHOTO = `/${ID}/11111111-1111-4111-8111-111111111111.jpg`;
const { searchArea: _, ...NEAR } = SOCHI;

/**
 * Takes the group through the app's own parser, so a stored value that the parser rejects fails
 * the read. Positions and calls for help are both read this way.
 */
const readGroup = async () => parseGroup(await groupCommand('snapshot', { groupId: world.group }));

export const RIDER_WRITES: Writes = {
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
    // The revision is null for each record, as every one is published anew after the last was
    // deleted.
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
    // Sent without `call`, which would add the owner's id to the arguments.
    send: (p_input) =>
      guide.client.rpc('social_save_event_v2', { p_id: ID, p_input, p_expected_revision: null }),
    read: async () => {
      const event = (await getEvent(ID))!;
      // Besides the event itself, it must be found in the list and its times must go through
      // `timesOf`.
      return [event, only(await listEvents()), timesOf(event)];
    },
    clean: `delete from public.social_events where id = '${ID}'`,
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
    // The message goes to the chat of the shared trip, which the reader has joined. Its location
    // refers to `quarry`, which the test puts into the catalog of places.
    send: (p_payload) =>
      call(guide, 'messenger_send', {
        p_kind: 'event',
        p_id: world.trip,
        p_message_id: ID,
        p_payload,
      }),
    read: async () => [
      only(await fetchHistory(anna.id, { kind: 'event', id: world.trip })),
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
    // A consistent ride: one hour between start and finish is 3600 seconds, and 20,000 m in it
    // gives the average of 20 km/h.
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
    // Inserted straight into the table, so what is refused here is up to the database alone.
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
      // The search is sent without an id, so the count has to show that it is listed: zero means
      // it was left out, more than one that an old search remained.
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
    // The guide's row exists already and is only overwritten. Nothing needs deleting, hence the
    // `select 1` as clean-up.
    send: (fields) => guide.client.from('profiles').update(fields).eq('id', guide.id),
    read: () => getRider(guide.id),
    clean: 'select 1',
  },
  motorcycle: {
    sent: () => ({
      brand: 'KTM',
      model: '300 EXC',
      engine_kind: 'combustion',
      engine_cc: 300,
      is_primary: true,
      photo_url: null,
    }),
    optional: ['engine_cc'],
    send: (p_input) => call(guide, 'rider_save_motorcycle', { p_id: ID, p_input }),
    // Reads the motorcycle as part of its owner's profile and picks it by id, so one that the
    // profile leaves out is a failed read.
    read: async () => only((await getRider(guide.id))!.motorcycles),
    clean: `delete from public.motorcycles where id = '${ID}'`,
  },
  'riding preferences': {
    sent: () => ({
      profile_id: guide.id,
      city: 'Сочи',
      region: 'Краснодарский край',
      profile_region: 'Краснодарский край',
      experience: 'beginner',
      disciplines: ['enduro'],
      ride_regions: ['Краснодарский край'],
      race_regions: [],
    }),
    // An upsert replaces a row that is already there, so the write works whether or not the guide
    // has preferences.
    send: (row) => guide.client.from('social_preferences').upsert(row),
    read: () => getRider(guide.id),
    clean: 'delete from public.social_preferences',
  },
  transport: {
    sent: () => ({ mode: 'offer', bike_spaces: 1, passenger_spaces: 2, note: 'Из центра' }),
    // The record belongs to the shared trip and has no id of its own; the clean-up empties the
    // transport table but keeps the trip.
    send: (p_input) =>
      guide.client.rpc('social_set_transport', { p_event_id: world.trip, p_input }),
    read: async () => {
      const { transport } = await getEventGroup(world.trip);
      // Each offer is also turned into its line of text, so a stored value that can't be worded
      // fails the read.
      return [transport, transport.map(transportLine)];
    },
    clean: 'delete from public.social_transport',
  },
  position: {
    sent: () => ({ groupId: world.group, lat: 55.5, lng: 37.5, measuredAt: inHours(0) }),
    // A position is kept in the member's own row. The clean-up therefore blanks the columns
    // instead of deleting the row, or the guide would no longer be in the group that `beforeAll`
    // set up.
    send: (p_payload) => call(guide, 'recording_group', { p_action: 'position', p_payload }),
    read: readGroup,
    clean: 'update private.recording_members set lat = null, lng = null, measured_at = null',
  },
  'call for help': {
    // The position is optional here, unlike in the entry above: a call for help without
    // coordinates or a time must be accepted and readable too.
    sent: () => ({
      groupId: world.group,
      commandId: ID,
      lat: 55.5,
      lng: 37.5,
      measuredAt: inHours(0),
    }),
    optional: ['lat', 'lng', 'measuredAt'],
    send: (p_payload) => call(guide, 'recording_group', { p_action: 'sos', p_payload }),
    read: readGroup,
    clean: 'delete from private.recording_incidents',
  },
};
