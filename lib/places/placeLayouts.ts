import { fieldsOf, type Fields } from '@/lib/backend/record';
import { OUTSIDE_SITES, TRACK_DIRECTORY } from '@/lib/config/settings';
import { parseUrl } from '@/lib/platform/url';

import type { Place } from './place';
import { safeWebsiteUrl } from './placeLinks';

/** A track's drawing with its figures, from an outside directory. */
export interface PlaceLayout {
  id: string;
  name: string;
  sourceUrl: string;
  /** YYYY-MM-DD */
  observedAt: string | null;
  image: LayoutImage | null;
  facts: { label: string; value: string }[];
  links: { label: string; url: string }[];
}

export interface LayoutImage {
  url: string;
  cacheKey: string;
  width: number;
  height: number;
}

const MOST_LAYOUTS = 20;
const MOST_PIXELS = 40_000_000;

/* The catalog passes this data on unchecked: what isn't as it should be reads as absent. */

const textOf = (value: unknown, limit: number): string | null =>
  typeof value === 'string' && value.length <= limit ? value.trim() || null : null;

const numberOf = (value: unknown, most: number): number | null =>
  typeof value === 'number' && value > 0 && value <= most ? value : null;

const linkOf = (value: unknown) => safeWebsiteUrl(textOf(value, 2048));

function readImage(value: unknown): LayoutImage | null {
  const { verification, url, width, height, sha256 } = fieldsOf(value);
  const address = linkOf(url);
  const parts = address && parseUrl(address);
  const [wide, high] = [numberOf(width, 20_000), numberOf(height, 20_000)];
  if (
    verification !== 'verified_image' ||
    !parts ||
    parts.origin !== TRACK_DIRECTORY.imageOrigin ||
    !/^\/storage\/track\/[0-9]+\/[\w.-]+$/.test(parts.pathname) ||
    !wide ||
    !high ||
    wide * high > MOST_PIXELS ||
    typeof sha256 !== 'string' ||
    !/^[0-9a-f]{64}$/.test(sha256)
  ) {
    return null;
  }
  return { url: parts.href, cacheKey: `place-schema:${sha256}`, width: wide, height: high };
}

function readFacts(facts: Fields, flags: Fields): PlaceLayout['facts'] {
  const figure = (label: string, value: unknown, most: number, unit = '') => {
    const number = numberOf(value, most);
    return number === null ? [] : [{ label, value: number.toLocaleString('ru-RU') + unit }];
  };
  return [
    ...figure('Длина', facts.lengthM, 30_000, ' м'),
    ...figure('Перепад высот', facts.heightDifference, 3000, ' м'),
    ...figure('Левые повороты', facts.leftTurns, 200),
    ...figure('Правые повороты', facts.rightTurns, 200),
    ...figure('Элементы', facts.elementsCount, 500),
    ...(flags.light === true ? [{ label: 'Освещение', value: 'Указано' }] : []),
    ...(flags.season === true ? [{ label: 'Сезон', value: 'Круглый год' }] : []),
  ];
}

function readLinks({ trackVideo, whatsApp }: Fields): PlaceLayout['links'] {
  const phone = textOf(whatsApp, 2048);
  const chat =
    phone && /^\+7[0-9]{10}$/.test(phone)
      ? `${OUTSIDE_SITES.whatsApp}/${phone.slice(1)}`
      : linkOf(whatsApp);
  const video = linkOf(trackVideo);
  return [
    ...(video ? [{ label: 'Видео трассы', url: video }] : []),
    ...(chat ? [{ label: 'WhatsApp', url: chat }] : []),
  ];
}

/** A date that exists, or null. */
function readDate(value: unknown): string | null {
  const text = textOf(value, 10);
  if (!text || !/^\d{4}-\d\d-\d\d$/.test(text)) return null;
  const date = new Date(`${text}T00:00:00Z`);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(text) ? text : null;
}

function readLayout(value: unknown): PlaceLayout | null {
  const entry = fieldsOf(value);
  const id = textOf(entry.sourceId, 250);
  const name = textOf(entry.name, 250);
  const [, track] = id?.match(/^mototrek:([0-9]+)$/) ?? [];
  const sourceUrl = linkOf(entry.url);
  if (!id || !name || !track || sourceUrl !== `${TRACK_DIRECTORY.origin}/track/${track}`) {
    return null;
  }
  return {
    id,
    name,
    sourceUrl,
    observedAt: readDate(entry.observedAt),
    image: readImage(entry.schemaImage),
    facts: readFacts(fieldsOf(entry.facts), fieldsOf(entry.reportedFlags)),
    links: readLinks(fieldsOf(entry.contacts)),
  };
}

export function getPlaceLayouts(place: Place): PlaceLayout[] {
  const { version, layouts } = fieldsOf(place.mototrek);
  if (version !== 1 || !Array.isArray(layouts)) return [];
  const byId = new Map<string, PlaceLayout>();
  for (const entry of layouts.slice(0, MOST_LAYOUTS)) {
    const layout = readLayout(entry);
    if (layout && !byId.has(layout.id)) byId.set(layout.id, layout);
  }
  return [...byId.values()];
}
