import { useEffect, useEffectEvent, useState } from 'react';

import { announceCatalogChange, useCatalogs } from '@/lib/catalogs/catalogVersion';
import { useRetryOnline } from '@/lib/platform/networkReturn';

import type { Place, PlaceCatalogMetadata } from './place';

/*
 * The places in force. A change brings a new list and never touches the old one, so whoever holds
 * a list keeps a whole one. Components take it from `usePlaces` and hand it on to the lookups here:
 * that way they follow a change.
 */

/** Empty until `loadPlaceCatalog` is done. */
export let PLACES: readonly Place[] = [];
export let META: PlaceCatalogMetadata | null = null;

const indexes = new WeakMap<readonly Place[], ReadonlyMap<string, Place>>();

function indexOf(places: readonly Place[]): ReadonlyMap<string, Place> {
  const known = indexes.get(places);
  if (known) return known;
  const index = new Map(
    places.flatMap((place) =>
      [place.id, ...(place.legacyIds ?? [])].map((id) => [id, place] as const),
    ),
  );
  indexes.set(places, index);
  return index;
}

/** By the id of today or an earlier one. */
export function getPlace(id: string | null | undefined, places = PLACES): Place | undefined {
  return id ? indexOf(places).get(id) : undefined;
}

/** Ids of places are compared in this form only. */
export function canonicalPlaceId(id: string, places = PLACES): string {
  return getPlace(id, places)?.id ?? id;
}

/** All ids under which the place may have been saved. */
export function placeFavoriteIds(id: string): string[] {
  const place = getPlace(id);
  return place ? [place.id, ...(place.legacyIds ?? [])] : [id];
}

const readBuiltIn = () => import('./builtInPlaces');

/** In one step: nobody ever sees half of a change. */
function install(places: readonly Place[], metadata: PlaceCatalogMetadata): void {
  PLACES = places;
  META = { ...metadata, count: PLACES.length };
  announceCatalogChange();
}

/** Takes the place of the whole catalog; the list has passed `validatePlaces`. */
export async function replacePlaceCatalog(
  places: readonly Place[],
  metadata: PlaceCatalogMetadata,
): Promise<void> {
  const { deduplicatePlaces } = await readBuiltIn();
  install(deduplicatePlaces(places), metadata);
}

let loading: Promise<void> | undefined;

/** What ships with the app. It is large, so it stays on the disk until somebody needs places. */
export function loadPlaceCatalog(): Promise<void> {
  loading ??= readBuiltIn().then(
    ({ PLACE_SNAPSHOT: { places, metadata }, deduplicatePlaces }) => {
      // A newer catalog may have arrived meanwhile.
      if (!META) install(deduplicatePlaces(places), metadata);
    },
    (error: unknown) => {
      loading = undefined;
      throw error;
    },
  );
  return loading;
}

/** For components: the places in force, null while they load. */
export function usePlaces(): {
  places: readonly Place[] | null;
  failed: boolean;
  reload: () => void;
} {
  const [failed, setFailed] = useState(false);
  const load = () => loadPlaceCatalog().catch(() => setFailed(true));
  const begin = useEffectEvent(load);
  useEffect(() => void begin(), []);
  const reload = () => {
    setFailed(false);
    void load();
  };
  useRetryOnline(failed, reload);
  return { places: useCatalogs(() => (META ? PLACES : null)), failed, reload };
}
