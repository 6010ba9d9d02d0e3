/*
 * Rebuilds the town database from its tables and demands the very bytes that ship, then spoils one
 * row at a time and expects `checkRows` to refuse it.
 */
import { readFileSync } from 'node:fs';

import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm';

import shipped from '@/assets/search/cities-v2.db';

import { checkRows } from './check';
import { cityDatabase } from './database';
import { cityRows, type CityRow } from './rows';
import { readPlaces, readRegions } from './source';

const { sqliteEngine } = globalThis as unknown as { sqliteEngine: Sqlite3Static };

const rows = cityRows(readRegions(), readPlaces());

it('gives the very file that ships with the app', () => {
  checkRows(rows);
  const bytes = Buffer.from(cityDatabase(sqliteEngine, rows));
  // On a difference, build the database anew: npx tsx scripts/buildCities
  expect(bytes.equals(readFileSync(String(shipped)))).toBe(true);
});

// Regions have ids of 0 and below, so 7 can't be one. The title is one letter over the limit, the
// latitude one degree.
it.each<[string, (row: CityRow) => Partial<CityRow>]>([
  ['it has no region', () => ({ regionId: 7 })],
  ['it has no region', () => ({ regionId: null })],
  ['used twice', () => ({ id: rows[500]?.id })],
  ['blank or too long', ({ payload }) => ({ payload: { ...payload, title: 'я'.repeat(101) } })],
  ['not on Earth', ({ payload }) => ({ payload: { ...payload, coordinate: [60, 91] } })],
])('refuses a town when %s', (fault, change) => {
  // Places come after the regions, so the last row is a town, as these faults need.
  const last = rows[rows.length - 1] as CityRow;
  expect(() => checkRows([...rows.slice(0, -1), { ...last, ...change(last) }])).toThrow(fault);
});
