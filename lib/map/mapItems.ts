/*
 * Describes the one marker shape that the map uses for every category, along with the label and
 * colour of each. `mapMarkerIcon` and `inMapViewport` work on a finished `MapItem`: the first
 * names its picture, the second tells whether it is in sight.
 */
import type { Href } from 'expo-router';

import type { PlaceCategory } from '@/lib/places/place';
import { isOnEarth, type Coordinate, type MapBounds } from '@/lib/geo/coordinate';

export type MapCategory = 'search' | 'race' | 'event' | 'rider' | 'place';

/** What the map shows as one marker. */
export interface MapItem {
  /** "<category>:<id>". */
  key: string;
  id: string;
  category: MapCategory;
  title: string;
  subtitle: string;
  meta: string;
  coordinate: Coordinate;
  href: Href;
  posterUrl?: string;
  /** These three are of places only. */
  categoryLabel?: string;
  color?: string;
  placeCategory?: PlaceCategory;
}

export const mapCategoryLabels: Readonly<Record<MapCategory, string>> = {
  search: 'Хотят кататься',
  race: 'Гонки',
  event: 'Выезды',
  rider: 'Райдеры',
  place: 'Места',
};

export const mapCategoryColors: Readonly<Record<MapCategory, string>> = {
  search: '#55BC80',
  race: '#FF6B35',
  event: '#A78BFA',
  rider: '#5AA9F5',
  place: '#FF6B35',
};

export type MarkerIcon = Exclude<MapCategory, 'place'> | PlaceCategory;

/** The name of an item's marker picture. */
export function mapMarkerIcon({ category, placeCategory }: MapItem): MarkerIcon {
  // A place without a category still gets a picture, that of a track of unspecified kind.
  return category === 'place' ? (placeCategory ?? 'track_unspecified') : category;
}

const isPosition = ([longitude, latitude]: Coordinate) => isOnEarth({ longitude, latitude });

/** Whether the item lies in the visible area, which may reach across the antimeridian. */
export function inMapViewport({ coordinate }: MapItem, bounds: MapBounds | null): boolean {
  // An item with an impossible position is never visible, not even when the bounds are still null
  // and all others count as visible.
  if (!isPosition(coordinate)) return false;
  if (!bounds) return true;
  const [[east, north], [west, south]] = [bounds.ne, bounds.sw];
  if (!isPosition(bounds.ne) || !isPosition(bounds.sw) || south > north) return false;
  const [longitude, latitude] = coordinate;
  if (latitude < south || latitude > north) return false;
  // An area with its west edge greater than its east edge crosses the antimeridian. From 170 to
  // -170, longitudes 175 and -175 lie inside and 0 does not.
  return west <= east
    ? longitude >= west && longitude <= east
    : longitude >= west || longitude <= east;
}
