import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { ExplorationCatalog } from '@/lib/exploration/records';
import { placeOf } from '@/scripts/buildExplorationPlaces/placeRows';

const FILE = path.join(__dirname, '../../assets/exploration/places.tsv');

/** Raise it when rides must be derived anew: phones and server do so for each version of the catalog. */
const DERIVATION = 1;

/** Shown wherever progress in places is; the licences of the boundaries ask for it. */
const ATTRIBUTION =
  'Границы: © участники OpenStreetMap (ODbL), geoBoundaries (CC BY 3.0). Города: GeoNames (CC BY 4.0)';

/** The places that this version of the service brings along. */
export function readShippedCatalog(): ExplorationCatalog {
  const text = readFileSync(FILE, 'utf8');
  return {
    version: createHash('sha256').update(`${DERIVATION}\n${text}`).digest('hex').slice(0, 8),
    attribution: ATTRIBUTION,
    // Many towns have no boundary of their own in the data, so no country is complete.
    completeCountries: [],
    places: text.trimEnd().split('\n').map(placeOf),
  };
}
