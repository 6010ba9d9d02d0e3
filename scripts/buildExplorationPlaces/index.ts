/*
 * Joins boundaries with the names and centres of the search's tables and writes them as one table
 * of places. It runs from top to bottom: both tables become maps by code and id, each boundary
 * looks up its entry there, and the sorted places go out as a line each.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import type { FeatureCollection, MultiPolygon, Polygon } from 'geojson';

import type { ExplorationPlace } from '@/lib/exploration/records';

import { readPlaces, readRegions } from '../buildCities/source';
import { rowOf } from './placeRows';

/*
 * Renews the places in which riders' progress is measured from real boundaries, `regions.geojson` and
 * `city-boundaries.geojson` in a folder. Names and centres come from the search's tables.
 *
 *     npx tsx scripts/buildExplorationPlaces FOLDER
 */

type Boundaries<Properties> = FeatureCollection<Polygon | MultiPolygon, Properties>;

/**
 * Without an argument the files are looked for in the current directory.
 */
const [folder = ''] = process.argv.slice(2);

/**
 * `JSON.parse` checks no types, so `Properties` has to match what the file holds.
 */
function read<Properties>(name: string): Boundaries<Properties>['features'] {
  const text = readFileSync(path.join(folder, name), 'utf8');
  return (JSON.parse(text) as Boundaries<Properties>).features;
}

/**
 * The fixed locale keeps the order independent of the machine's language.
 */
const byName = (a: ExplorationPlace, b: ExplorationPlace) => a.name.localeCompare(b.name, 'ru');

/**
 * Has the form of the region keys in the search's payloads; towns refer to their region by it.
 */
const regionId = (code: string) => `region:${code}`;
const knownRegions = new Map(readRegions().map((region) => [region.code, region]));
const knownTowns = new Map(readPlaces().map((town) => [town.id, town]));

const regions = read<{ code: string; country: string }>('regions.geojson').map(
  ({ properties: { code, country }, geometry }): ExplorationPlace => {
    // Each boundary needs an entry in the table: for an unknown code this line throws, and nothing
    // is written.
    const { name, lon, lat } = knownRegions.get(code)!;
    return {
      id: regionId(code),
      kind: 'region',
      name,
      country,
      regionId: null,
      center: [lon, lat],
      boundary: { type: 'Feature', properties: {}, geometry },
      source: country === 'BY' ? 'geoBoundaries' : 'OpenStreetMap',
      boundaryVersion: '2024-01',
    };
  },
);

interface TownProperties {
  id: number;
  country: string;
  region: string;
  osm_date: string | null;
}

/**
 * A town without a date of its own gets the same version as the regions.
 */
const towns = read<TownProperties>('city-boundaries.geojson').map(
  ({ properties: { id, country, region, osm_date: date }, geometry }): ExplorationPlace => {
    const { name, lon, lat } = knownTowns.get(id)!;
    return {
      id: `city:${id}`,
      kind: 'city',
      name,
      country,
      regionId: regionId(region),
      center: [lon, lat],
      boundary: { type: 'Feature', properties: {}, geometry },
      source: 'OpenStreetMap',
      boundaryVersion: date ?? '2024-01',
    };
  },
);

/**
 * Sorted by name within each group, so the order of the features in the input hardly matters.
 */
const places = [...regions.sort(byName), ...towns.sort(byName)];
const file = path.join(__dirname, '../../assets/exploration/places.tsv');
writeFileSync(file, places.map((place) => `${rowOf(place)}\n`).join(''));
console.log(`${regions.length} regions, ${towns.length} towns`);
