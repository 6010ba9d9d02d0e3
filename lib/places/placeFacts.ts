/*
 * Turns the raw fields of a place into labelled rows, links and notes ready to show. Translation
 * is left to `placeLabels` and the check of addresses to `placeLinks`; here the results are put in
 * order and empty ones dropped. The functions share no state and don't change the place, so they
 * can be called in any order.
 */
import type { Place } from './place';
import {
  accessLabel,
  formatOpeningHours,
  labelOf,
  PLACE_FIELD_LABELS,
  PLACE_REVIEW_LABELS,
  schoolLabel,
  surfaceLabel,
} from './placeLabels';
import { safeWebsiteUrl } from './placeLinks';

interface PlaceFact {
  label: string;
  value: string;
}

/**
 * A stated charge says more than a yes or no, so it goes first: "500 ₽" with `fee` "yes" shows
 * "500 ₽". Other values of `fee` pass through untranslated, and null leaves the row out.
 */
function price({ charge, fee }: Place): string | null {
  if (charge) return charge;
  if (fee === 'yes') return 'Платное посещение';
  return fee === 'no' ? 'Бесплатное посещение' : fee;
}

/** What is known about a place, in the order in which its page shows it. */
export function placeFacts(place: Place): PlaceFact[] {
  const { lengthM, surface, access } = place;
  // Null or an empty string marks a row to leave out. The length is compared with null because 0
  // is a real value, and as "0 м" it passes the filter below.
  const facts: [string, string | null][] = [
    [
      'Обучение',
      place.categories.includes('motorcycle_school') ? schoolLabel(place.schoolSubtype) : null,
    ],
    ['Длина трассы', lengthM === null ? null : `${lengthM.toLocaleString('ru-RU')} м`],
    ['Покрытие', surface && surfaceLabel(surface)],
    ['Часы работы', formatOpeningHours(place.openingHours)],
    ['Стоимость', price(place)],
    ['Доступ', access && accessLabel(access)],
    ['Контактное лицо', place.contactPerson],
    ['Организатор', place.operator],
    ['Телефон', place.phone],
  ];
  return facts.flatMap(([label, value]) => (value ? [{ label, value }] : []));
}

/** Its pages in the web that can be opened. */
export function placeWebLinks(place: Place): { label: string; url: string }[] {
  const links = [
    { label: 'Сайт площадки', url: safeWebsiteUrl(place.website) },
    { label: 'ВКонтакте', url: safeWebsiteUrl(place.vk) },
    { label: 'Telegram', url: safeWebsiteUrl(place.telegram) },
  ];
  // Each address is judged on its own, so one that is missing or unusable doesn't cost the others.
  return links.flatMap(({ label, url }) => (url ? [{ label, url }] : []));
}

export function placeReviewNotes({ reviewReasons }: Place): string[] {
  // A reason without a label gives an empty list, which `flatMap` drops, so internal keys don't
  // reach the rider.
  return reviewReasons.flatMap((reason) => labelOf(PLACE_REVIEW_LABELS, reason) ?? []);
}

/** The values on which the sources disagree, as they stand. */
export function placeConflicts({ conflicts }: Place): { label: string; values: string[] }[] {
  // Unlike the notes above, an unknown field is kept under a general heading, as its values are
  // still worth reading.
  return Object.entries(conflicts).map(([field, values]) => ({
    label: labelOf(PLACE_FIELD_LABELS, field) ?? 'Сведения',
    values,
  }));
}

export function hasSource({ sources }: Place, source: 'osm' | 'mx4u'): boolean {
  // OpenStreetMap ids come with or without the `osm:` prefix, and with a slash or a colon after
  // the type: `way/1` and `osm:node:1` both match. One matching source is enough, so a merged
  // place may belong to both directories.
  const form = source === 'osm' ? /^(?:osm:)?(?:node|way|relation)[/:]/ : /^mx4u/;
  return sources.some(({ id }) => form.test(id));
}
