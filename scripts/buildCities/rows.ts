/*
 * Turns the source tables into the rows of the town database. `cityRows` makes the regions' rows
 * first, keyed by code, and each place then takes its region's id, title, country and aliases from
 * there. Regions are numbered from 0 downwards while places keep the ids of their source. A region
 * of an unlisted country or a place of an unlisted region ends the build.
 */
import type { CityRecord } from '@/lib/search/cityRecord';
import type { SearchGeography } from '@/lib/search/geography';
import { normalizeSearch } from '@/lib/search/normalize';

import type { SourcePlace, SourceRegion } from './source';

/** A region's payload has its geography; a place takes it from its region when it is read. */
export type Payload = Omit<CityRecord, 'geo'> & { geo?: SearchGeography };

/**
 * `title`, `names` and `further` are normalized for searching; the payload keeps the spelling of
 * the source.
 */
export interface CityRow {
  id: number;
  payload: Payload;
  regionId: number | null;
  title: string;
  population: number;
  /** The two columns of the full-text index, in normal form. */
  names: string;
  /**
   * For a town the parts of its subtitle, its former names and its region's aliases; for a region
   * its country.
   */
  further: string;
}

/**
 * Keyed by the first two letters of a region's code. The aliases are indexed with the country's
 * regions, not with its towns.
 */
const COUNTRIES: Record<string, { name: string; aliases?: string }> = {
  RU: { name: 'Россия' },
  BY: { name: 'Беларусь', aliases: 'Белоруссия' },
  KZ: { name: 'Казахстан' },
  GE: { name: 'Грузия' },
  AM: { name: 'Армения' },
  AZ: { name: 'Азербайджан' },
  KG: { name: 'Киргизия', aliases: 'Кыргызстан' },
  UZ: { name: 'Узбекистан' },
  UA: { name: 'Украина' },
  MD: { name: 'Молдавия', aliases: 'Молдова' },
  LV: { name: 'Латвия' },
  LT: { name: 'Литва' },
  EE: { name: 'Эстония' },
  FI: { name: 'Финляндия' },
  MN: { name: 'Монголия' },
};

function countryOf(region: SourceRegion) {
  const code = region.code.slice(0, 2);
  const country = COUNTRIES[code];
  if (!country) throw new Error(`No country "${code}" for the region "${region.name}"`);
  return { code, ...country };
}

/**
 * The search sorts by how well words match, and only then by population. A large town has its
 * words several times and so matches better: it is never cut off behind 200 hamlets.
 */
function indexed(texts: string[], population = 0): string {
  // The words stand once below 10,000 people, twice from there on, three times from 100,000 and
  // four times from a million. An unknown population of 0 counts as 1 and gives one copy.
  const times = Math.max(1, Math.floor(Math.log10(population || 1)) - 2);
  return Array(times)
    .fill(normalizeSearch(texts.join(' ')))
    .join(' ');
}

/**
 * The id follows from the place in the table: 0, -1, -2. Moving a region there changes it, and its
 * towns follow since they take it from this row.
 */
function regionRow(region: SourceRegion, index: number): CityRow {
  const country = countryOf(region);
  const geo: SearchGeography = {
    countryCode: country.code,
    country: country.name,
    regionId: region.code,
    region: region.name,
    regionAliases: region.aliases,
    regionBounds: region.bounds,
  };
  return {
    id: -index,
    regionId: null,
    title: normalizeSearch(region.name),
    // None of its own: of a town and a region that match alike, the town comes first.
    population: 0,
    names: indexed([region.name, ...region.aliases]),
    further: indexed([country.name, country.aliases ?? '']),
    payload: {
      key: `region:${region.code}`,
      kind: 'region',
      title: region.name,
      subtitle: country.name,
      detail: country.aliases ?? '',
      aliases: region.aliases,
      coordinate: [region.lon, region.lat],
      population: 0,
      geo,
    },
  };
}

/**
 * In degrees of latitude, with longitude narrowed at the latitude of `a`: at 60° north two degrees
 * of it count as one. That is enough to rank towns by nearness, but it is no length in metres.
 */
const flatDistance = (a: SourcePlace, b: SourcePlace) =>
  Math.hypot(a.lat - b.lat, (a.lon - b.lon) * Math.cos((a.lat * Math.PI) / 180));

/** The town that tells two places of one name and region apart. */
function neighbourOf(place: SourcePlace, places: SourcePlace[]): SourcePlace | undefined {
  // Leaving out the same name drops the place itself and its namesakes. The filter gives a new
  // array, so sorting leaves `places` in order. The town found may lie in another region.
  return places
    .filter((other) => other.name !== place.name && other.population >= 15_000)
    .sort((a, b) => flatDistance(place, a) - flatDistance(place, b))[0];
}

export function cityRows(regions: SourceRegion[], places: SourcePlace[]): CityRow[] {
  const regionRows = new Map(
    regions.map((region, index) => [region.code, regionRow(region, index)]),
  );
  const namesakes = new Map<string, number>();
  // Only places that share both name and region need a neighbour in the subtitle.
  const nameKey = (place: SourcePlace) => `${place.region} ${place.name}`;
  for (const place of places) {
    namesakes.set(nameKey(place), (namesakes.get(nameKey(place)) ?? 0) + 1);
  }

  const placeRows = places.map((place): CityRow => {
    const region = regionRows.get(place.region);
    if (!region) throw new Error(`No region "${place.region}" for the place "${place.name}"`);
    const { title: regionTitle, subtitle: country, aliases, geo } = region.payload;
    // A town named like its region doesn't repeat the name.
    const parts = regionTitle === place.name ? [] : [regionTitle];
    if ((namesakes.get(nameKey(place)) ?? 0) > 1) {
      const neighbour = neighbourOf(place, places);
      if (neighbour) parts.push(`рядом ${neighbour.name}`);
    }
    // Towns in Russia go without the country unless nothing else is left: a town named like its
    // region then shows "Россия". Towns elsewhere always end with their country.
    if (geo?.countryCode !== 'RU' || parts.length === 0) parts.push(country);
    return {
      id: place.id,
      regionId: region.id,
      title: normalizeSearch(place.name),
      population: place.population,
      names: indexed([place.name, ...place.aliases], place.population),
      further: indexed([...parts, ...place.former, ...aliases], place.population),
      payload: {
        key: `city:${place.id}`,
        kind: 'city',
        title: place.name,
        subtitle: parts.join(', '),
        detail: place.former.join(' '),
        aliases: place.aliases,
        coordinate: [place.lon, place.lat],
        population: place.population,
      },
    };
  });
  // Regions go first, so their rows are in the table before the towns that refer to them.
  return [...regionRows.values(), ...placeRows];
}
