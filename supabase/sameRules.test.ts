/*
 * Sends odd and valid payloads to the database's validators and to the phones' own, then compares
 * the verdicts. For garage events the two must agree both ways. For workouts only one direction
 * counts: what the server takes, phones must be able to read. One backend serves all the tests,
 * and each test sends its whole list in a single query, where the database unpacks the JSON into
 * rows.
 */
import { parseActivity } from '@/lib/exploration/parsers';
import type { ExplorationActivity } from '@/lib/exploration/records';
import type { GaragePayloads } from '@/lib/garage/garageEvents';
import { isStoredGarageEvent } from '@/lib/garage/validateGarageEvent';
import { startTestBackend, type TestBackend } from '@/test/backend';
import { oddRecords } from '@/test/oddValues';

/*
 * What phones of one rider exchange. They refuse all of a log with one entry that breaks their rules, so
 * the server has to know the same rules.
 */

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());

const ID = '0dd00000-0000-4000-8000-000000000000';
const TIME = '2025-05-02T07:00:00.000Z';

/**
 * Valid values that lie near an edge: a leap day (2028 has a 29th of February), an id in upper
 * case, an empty note, a title with Cyrillic letters and an emoji.
 */
const PAYLOADS: GaragePayloads = {
  settings: {
    year: 2021,
    engineType: '2T',
    fuelSystem: 'injection',
    notificationsEnabled: true,
    warningHours: 5.5,
    warningDays: 14,
  },
  template: { engineType: '4T', baselineHours: 12, baselineDate: '2026-05-02' },
  task: {
    id: 'builtin:air-filter',
    title: 'Фильтр 🔧',
    interval: 12,
    unit: 'months',
    enabled: true,
    source: 'template',
    customInterval: false,
    baselineHours: 0.1,
    baselineDate: '2026-05-02',
    dueHoursOverride: 100,
    dueDateOverride: '2028-02-29',
  },
  service: { recordId: ID, taskIds: ['a', 'б'], date: '2026-05-02', hours: 40.25, note: '' },
  service_void: { recordId: ID },
  reading: {
    hours: 40,
    observedAt: TIME,
    coveredUsageIds: [ID.toUpperCase()],
    note: 'Со счётчика',
  },
  usage: { hours: 1.5, endedAt: TIME, source: 'ride', sessionId: ID },
};

test.each(Object.entries(PAYLOADS))('%s: phones and server agree', async (kind, valid) => {
  // Phones cut the first off from the ends of a title, but not the others.
  const blank = ['\u3000', '\u200b', '\u0085'].map((title) => ({ ...valid, title }));
  // The valid payload has to stay first, since the last check reads its verdict from the first
  // row.
  const payloads = [valid, ...oddRecords<object>(valid), ...blank, { ...valid, more: 1 }, {}, []];
  const { rows } = await backend.db.query<{ payload: object; taken: boolean }>(
    `select payload, private.is_garage_payload($1, payload) as taken from jsonb_array_elements($2) payload`,
    [kind, JSON.stringify(payloads)],
  );
  // The envelope is the same valid one each time, so a different verdict can only come from the
  // payload.
  const envelope = { id: ID, ownerId: ID, motorcycleId: ID, createdAt: TIME };
  const differ = rows.filter(
    ({ payload, taken }) => taken !== isStoredGarageEvent({ ...envelope, kind, payload }),
  );
  expect(differ).toEqual([]);
  // Without this the test would also pass if both sides refused everything.
  expect(rows[0]!.taken).toBe(true);
});

/**
 * A GeoJSON ring needs at least four positions, and the last has to repeat the first.
 */
const RING = [
  [37, 55],
  [37.1, 55],
  [37, 55.1],
  [37, 55],
];
const ACTIVITY: ExplorationActivity = {
  version: 1,
  id: 'apple_health:1',
  source: 'apple_health',
  startedAt: TIME,
  endedAt: '2025-05-02T08:00:00.000Z',
  fingerprint: 'f',
  catalogVersion: '1',
  coverage: {
    type: 'Feature',
    properties: {},
    geometry: { type: 'MultiPolygon', coordinates: [[RING]] },
  },
  buckets: [{ id: 'b', center: [37, 55], meters: 90 }],
  placeMeters: { 'city:1': 90 },
  distanceM: 100,
};

test('a workout that the server takes can be read by phones', async () => {
  // The third names the same moments in other notations: 10:00 at +0300 is 07:00 UTC, as in TIME,
  // and its end leaves out the seconds. The last is a valid activity wrapped in an array.
  const activities = [
    ACTIVITY,
    { ...ACTIVITY, coverage: null },
    { ...ACTIVITY, startedAt: '2025-05-02T10:00:00+0300', endedAt: '2025-05-02T08:00Z' },
    ...oddRecords(ACTIVITY),
    [ACTIVITY],
  ];
  const { rows } = await backend.db.query<{ activity: object; taken: boolean }>(
    `select activity, private.is_health_activity($1, activity) as taken from json_array_elements($2) activity`,
    [ACTIVITY.id, JSON.stringify(activities)],
  );
  // The parser may refuse by throwing or by returning nothing; both count as unreadable.
  const isRead = (activity: object) => {
    try {
      return Boolean(parseActivity(activity));
    } catch {
      return false;
    }
  };
  expect(rows.filter(({ activity, taken }) => taken && !isRead(activity))).toEqual([]);
  // The check above would hold if the server took nothing, so the three valid forms must be taken.
  expect(rows.slice(0, 3).map(({ taken }) => taken)).toEqual([true, true, true]);
});
