import { haversineDistance } from '@/lib/track/geometry';

import { PLACE_CATEGORIES, primaryCategory, type Place, type PlaceFilter } from './place';
import { canonicalPlaceId, PLACES } from './placeCatalog';

interface Point {
  latitude: number;
  longitude: number;
}

/** South-west and north-east corner as [longitude, latitude]. */
export interface PlaceBounds {
  sw: readonly [number, number];
  ne: readonly [number, number];
}

export interface PlaceQuery {
  query?: string;
  /** Nothing and an empty text mean all. */
  category?: PlaceFilter | '';
  /** Ids of today or earlier ones. */
  favoriteIds?: readonly string[];
  savedOnly?: boolean;
  bounds?: PlaceBounds;
  /** Sorts by the distance from there. */
  origin?: Point | null;
}

interface FoundPlace {
  place: Place;
  distanceM: number | null;
}

/** Words of letters and numbers with single spaces between: «Ёлки-Палки!!» is "елки палки". */
export function normalizePlaceSearch(text: string): string {
  return text
    .toLocaleLowerCase('ru-RU')
    .replaceAll('ё', 'е')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}

const searchTexts = new WeakMap<Place, string>();

/** What a place is found by; made once for each record. */
function searchTextOf(place: Place): string {
  const known = searchTexts.get(place);
  if (known !== undefined) return known;
  const labels = place.categories.map((category) => PLACE_CATEGORIES[category].label);
  const texts = [place.name, ...place.aliases, place.address, place.region, ...labels];
  const text = normalizePlaceSearch(texts.filter(Boolean).join(' '));
  searchTexts.set(place, text);
  return text;
}

/** Tells whether a place has all words of the query, in any order. */
export function placeMatcher(query: string): (place: Place) => boolean {
  const words = normalizePlaceSearch(query).split(' ');
  return (place) => words.every((word) => searchTextOf(place).includes(word));
}

export function distanceToPlace(origin: Point, place: Point): number {
  return haversineDistance(
    { lat: origin.latitude, lng: origin.longitude },
    { lat: place.latitude, lng: place.longitude },
  );
}

/** Into [−180, 180). */
const wrap = (longitude: number) => ((((longitude + 180) % 360) + 360) % 360) - 180;

export function isPlaceInBounds({ latitude, longitude }: Point, { sw, ne }: PlaceBounds): boolean {
  if (latitude < sw[1] || latitude > ne[1]) return false;
  if (Math.abs(ne[0] - sw[0]) >= 360) return true;
  const [west, east, here] = [wrap(sw[0]), wrap(ne[0]), wrap(longitude)];
  return west <= east ? here >= west && here <= east : here >= west || here <= east;
}

const byName = new Intl.Collator('ru-RU').compare;

function compare(left: FoundPlace, right: FoundPlace): number {
  return (
    (left.distanceM ?? 0) - (right.distanceM ?? 0) ||
    byName(left.place.name, right.place.name) ||
    left.place.id.localeCompare(right.place.id)
  );
}

/** All places that fit, the nearest first, without an origin by name. */
export function searchPlaces(options: PlaceQuery = {}, places = PLACES): FoundPlace[] {
  const { query = '', category, favoriteIds = [], savedOnly, bounds, origin } = options;
  const matches = placeMatcher(query);
  const saved = new Set(favoriteIds.map((id) => canonicalPlaceId(id, places)));
  return places
    .filter(
      (place) =>
        (!category || category === 'all' || place.categories.includes(category)) &&
        (!savedOnly || saved.has(place.id)) &&
        (!bounds || isPlaceInBounds(place, bounds)) &&
        matches(place),
    )
    .map((place) => ({ place, distanceM: origin ? distanceToPlace(origin, place) : null }))
    .sort(compare);
}

export function formatDistance(distanceM: number | null | undefined): string {
  if (distanceM === null || distanceM === undefined || !Number.isFinite(distanceM)) return '';
  if (distanceM < 1000) return `${Math.round(distanceM / 10) * 10} м`;
  const kilometres = (distanceM / 1000).toLocaleString('ru-RU', {
    maximumFractionDigits: distanceM < 10_000 ? 1 : 0,
  });
  return `${kilometres} км`;
}

/** For a source of the map. */
export function placesToGeoJSON(places: readonly Place[], filter: PlaceFilter = 'all') {
  return {
    type: 'FeatureCollection' as const,
    features: places.map(({ id, name, latitude, longitude, categories }) => {
      const category = primaryCategory(categories, filter);
      const { color, symbol } = PLACE_CATEGORIES[category];
      return {
        type: 'Feature' as const,
        id,
        geometry: { type: 'Point' as const, coordinates: [longitude, latitude] },
        properties: { id, name, category, color, symbol },
      };
    }),
  };
}
