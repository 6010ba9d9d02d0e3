/*
 * Builds the texts of both catalog files in memory and leaves the writing to its caller. Source
 * objects become places and duplicate groups, and hashes of the inputs and scripts go in front of
 * them as a record of their origin. No clock or random value enters the texts, so unchanged inputs
 * give the same texts again.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { PlaceSnapshot } from '@/lib/places/place';

import { placeRecords } from './records';
import { readObjects, SOURCE_FILE } from './source';

/** The day of the newest data in the source. */
const SNAPSHOT_DATE = '2026-09-30';

/**
 * The texts are hashed as one run with nothing between them, so "ab", "c" gives the same result as
 * "a", "bc".
 */
const sha256 = (...texts: string[]) => {
  const hash = createHash('sha256');
  for (const text of texts) hash.update(text);
  return hash.digest('hex');
};

const sha256OfScripts = (...files: string[]) =>
  sha256(...files.map((file) => readFileSync(path.join(__dirname, file), 'utf8')));

/** One record a line, so that a change shows as a change of that line. */
const lines = (records: readonly object[]) =>
  `[\n${records.map((record) => JSON.stringify(record)).join(',\n')}\n]`;

/** The two files that the app ships. */
export function buildCatalog(): { places: string; duplicates: string } {
  const { places, groups } = placeRecords(readObjects());
  // Any edit to these two scripts, even to a comment, changes this hash and with it both files.
  const generatorSha256 = sha256OfScripts('records.ts', 'landmark.ts');
  const sourceSha256 = sha256(readFileSync(SOURCE_FILE, 'utf8'));
  const metadata: PlaceSnapshot['metadata'] = {
    version: `${SNAPSHOT_DATE}-v2`,
    snapshotDate: SNAPSHOT_DATE,
    count: places.length,
    catalogSha256: sha256(JSON.stringify(places)),
    generatorSha256,
    sources: [
      {
        name: 'OpenStreetMap',
        url: 'https://www.openstreetmap.org/copyright',
        license: 'https://opendatacommons.org/licenses/odbl/1-0/',
        attribution: '© OpenStreetMap contributors',
      },
      {
        name: 'GeoNames',
        url: 'https://www.geonames.org/',
        license: 'https://creativecommons.org/licenses/by/4.0/',
        attribution: 'GeoNames · CC BY 4.0',
      },
    ],
  };
  const origin = {
    version: 1,
    basis: 'joined_osm_tracks',
    sourceSha256,
    exporterSha256: sha256OfScripts('catalog.ts'),
    generatorSha256,
    rawSources: [{ path: 'source/osm.tsv', sha256: sourceSha256 }],
  };
  // The slice cuts the closing brace off the origin object, so that groups and reviewIds follow as
  // further fields of it; the brace at the end of the template closes it again.
  return {
    places: `{"metadata":${JSON.stringify(metadata)},"places":${lines(places)}}\n`,
    duplicates: `${JSON.stringify(origin).slice(0, -1)},"groups":${lines(groups)},"reviewIds":[]}\n`,
  };
}
