/*
 * Turns places, races and riders' events into records of one shape for the search. Places take
 * their words from the same table by which namedCategory reads a query, so both sides agree on
 * what a «мотосервис» is. Place records are cached for each catalog array, while event records are
 * put together anew on each call, around texts cached for each item.
 */
import { buildDiscoveryItems, itemIsPast } from '@/lib/events/discovery';
import type { DiscoveryItem } from '@/lib/events/discoveryItem';
import { discoveryMapItems } from '@/lib/events/discoveryMarkers';
import type { SocialEvent } from '@/lib/events/event';
import { placeItems, resetMapFilters } from '@/lib/map/buildMapItems';
import type { Place, PlaceCategory, PlaceFilter } from '@/lib/places/place';
import { normalizePlaceSearch } from '@/lib/places/placeSearch';
import type { Race } from '@/lib/races/race';

import { eventSearchText } from './eventSearchText';
import type { SearchDocument } from './searchDocument';

/** What riders call these places. */
const CATEGORY_WORDS: Record<PlaceCategory, string[]> = {
  motorcycle_shop: ['магазин', 'мотомагазин'],
  motorcycle_service: ['сервис', 'мотосервис', 'ремонт мотоциклов'],
  motorcycle_school: ['школа', 'мотошкола', 'обучение'],
  motocross_track: ['трасса', 'трек'],
  enduro_track: ['трасса', 'трек'],
  track_unspecified: ['трасса', 'трек'],
};

/** The kind of place that a query names: «мотосервис Таганрог» looks for a service. */
export function namedCategory(query: string): PlaceFilter {
  // The spaces at both ends let a word match only as a whole: «мотосервис» does not count as
  // «сервис», and «ремонт» alone names no category, since the table has only «ремонт мотоциклов».
  const text = ` ${normalizePlaceSearch(query)} `;
  const isNamed = (category: PlaceCategory) =>
    CATEGORY_WORDS[category].some((word) => text.includes(` ${word} `));
  // The order of the table decides when several categories fit: «трек» stands for three of them
  // and gives motocross_track.
  return (Object.keys(CATEGORY_WORDS) as PlaceCategory[]).find(isNamed) ?? 'all';
}

/**
 * The key is the array itself, so a changed catalog must come as a new array; one changed in place
 * would keep its old records.
 */
const placeRecords = new WeakMap<readonly Place[], SearchDocument[]>();

/** Made once for each catalog, since the search hangs its prepared texts on them. */
function placeDocuments(places: readonly Place[]): SearchDocument[] {
  const known = placeRecords.get(places);
  if (known) return known;
  // The map items lack the aliases and the full list of categories, so these are looked up by id.
  const byId = new Map(places.map((place) => [place.id, place]));
  const records = placeItems({ places }, resetMapFilters()).map((item): SearchDocument => {
    const { aliases = [], categories = [] } = byId.get(item.id) ?? {};
    return {
      key: item.key,
      kind: 'place',
      title: item.title,
      subtitle: item.subtitle,
      detail: item.categoryLabel ?? 'Место',
      aliases: [...aliases, ...categories.flatMap((category) => CATEGORY_WORDS[category])],
      coordinate: item.coordinate,
      item,
      href: item.href,
    };
  });
  placeRecords.set(places, records);
  return records;
}

/**
 * Cancelled events stay findable; events in other states, such as drafts, are left out.
 */
const isPublic = (item: DiscoveryItem) =>
  item.source === 'race' || ['published', 'cancelled'].includes(item.event.status);

export function eventDocuments(items: readonly DiscoveryItem[]): SearchDocument[] {
  // An item without a marker still gets a record: it has no coordinate, its detail is the bare
  // day, and its path is made from source and id, as in '/race/9'.
  const markers = new Map(discoveryMapItems(items).map((marker) => [marker.key, marker]));
  return items.filter(isPublic).map((item) => {
    const marker = markers.get(item.key);
    const id = item.source === 'race' ? item.race.id : item.event.id;
    return {
      ...eventSearchText(item),
      detail: marker?.meta ?? `${item.cancelled ? 'Отменено · ' : ''}${item.day}`,
      coordinate: marker?.coordinate,
      item: marker,
      href: marker?.href ?? `/${item.source}/${id}`,
    };
  });
}

/**
 * All that the app's catalogs offer to the search. Build it once for each change of a catalog and
 * keep the records: their prepared texts are kept with them.
 */
export function catalogDocuments(
  data: { places: readonly Place[]; races: readonly Race[]; events: readonly SocialEvent[] },
  now: Date,
): SearchDocument[] {
  const coming = buildDiscoveryItems(data.races, data.events).filter(
    (item) => !itemIsPast(item, now.getTime()),
  );
  return [...placeDocuments(data.places), ...eventDocuments(coming)];
}
