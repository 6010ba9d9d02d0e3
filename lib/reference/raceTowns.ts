/*
 * Keeps the race locations, pins and towns alike, bundled until a replacement arrives.
 */
import raceLocations from '@/assets/catalogs/race-locations.json';

import { createReferenceList } from './referenceList';

export const raceTowns = createReferenceList('race_locations', raceLocations.entries);

export const getRaceLocations = raceTowns.get;
