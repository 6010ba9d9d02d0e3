import { isRecord } from '@/lib/backend/record';
import { GEOCODER_ORIGIN } from '@/lib/config/settings';
import { isOnEarth } from '@/lib/geo/coordinate';
import { after, wallTime } from '@/lib/platform/clock';

import type { RaceCoordinates, RaceCountry } from './race';

/* Finds the towns of races that no reference list places, by an outside search for names. */

const TIMEOUT_MS = 10_000;
const FOUND_FOR_MS = 24 * 60 * 60_000;
const MISSED_FOR_MS = 5 * 60_000;
const MOST_REMEMBERED = 100;
/** With as many results the search may have left out the right one. */
const MOST_RESULTS = 100;

interface Answer {
  /** Null: no such town, or more than one. */
  point: RaceCoordinates | null;
  expiresAtMs: number;
}

const answers = new Map<string, Answer>();
const lookups = new Map<string, Promise<RaceCoordinates | null>>();

/** Coarser than the rules for reference lists: "й" and "и" are one letter, too. */
function plain(name: string): string {
  return name
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLocaleLowerCase('ru-RU')
    .replaceAll('обл.', 'область')
    .replace(/\s+/gu, ' ')
    .trim();
}

/** Regions that the search calls by another name than announcements do. */
const REGION_NAMES = new Map(
  [
    ['удмуртская', 'удмуртия'],
    ['чеченская', 'чечня'],
    ['чувашская', 'чувашия'],
    ['кабардино-балкарская', 'кабардино-балкария'],
    ['кемеровская область - кузбасс', 'кемеровская область'],
    ['янао', 'ямало-ненецкий ао'],
    ['ямало-ненецкий автономный округ', 'ямало-ненецкий ао'],
  ].map(([name = '', key = '']) => [plain(name), plain(key)]),
);

function regionKey(region: string): string {
  const name = plain(region)
    .replace(/[–—]/g, '-')
    .replace(/^республика\s+|\s+республика$/g, '');
  return REGION_NAMES.get(name) ?? name;
}

export function sameRaceRegion(a: string, b: string): boolean {
  return a.trim() !== '' && b.trim() !== '' && regionKey(a) === regionKey(b);
}

/** Without "г." or the like in front. */
function townName(city: string): string {
  return city.trim().replace(/^(?:г|д|с|п|пос)\.\s*/iu, '');
}

function searchUrl(city: string, countryCode: RaceCountry): string {
  const query = new URLSearchParams({
    name: townName(city),
    count: String(MOST_RESULTS),
    language: 'ru',
    countryCode,
  });
  return `${GEOCODER_ORIGIN}/v1/search?${query.toString()}`;
}

/** The one town of that name, in that region if one is given, in an answer of the search. */
export function parseLocality(
  body: unknown,
  city: string,
  sourceUrl: string,
  countryCode: RaceCountry = 'RU',
  region?: string,
): RaceCoordinates | null {
  const results = isRecord(body) ? body.results : null;
  if (!Array.isArray(results) || results.length >= MOST_RESULTS) return null;
  const name = plain(townName(city));
  const towns = results.flatMap((found: unknown): RaceCoordinates[] => {
    if (!isRecord(found) || found.country_code !== countryCode) return [];
    const { name: foundName, admin1, feature_code: kind } = found;
    const isTown =
      typeof foundName === 'string' &&
      plain(foundName) === name &&
      typeof kind === 'string' &&
      kind.startsWith('PPL') &&
      (region === undefined || (typeof admin1 === 'string' && sameRaceRegion(region, admin1)));
    if (!isTown || !isOnEarth(found)) return [];
    const { latitude, longitude } = found;
    return [{ latitude, longitude, precision: 'locality', source_url: sourceUrl }];
  });
  return towns.length === 1 ? towns[0]! : null;
}

function remember(key: string, point: RaceCoordinates | null): void {
  if (answers.size >= MOST_REMEMBERED) answers.delete([...answers.keys()][0]!);
  answers.set(key, {
    point,
    expiresAtMs: wallTime() + (point ? FOUND_FOR_MS : MISSED_FOR_MS),
  });
}

function remembered(key: string): Answer | undefined {
  const answer = answers.get(key);
  return answer && answer.expiresAtMs > wallTime() ? answer : undefined;
}

const keyOf = (url: string, region: string) => `${url}|${regionKey(region)}`;

/** What an earlier lookup found; never asks anybody. */
export function cachedRaceLocality(
  city: string,
  region: string,
  countryCode: RaceCountry,
): RaceCoordinates | null {
  return remembered(keyOf(searchUrl(city, countryCode), region))?.point ?? null;
}

async function lookUp(
  url: string,
  city: string,
  region: string,
  countryCode: RaceCountry,
): Promise<RaceCoordinates | null> {
  const controller = new AbortController();
  const stopTimer = after(TIMEOUT_MS, () => controller.abort());
  try {
    const response = await fetch(url, { signal: controller.signal });
    if (!response.ok) throw new Error('Не удалось определить город');
    const point = parseLocality(await response.json(), city, url, countryCode, region);
    remember(keyOf(url, region), point);
    return point;
  } finally {
    stopTimer();
  }
}

/** Null when there is no such town or several; fails when nobody could be asked. */
export async function findRaceLocality(
  city: string,
  region: string,
  countryCode: RaceCountry = 'RU',
): Promise<RaceCoordinates | null> {
  if (!townName(city) || !region.trim()) return null;
  const url = searchUrl(city, countryCode);
  const key = keyOf(url, region);
  const known = remembered(key);
  if (known) return known.point;
  let running = lookups.get(key);
  if (!running) {
    running = lookUp(url, city, region, countryCode).finally(() => lookups.delete(key));
    lookups.set(key, running);
  }
  return running;
}
