/*
 * Compares `parseWithCoverage` with the record that went into the JSON, for land of various shapes
 * and sizes, and counts the pauses it takes on the way.
 */
import { parseWithCoverage } from './coverageText';
import type { ExplorationCoverage } from './records';

const ring = (positions: number, lng: number) =>
  Array.from({ length: positions }, (_, index) => [lng + index / 1e5, -1 - index / 1e6]);

const coverage = (geometry: unknown) =>
  ({ type: 'Feature', properties: {}, geometry }) as ExplorationCoverage;

test.each<[string, unknown]>([
  ['one long outline', { type: 'Polygon', coordinates: [ring(20_000, 30)] }],
  [
    'outlines with holes',
    {
      type: 'MultiPolygon',
      coordinates: Array.from({ length: 300 }, (_, lng) => [ring(4 + lng, lng / 2), ring(5, lng)]),
    },
  ],
  [
    'fields in another order',
    { coordinates: [ring(4, 1), ring(9000, 30), ring(4, 2)], type: 'Polygon' },
  ],
  ['a short outline', { type: 'Polygon', coordinates: [ring(4, 30)] }],
])('land is read in pieces: %s', async (_what, geometry) => {
  const pause = jest.fn(async () => {});
  // The name looks like the start of the land. As JSON its quotes are escaped, so the search has
  // to pass it by and find the real field.
  const record = {
    name: '"coverage":{"coordinates":[',
    coverage: coverage(geometry),
    boundary: coverage({ type: 'Polygon', coordinates: [ring(5, 3)] }),
  };
  const text = JSON.stringify(record);
  expect(await parseWithCoverage<typeof record>(text, (value) => value.coverage, pause)).toEqual(
    record,
  );
  // A piece ends at the first gap between positions after 50,000 characters, thus well before
  // 60,000. For the short outline the bound is 0: it may be read without a pause.
  expect(pause.mock.calls.length).toBeGreaterThanOrEqual(Math.floor(text.length / 60_000));
});

test('a record without land is read as well', async () => {
  // The boundary has coordinates too, but they must not be taken for those of the land.
  const record = { coverage: null, boundary: coverage({ type: 'Polygon', coordinates: [] }) };
  const read = parseWithCoverage(
    JSON.stringify(record),
    () => record.boundary,
    async () => {},
  );
  expect(await read).toEqual(record);
});
