import { writeFileSync } from 'node:fs';
import path from 'node:path';

import { buildCatalog } from './catalog';

/*
 * Makes the place catalog that ships with the app from `assets/places/source` and the towns of the
 * search:
 *
 *     npx tsx scripts/buildPlaces
 */
const FOLDER = path.join(__dirname, '../../assets/places');

const { places, duplicates } = buildCatalog();
writeFileSync(path.join(FOLDER, 'places.json'), places);
writeFileSync(path.join(FOLDER, 'duplicate-tracks.json'), duplicates);
