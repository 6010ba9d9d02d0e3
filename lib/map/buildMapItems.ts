/*
 * Turns ride searches, riders and places into one flat list of map markers. Each helper first
 * drops entries that are off the globe, out of date or filtered out, then shapes the rest into the
 * common marker form. Searches and riders share one text matcher made from the normalised query,
 * while places get the raw query through a matcher of their own. The clock matters to ride
 * searches alone, so place markers can also be built separately and kept while time passes.
 */
import {
  isTrack,
  PLACE_CATEGORIES,
  primaryCategory,
  type Place,
  type PlaceCategory,
  type PlaceFilter,
} from '@/lib/places/place';
import { canonicalPlaceId } from '@/lib/places/placeCatalog';
import { placeMatcher } from '@/lib/places/placeSearch';
import { isRaceHttpsUrl } from '@/lib/races/raceLinks';
import { isOnEarth } from '@/lib/geo/coordinate';
import { activeRideSearch, type ListedRideSearch } from '@/lib/social/rideSearches';
import { serverTime } from '@/lib/time/serverTime';

import type { MapItem } from './mapItems';

export type DisciplineFilter = 'all' | 'mx' | 'enduro';

export interface MapFilters {
  categories: { search: boolean; rider: boolean; place: boolean };
  query: string;
  /** What tracks must serve. */
  discipline: DisciplineFilter;
  /**
   * Works together with the discipline: if this names a track category, a place has to satisfy
   * both.
   */
  placeType: PlaceFilter;
  savedPlacesOnly: boolean;
}

/** A rider who looks for company at a place. */
type RideSearchPin = Omit<ListedRideSearch, 'audience' | 'revision'>;

/** A rider who shows the own position now. */
export interface RiderPin {
  id: string;
  name: string;
  avatarUrl: string | null;
  lat: number;
  lng: number;
  isStale: boolean;
}

/**
 * A list that is left out counts as empty, so markers can be built while some of the data is still
 * loading.
 */
export interface MapData {
  searches?: readonly RideSearchPin[];
  /** The signed-in rider. */
  ownerId?: string | null;
  riders?: readonly RiderPin[];
  places?: readonly Place[];
  /** Ids of today or earlier ones. */
  favoritePlaceIds?: readonly string[];
}

export const DEFAULT_MAP_FILTERS: Readonly<MapFilters> = {
  categories: { search: true, rider: true, place: true },
  query: '',
  discipline: 'all',
  placeType: 'all',
  savedPlacesOnly: false,
};

/** A fresh copy: the caller may change it. */
export function resetMapFilters(): MapFilters {
  // Spreading copies one level only. Without the second spread, a caller that switches a category
  // off would change the shared defaults too.
  return { ...DEFAULT_MAP_FILTERS, categories: { ...DEFAULT_MAP_FILTERS.categories } };
}

/** The form in which texts are the same to a rider. */
const plain = (text: string) =>
  text.toLocaleLowerCase('ru-RU').replaceAll('ё', 'е').replace(/\s+/g, ' ').trim();

function rideSearchItems(
  { searches = [], ownerId }: MapData,
  matches: (...texts: string[]) => boolean,
  now: Date,
): MapItem[] {
  // The prefix in the key keeps a search apart from a rider marker with the same id. The rider's
  // own search opens its page, while another one opens a conversation with its owner.
  return searches
    .filter(
      (search) =>
        isOnEarth(search) &&
        activeRideSearch(search, now.getTime()) &&
        matches(search.name, search.comment),
    )
    .map(({ owner_id: id, name, comment, latitude, longitude, avatar_url: picture }) => ({
      key: `search:${id}`,
      id,
      category: 'search',
      title: name,
      subtitle: 'Хочет кататься здесь',
      meta: comment || 'Ищет компанию · договоритесь в переписке',
      coordinate: [longitude, latitude],
      href: id === ownerId ? '/ride-search' : `/messages/new?peer=${id}`,
      posterUrl: isRaceHttpsUrl(picture) ? picture : undefined,
    }));
}

/**
 * A stale position is dropped, not shown as old. The coordinate is given longitude first, the
 * reverse of the order in which the fields are usually read.
 */
function riderItems({ riders = [] }: MapData, matches: (...texts: string[]) => boolean): MapItem[] {
  return riders
    .filter(
      ({ lat, lng, isStale, name }) =>
        isOnEarth({ latitude: lat, longitude: lng }) && !isStale && matches(name),
    )
    .map(({ id, name, lat, lng, avatarUrl }) => ({
      key: `rider:${id}`,
      id,
      category: 'rider',
      title: name,
      subtitle: 'Геопозиция доступна',
      meta: 'Райдер',
      coordinate: [lng, lat],
      href: `/rider/${id}`,
      posterUrl: isRaceHttpsUrl(avatarUrl) ? avatarUrl : undefined,
    }));
}

const TRACK_OF = { mx: 'motocross_track', enduro: 'enduro_track' } as const;

/** Only tracks have a discipline: a shop passes, unless the rider asks for tracks. */
function suitsDiscipline({ categories }: Place, { discipline, placeType }: MapFilters): boolean {
  if (discipline === 'all') return true;
  // A place with a category besides tracks passes while no track type is asked for. With "mx" and
  // type "all", a place that is just an enduro track goes on to the next line and fails there.
  if (!isTrack(placeType) && !categories.every(isTrack)) return true;
  return categories.includes(TRACK_OF[discipline]);
}

/** Address and region in one line; said once where they are the same. */
function locationLabel(texts: (string | null)[]): string {
  // Keyed by the normalised text, so "Орёл" and "орел " become one entry. The later spelling
  // replaces the earlier one but keeps its position; null and blank texts add nothing.
  const spellings = new Map<string, string>();
  for (const text of texts) if (text?.trim()) spellings.set(plain(text), text);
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

/** The markers of places alone, which no time changes. */
export function placeItems(
  { places = [], favoritePlaceIds = [] }: Pick<MapData, 'places' | 'favoritePlaceIds'>,
  filters: MapFilters,
): MapItem[] {
  const { query, discipline, placeType, savedPlacesOnly } = filters;
  // Saved ids may be outdated, so they are translated to those of the current places before the
  // comparison.
  const saved = new Set(favoritePlaceIds.map((id) => canonicalPlaceId(id, places)));
  const matches = placeMatcher(query);
  // With a discipline chosen but no type, the matching track category is the preferred one, so
  // that a place with several categories can be coloured for what was asked.
  const wanted = placeType === 'all' && discipline !== 'all' ? TRACK_OF[discipline] : placeType;
  // The first accepted place with an id wins and order is kept. A rejected copy is not recorded,
  // so a later one with the same id can still get in.
  const items = new Map<string, MapItem>();
  for (const place of places) {
    if (
      isOnEarth(place) &&
      !items.has(place.id) &&
      place.categories.length > 0 &&
      (placeType === 'all' || place.categories.includes(placeType)) &&
      (!savedPlacesOnly || saved.has(place.id)) &&
      suitsDiscipline(place, filters) &&
      matches(place)
    ) {
      items.set(place.id, placeItem(place, primaryCategory(place.categories, wanted)));
    }
  }
  return [...items.values()];
}

/** The markers of the data under the filters, each place once. */
export function buildMapItems(
  data: MapData,
  filters: MapFilters,
  now = new Date(serverTime()),
): MapItem[] {
  // An invalid date empties the whole list, riders and places included.
  if (Number.isNaN(now.getTime())) return [];
  const { categories } = filters;
  const query = plain(filters.query);
  // The texts are joined before the search, so a query may run from the name into the comment. A
  // query of spaces alone becomes empty, which every text includes.
  const matches = (...texts: string[]) => plain(texts.filter(Boolean).join(' ')).includes(query);
  return [
    ...(categories.search ? rideSearchItems(data, matches, now) : []),
    ...(categories.rider ? riderItems(data, matches) : []),
    ...(categories.place ? placeItems(data, filters) : []),
  ];
}
