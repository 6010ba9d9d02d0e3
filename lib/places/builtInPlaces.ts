import duplicates from '@/assets/places/duplicate-tracks.json';
import snapshot from '@/assets/places/places.json';

import type { DuplicateTrackGroup } from './duplicateTracks';
import type { PlaceSnapshot } from './place';

/* Load this module on demand: see `placeCatalog`. */

export const PLACE_SNAPSHOT = snapshot as unknown as PlaceSnapshot;
export const DUPLICATE_TRACKS: readonly DuplicateTrackGroup[] = duplicates.groups;
