import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import type { Feature, FeatureCollection } from 'geojson';

import { sharedBorders, simplify } from './lines';
import { encodeLine, type Position } from './polyline';
import { SOURCE_FOLDER } from './source';

/*
 * Renews the lean source files of the base map from GeoJSON, named as the files here:
 *
 *     npx tsx scripts/buildBasemap/importGeoJson FOLDER
 *
 * `regions.geojson` holds the areas of regions; only the borders between them are kept.
 */

const [folder = ''] = process.argv.slice(2);

function features(name: string): Feature[] {
  const text = readFileSync(path.join(folder, `${name}.geojson`), 'utf8');
  return (JSON.parse(text) as FeatureCollection).features;
}

/** Every line or area of a feature on its own: an area is a list of rings. */
function partsOf({ geometry }: Feature): Position[][][] {
  switch (geometry.type) {
    case 'LineString':
      return [[geometry.coordinates as Position[]]];
    case 'MultiLineString':
      return geometry.coordinates.map((line) => [line as Position[]]);
    case 'Polygon':
      return [geometry.coordinates as Position[][]];
    case 'MultiPolygon':
      return geometry.coordinates as Position[][][];
    default:
      throw new Error(`${geometry.type} has no place on the base map`);
  }
}

function write(name: string, shapes: { kind: string; lines: Position[][] }[]): void {
  const rows = shapes.map(({ kind, lines }) => `${kind}\t${lines.map(encodeLine).join(' ')}\n`);
  writeFileSync(path.join(SOURCE_FOLDER, `${name}.tsv`), rows.join(''));
  console.log(`${name}: ${shapes.length}`);
}

mkdirSync(SOURCE_FOLDER, { recursive: true });
for (const name of ['land', 'urban', 'lakes', 'rivers', 'railways', 'roads', 'borders', 'world']) {
  write(
    name,
    features(name).flatMap((feature) => {
      const kind = String(feature.properties?.class ?? feature.properties?.kind ?? '-');
      return partsOf(feature).map((lines) => ({ kind, lines }));
    }),
  );
}

const regions = ['RU', 'BY'].flatMap((country) =>
  sharedBorders(
    features('regions')
      .filter((feature) => feature.properties?.country === country)
      .flatMap((feature) => partsOf(feature).flat()),
  ),
);
write(
  'regions',
  regions.map((line) => ({ kind: '-', lines: [simplify(line, 0.004)] })),
);
