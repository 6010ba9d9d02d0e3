import snapshot from '@/assets/places/places.json';

import type { PlaceSnapshot } from './place';

/* Load this module on demand, for its size and that of the groups: see `placeCatalog`. */

export { deduplicatePlaces } from './duplicateTracks';

export const PLACE_SNAPSHOT = snapshot as unknown as PlaceSnapshot;
