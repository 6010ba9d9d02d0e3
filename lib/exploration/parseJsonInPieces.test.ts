/*
 * Checks that reading JSON in pieces gives the value that went in, however the text is divided,
 * and that broken text is rejected with a SyntaxError.
 */
import { parseJsonInPieces } from './parseJsonInPieces';

const ring = (positions: number, lng: number) =>
  Array.from({ length: positions }, (_, index) => [lng + index / 1e5, -1 - index / 1e6]);

/**
 * Names and texts hold quotes, brackets, colons and backslashes, which must not be taken for
 * structure when a cut is chosen.
 */
const RECORDS: [string, unknown][] = [
  ['one long outline', { type: 'Polygon', coordinates: [ring(20_000, 30)], last: null }],
  [
    'many short ones',
    Array.from({ length: 300 }, (_, lng) => [ring(4 + lng, lng / 2), ring(5, lng)]),
  ],
  [
    'places with their names',
    {
      places: Array.from({ length: 3000 }, (_, id) => ({
        name: `"${id}", {[\\`,
        2: { 1: ring(5, id), '': {} },
        1: [[], {}, 'a:b'],
      })),
      version: '1',
    },
  ],
  ['fields in great number', Object.fromEntries(ring(9000, 3).map((pair, id) => [`"${id}`, pair]))],
  ['little', { error: null }],
  ['a single text', '"coordinates":['],
];

test.each(RECORDS)('comes out as it went in: %s', async (_what, record) => {
  for (const text of [JSON.stringify(record), JSON.stringify(record, null, 1)]) {
    const pause = jest.fn(async () => {});
    expect(await parseJsonInPieces([text], pause)).toEqual(record);
    // A pause follows each slice of 50,000 characters: 120,000 characters give three, and at least
    // two are asked for.
    expect(pause.mock.calls.length).toBeGreaterThanOrEqual(Math.floor(text.length / 60_000));
    // The `s` flag lets the dot match the line breaks of the indented text; without it they would
    // be lost between parts.
    const parts = text.match(/.{1,7001}/gsu) ?? [];
    expect(await parseJsonInPieces(parts, pause)).toEqual(record);
  }
});

test('a text that is cut short or damaged is refused', async () => {
  const text = JSON.stringify(ring(20_000, 30));
  // The cut at 90,000 comes after a first piece has already been read, so the error has to surface
  // at the end.
  const damaged = [
    text.slice(0, -1),
    text.slice(0, 90_000),
    `${text}]`,
    text.replace(']', '}'),
    '',
  ];
  for (const one of damaged) {
    await expect(parseJsonInPieces([one], async () => {})).rejects.toThrow(SyntaxError);
  }
});
