import { PLACE_CATEGORIES, type Place, type PlaceCategory } from '@/lib/places/place';

import { isOnEarth, type Coordinate } from './coordinate';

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
  href: string | { pathname: '/place/[id]'; params: { id: string } };
  posterUrl?: string;
  /** These three are of places only. */
  categoryLabel?: string;
  color?: string;
  placeCategory?: PlaceCategory;
}

export interface MapFilters {
  categories: Record<MapCategory, boolean>;
}

/** A fresh copy: the caller may change it. */
export function resetMapFilters(): MapFilters {
  return { categories: { search: true, race: true, event: true, rider: true, place: true } };
}

/** Address and region in one line; said once where they are the same. */
function locationLabel(texts: (string | null)[]): string {
  const spellings = new Map<string, string>();
  for (const text of texts) {
    if (!text?.trim()) continue;
    spellings.set(text.toLowerCase().replaceAll('ё', 'е').trim(), text);
  }
  return [...spellings.values()].join(', ');
}

function placeItem(place: Place, category: PlaceCategory): MapItem {
  return {
    key: `place:${place.id}`,
    id: place.id,
    category: 'place',
    title: place.name,
    subtitle: locationLabel([place.address, place.region]),
    meta: '',
    categoryLabel: place.categories.map((key) => PLACE_CATEGORIES[key].label).join(' · '),
    color: PLACE_CATEGORIES[category].color,
    placeCategory: category,
    coordinate: [place.longitude, place.latitude],
    href: { pathname: '/place/[id]', params: { id: place.id } },
  };
}

/** The markers of the data under the filters, each place once. */
export function buildMapItems(
  data: { places?: readonly Place[] },
  filters: MapFilters,
  now = new Date(),
): MapItem[] {
  if (Number.isNaN(now.getTime()) || !filters.categories.place) return [];
  const items = new Map<string, MapItem>();
  for (const place of data.places ?? []) {
    const [category] = place.categories;
    if (category && isOnEarth(place) && !items.has(place.id)) {
      items.set(place.id, placeItem(place, category));
    }
  }
  return [...items.values()];
}

export type MarkerIcon = Exclude<MapCategory, 'place'> | PlaceCategory;

/** The name of an item's marker picture. */
export function mapMarkerIcon({ category, placeCategory }: MapItem): MarkerIcon {
  return category === 'place' ? (placeCategory ?? 'track_unspecified') : category;
}
