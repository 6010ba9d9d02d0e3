/*
 * Checks that folding an activity can't be noticed, neither when its fields are read nor in the
 * JSON that is written. The plain `ride` is the measure for both.
 */
import { EMPTY_CATALOG, type ExplorationActivity } from './records';
import { foldActivity } from './fold';
import { jsonParts, jsonText } from './jsonParts';

const ride: ExplorationActivity = {
  version: 1,
  id: 'velq:1',
  source: 'velq',
  startedAt: '2026-05-01T08:00:00.000Z',
  endedAt: '2026-05-01T09:00:00.000Z',
  fingerprint: 'x',
  catalogVersion: '1',
  coverage: {
    type: 'Feature',
    properties: {},
    geometry: {
      type: 'Polygon',
      coordinates: [
        [
          [30, 60],
          [31, 60],
          [31, 61],
          [30, 60],
        ],
      ],
    },
  },
  buckets: [{ id: '1', center: [30, 60], meters: 50 }],
  placeMeters: { vyborg: 50 },
  distanceM: 50,
};

test('a folded activity reads and is written like the whole one', async () => {
  expect(foldActivity(ride)).toEqual(ride);
  expect(foldActivity({ ...ride, coverage: null }).coverage).toBeNull();
  const written = { rides: [foldActivity(ride), null], catalog: EMPTY_CATALOG };
  const whole = JSON.stringify({ rides: [ride, null], catalog: EMPTY_CATALOG });
  expect(JSON.stringify(written)).toBe(whole);
  const parts: string[] = [];
  // Both ways of writing must agree: `JSON.stringify` goes through the getters, while `jsonParts`
  // takes the kept text as one piece, even beyond the 50 characters asked for.
  await jsonParts(written, 50, async (part) => void parts.push(part));
  expect(parts.join('')).toBe(whole);
});

test('a changed copy of a folded activity is written with its change', () => {
  // The spread makes a new object without kept text, so it is written field by field and the old
  // fingerprint can't come back.
  const changed = { ...foldActivity(ride), fingerprint: 'y', buckets: [] };
  expect(jsonText(changed)).toBe(JSON.stringify({ ...ride, fingerprint: 'y', buckets: [] }));
});
