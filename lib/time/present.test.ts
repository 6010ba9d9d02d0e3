/*
 * Checks that functions with an optional present moment fall back on the wall clock when it is
 * left out. Each row of the table wraps one function with its fixtures, and the one test body runs
 * for every row: it sets the test clock to NOW, then compares the answer without a time to the
 * answer for NOW. It also asks about a year earlier and later, because a row whose answer never
 * depends on the time would prove nothing. For that reason many fixtures are dated close to NOW.
 */
import { inventForecast } from '@/backend/weather/invented';
import { buildDiscoveryItems } from '@/lib/events/discovery';
import { defaultDiscoveryFilters } from '@/lib/events/discoveryFilters';
import { eventFieldErrors, validateEventInput } from '@/lib/events/eventInput';
import { filterEvents } from '@/lib/events/eventList';
import { formatEventPeriod } from '@/lib/events/eventPeriod';
import {
  eventEditingEnded,
  eventHasEnded,
  eventParticipationEnded,
} from '@/lib/events/eventTiming';
import { selectDiscoveryItems } from '@/lib/events/selectDiscovery';
import { getMaintenanceItems } from '@/lib/garage/maintenanceItems';
import { selectGarageOverview } from '@/lib/garage/overview';
import { projectGarage } from '@/lib/garage/projection';
import { planGarageReminders } from '@/lib/garage/reminderPlan';
import { offerDeadline, requestedDatesError } from '@/lib/guides/dates';
import { mergeActivity, type ActivityRide } from '@/lib/history/activity';
import { activitySummary } from '@/lib/history/activitySummary';
import { buildMapItems, resetMapFilters } from '@/lib/map/buildMapItems';
import { defaultMapIntent, selectMapIntentItems } from '@/lib/map/mapIntent';
import { canSendEventMessage } from '@/lib/messaging/eventChatOutbox';
import { pendingMessageStatus } from '@/lib/messaging/timelineOrder';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';
import type { Fix } from '@/lib/platform/location';
import { filterRaces } from '@/lib/races/filterRaces';
import { validMeasurement } from '@/lib/recording/geoPublishing';
import {
  groupMemberStatus,
  hasMemberPosition,
  mapMemberGroups,
  memberStatus,
} from '@/lib/recording/groupPresentation';
import type { GroupMember } from '@/lib/recording/groups';
import { unexpiredRiders } from '@/lib/recording/visibleRiders';
import { activeRideSearch, type ListedRideSearch } from '@/lib/social/rideSearches';
import { parseForecast, parseForecastEnvelope } from '@/lib/weather/forecast';
import { eventRecord } from '@/test/events';
import { garageEvent, garageLog } from '@/test/garage';
import { setWallTime } from '@/test/platform/clock';
import { raceRecord } from '@/test/races';

import { localDate } from './calendar';

/**
 * A fixed instant keeps the answers the same on whatever day the tests run; the dates in the
 * fixtures are chosen around it, so moving it means moving them too.
 */
const NOW = Date.parse('2026-09-12T09:00:00Z');
/**
 * 366 days is at least a whole calendar year in either direction, leap year or not: from NOW it
 * leads to 2025-09-11 and 2027-09-13.
 */
const YEAR_MS = 366 * 24 * 3600 * 1000;
/**
 * One second before NOW: fresh at NOW, still to come a year earlier and long past a year later.
 */
const JUST_NOW = '2026-09-12T08:59:59Z';
const SOON = '2026-09-12T10:00:00Z';

/**
 * Starts an hour after NOW, so it lies ahead at NOW and is over a year later.
 */
const event = eventRecord({ starts_at: SOON });
/**
 * A value of type `never` fits any parameter, which lets the fixture do without the full input
 * type.
 */
const input = { ...event, meeting_lat: null, meeting_lng: null, meeting_details: '' } as never;
const races = [
  raceRecord({
    coordinates: { latitude: 55, longitude: 37, precision: 'locality', source_url: '' },
  }),
];
/**
 * Built once, outside the table, so that in its row the selection alone is given the time.
 */
const items = buildDiscoveryItems(races, []);
/**
 * Runs from two hours before NOW to one second before it, which is why the duration is 7200 - 1 =
 * 7199 seconds. The ownerId is the same 'rider' that the mergeActivity row asks for.
 */
const ride: ActivityRide = {
  id: 'ride',
  ownerId: 'rider',
  startedAt: '2026-09-12T07:00:00Z',
  finishedAt: JUST_NOW,
  durationSec: 7199,
  distanceM: 30_000,
} as ActivityRide;
const search = {
  owner_id: 'rider',
  name: 'Аня',
  comment: '',
  latitude: 55,
  longitude: 37,
  expires_at: SOON,
  ended_at: null,
} as ListedRideSearch;
const member: GroupMember = {
  id: 'a',
  name: 'Аня',
  sharing: true,
  lat: 55,
  lng: 37,
  measuredAt: JUST_NOW,
  lastSeenAt: JUST_NOW,
  activity: 'recording',
};
const visible = {
  ...{ id: 'a', name: 'Аня', avatar_url: null, lat: 55, lng: 37 },
  ...{ measured_at: JUST_NOW, expires_at: SOON },
};
/**
 * Dated exactly NOW, so its age is zero at NOW and a year off, one way or the other, in the
 * shifted calls.
 */
const fix = { latitude: 55, longitude: 37, accuracy: 5, timestamp: NOW } as Fix;
const message = { error: null, created: NOW, files: [{ state: 'validating', bytes: 1 }] } as never;
/**
 * Twelve months from 2026-09-01 end on 2027-09-01. That is after NOW but before NOW + YEAR_MS,
 * which falls on 2027-09-13, so the later call sees the interval run out.
 */
const task = garageEvent('task', { unit: 'months', interval: 12, baselineDate: '2026-09-01' });
/**
 * The motorcycle below takes its ids from the task, so that the log and the motorcycle belong
 * together.
 */
const { ownerId, motorcycleId } = task;
const motorcycle = {
  id: motorcycleId,
  profile_id: ownerId,
  engine_kind: 'combustion',
} as Motorcycle;
const log = garageLog(task);
/**
 * Made for NOW and, in the envelope, also fetched at NOW, so that the shifted calls find it a year
 * away from their present.
 */
const forecast = inventForecast({ latitude: 55, longitude: 37, timezone: 'auto' }, NOW);
const envelope = { version: 1, fetchedAt: NOW, stale: false, data: forecast };

/**
 * Turns a thrown error into its text. A refusal then counts as an answer that can be compared with
 * the others, instead of ending the test.
 */
const tryTo = (action: () => unknown) => {
  try {
    return action();
  } catch (error) {
    return String(error);
  }
};

/**
 * Serves the functions that take a Date. A missing time has to stay undefined: `new
 * Date(undefined)` is an invalid date, not a missing argument, so the function's own default would
 * not be used.
 */
const date = (now?: number) => (now === undefined ? now : new Date(now));

// A row must hand `now` on even when it is undefined. If it filled in a time itself, the test
// would check the row and not the function.
test.each<[string, (now?: number) => unknown]>([
  ['activeRideSearch', (now) => activeRideSearch(search, now)],
  ['activitySummary', (now) => activitySummary([ride], 'month', now)],
  ['buildMapItems', (now) => buildMapItems({ searches: [search] }, resetMapFilters(), date(now))],
  ['canSendEventMessage', (now) => canSendEventMessage(event, now)],
  ['eventEditingEnded', (now) => eventEditingEnded(event, now)],
  ['eventHasEnded', (now) => eventHasEnded(event, now)],
  ['eventParticipationEnded', (now) => eventParticipationEnded(event, now)],
  ['filterEvents', (now) => filterEvents([event], {}, now)],
  ['eventFieldErrors', (now) => eventFieldErrors(input, now)],
  ['validateEventInput', (now) => tryTo(() => validateEventInput(input, now))],
  ['filterRaces', (now) => filterRaces(races, {}, now ? localDate(now) : undefined)],
  ['formatEventPeriod', (now) => formatEventPeriod(SOON, 120, null, now)],
  ['getMaintenanceItems', (now) => getMaintenanceItems(projectGarage(log, motorcycle), now)],
  ['groupMemberStatus', (now) => groupMemberStatus(member, false, true, false, now)],
  ['hasMemberPosition', (now) => hasMemberPosition(member, now)],
  ['mapMemberGroups', (now) => mapMemberGroups([member], null, now)],
  ['memberStatus', (now) => memberStatus(member, now)],
  ['mergeActivity', (now) => mergeActivity('rider', [ride], [], now)],
  ['offerDeadline', (now) => tryTo(() => offerDeadline(SOON, now))],
  ['parseForecast', (now) => parseForecast(forecast, now)],
  ['parseForecastEnvelope', (now) => tryTo(() => parseForecastEnvelope(envelope, now))],
  ['pendingMessageStatus', (now) => pendingMessageStatus(message, now)],
  ['planGarageReminders', (now) => planGarageReminders(ownerId, log, [motorcycle], now)],
  ['requestedDatesError', (now) => requestedDatesError(['2026-09-12'], date(now))],
  [
    'selectDiscoveryItems',
    (now) => selectDiscoveryItems(items, defaultDiscoveryFilters(), {}, now),
  ],
  ['selectGarageOverview', (now) => selectGarageOverview(ownerId, [motorcycle], log, now)],
  [
    'selectMapIntentItems',
    (now) => selectMapIntentItems({ races }, defaultMapIntent(), {}, date(now)),
  ],
  ['unexpiredRiders', (now) => unexpiredRiders([visible], now)],
  ['validMeasurement', (now) => validMeasurement(fix, now)],
])('%s takes the present when nobody says when', (_, ask) => {
  // Must come before the first `ask()`, which has no time of its own and depends on the clock.
  setWallTime(NOW);
  expect(ask()).toEqual(ask(NOW));
  // The pairs differ as soon as one of the two shifted answers does. A function that says false a
  // year earlier and at NOW but true a year later gives [false, true] against [false, false], and
  // passes.
  expect([ask(NOW - YEAR_MS), ask(NOW + YEAR_MS)]).not.toEqual([ask(), ask()]);
});
