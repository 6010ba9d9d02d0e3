import { asciiJson } from '@/lib/exploration/asciiJson';
import { parseCatalog } from '@/lib/exploration/parsers';

import { readShippedCatalog } from './catalog';

test('phones accept the places that come with the service', () => {
  const text = asciiJson(readShippedCatalog());
  expect(Buffer.byteLength(text)).toBe(text.length);
  const { places, completeCountries, attribution } = parseCatalog(JSON.parse(text));
  const regions = new Set(places.filter(({ kind }) => kind === 'region').map(({ id }) => id));
  expect(regions.size).toBeGreaterThan(80);
  const towns = places.filter(({ kind }) => kind === 'city');
  expect(towns.length).toBeGreaterThan(150);
  expect(towns.filter(({ regionId }) => !regions.has(regionId!))).toEqual([]);
  expect(completeCountries).toEqual([]);
  expect(attribution).toContain('© участники OpenStreetMap');
});
