/*
 * Holds the joined parts against `JSON.stringify`, with empty, undefined, mixed and deeply nested
 * values.
 */
import { jsonParts } from './jsonParts';

const ring = (positions: number) => Array.from({ length: positions }, (_, at) => [at / 7, -at]);

test('the parts are the text of the record, and none is long', async () => {
  const record = {
    none: undefined,
    outline: [[ring(50_000)], [ring(4), ring(5)]],
    rides: Array.from({ length: 60 }, (_, id) => ({ id: `"${id}"`, way: ring(500), more: [] })),
    empty: [[], {}, [[]], null],
    mixed: [1, [2], { three: undefined }, 'четыре'],
  };
  const parts: string[] = [];
  await jsonParts(record, 100_000, async (part) => void parts.push(part));
  expect(parts.join('')).toBe(JSON.stringify(record));
  // A part ends only after the piece that reaches 100,000 characters, so it may be longer by that
  // piece.
  expect(Math.max(...parts.map(({ length }) => length))).toBeLessThan(150_000);
});
