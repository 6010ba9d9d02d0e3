import type { SqlHandle } from '@/lib/platform/sqlite';

import type { CityRecord } from './cityRecord';
import { nearWord, normalizeSearch, queryVariants } from './normalize';
import { QUERY_WORD_LIMIT, queryWords, scoreText } from './score';

/** The town database; nobody writes to it. */
export type CityReader = Pick<SqlHandle, 'getAllAsync'>;

/** The most rows that one read of the index returns. */
export const CITY_CANDIDATE_LIMIT = 200;

const CANDIDATES =
  'SELECT c.payload, r.payload AS parent_payload FROM city_fts JOIN cities c ON c.id = city_fts.rowid LEFT JOIN cities r ON r.id = c.region_id WHERE city_fts MATCH ? ORDER BY CASE WHEN c.title = ? THEN 0 ELSE 1 END, bm25(city_fts, 8.0, 1.0), c.population DESC, c.id LIMIT ?';
const VOCABULARY = 'SELECT term FROM city_words WHERE term >= ? AND term < ? LIMIT 500';

/** With fewer results than this, typing errors are considered. */
const ENOUGH_RECORDS = 8;
const CORRECTIONS_PER_WORD = 6;
const LONGEST_PART = 3;

/** Words that say what kind of place is meant, and name none. */
const KIND_WORDS = new Set(['oblast', 'obl', 'region', 'gorod', 'krai', 'respublika']);

/** A town or region; one that only a part of the query names keeps that part and the rest. */
export interface FoundCity extends CityRecord {
  matchedQuery?: string;
  remainingQuery?: string;
}

interface QueryPart {
  matched: string;
  rest: string;
}

/** One search: its records in the order found, each once. */
class CitySearch {
  readonly found = new Map<string, FoundCity>();
  /** Some record bears what was asked for as its name: parts of the query mean nothing else. */
  isAnswered = false;
  private readonly regions = new Map<string, CityRecord>();

  constructor(private readonly database: CityReader) {}

  /**
   * Reads what matches all of the words: the whole query as typed, one with a corrected word, or a
   * part of it.
   */
  async read(words: string[], reading: 'typed' | 'corrected' | QueryPart): Promise<void> {
    const part = typeof reading === 'string' ? undefined : reading;
    const text = words.join(' ');
    const match = words.map((word) => `"${word.replaceAll('"', '')}"*`).join(' AND ');
    const rows = await this.database.getAllAsync<{
      payload: string;
      parent_payload: string | null;
    }>(CANDIDATES, [match, text, CITY_CANDIDATE_LIMIT]);
    for (const row of rows) {
      const record = this.recordOf(row.payload, row.parent_payload);
      if (part && !isNamed(record, part.matched)) continue;
      const names = [record.title, ...record.aliases].map(normalizeSearch);
      const besideRegion =
        reading === 'typed' ? names.find((name) => isInRegion(record, name, text)) : undefined;
      this.isAnswered ||=
        besideRegion !== undefined ||
        names.some((name) => (part ? name === text : name.startsWith(text)));
      if (this.found.has(record.key)) continue;
      if (part) {
        record.matchedQuery = part.matched;
        record.remainingQuery = part.rest;
      } else if (besideRegion) {
        record.matchedQuery = besideRegion;
        record.remainingQuery = '';
      }
      this.found.set(record.key, record);
    }
  }

  async corrections(word: string): Promise<string[]> {
    const start = word.slice(0, 2);
    const rows = await this.database.getAllAsync<{ term: string }>(VOCABULARY, [
      start,
      `${start}\uffff`,
    ]);
    return rows
      .map(({ term }) => term)
      .filter((term) => term !== word && nearWord(word, term))
      .slice(0, CORRECTIONS_PER_WORD);
  }

  private recordOf(payload: string, parentPayload: string | null): FoundCity {
    const record: CityRecord = JSON.parse(payload);
    if (parentPayload === null) return record;
    let region = this.regions.get(parentPayload);
    if (!region) {
      region = JSON.parse(parentPayload) as CityRecord;
      this.regions.set(parentPayload, region);
    }
    return {
      ...record,
      detail: [record.detail, ...region.aliases].join(' '),
      geo: {
        ...region.geo,
        cityId: record.key.slice('city:'.length),
        city: record.title,
        cityAliases: record.aliases,
      },
    };
  }
}

function isNamed(record: FoundCity, text: string): boolean {
  const names = { title: record.title, aliases: record.aliases, subtitle: '', detail: '' };
  return scoreText(names, queryVariants(text), true).score > 0;
}

/**
 * Whether the text is the name together with words of the record's region: of the many towns
 * called 'Октябрьский', 'Октябрьский Башкортостан' means one.
 */
function isInRegion(record: FoundCity, name: string, text: string): boolean {
  let rest: string;
  if (text.startsWith(`${name} `)) rest = text.slice(name.length + 1);
  else if (text.endsWith(` ${name}`)) rest = text.slice(0, -name.length - 1);
  else return false;
  const words = rest.split(' ');
  if (words.every((word) => KIND_WORDS.has(word))) return false;
  const region = ` ${normalizeSearch(`${record.subtitle} ${record.detail}`)}`;
  return words.every((word) => region.includes(` ${word}`));
}

/** The first and the last words of a query, so many of them, each with what is left. */
function partsOf(words: string[], length: number): QueryPart[] {
  return [0, words.length - length]
    .map((start) => ({
      matched: words.slice(start, start + length).join(' '),
      rest: [...words.slice(0, start), ...words.slice(start + length)].join(' '),
    }))
    .filter(({ matched }) => !KIND_WORDS.has(normalizeSearch(matched)));
}

const cityVariants = (text: string) => queryVariants(text).filter((form) => form.length >= 2);

/** Towns and regions for a query as typed: 'vjcrdf', 'таганрок', 'мотосервис Таганрог'. */
export async function searchCities(database: CityReader, query: string): Promise<FoundCity[]> {
  const search = new CitySearch(database);
  const variants = cityVariants(query);
  for (const variant of variants) await search.read(queryWords(variant), 'typed');

  if (search.found.size < ENOUGH_RECORDS) {
    for (const variant of variants) {
      const words = queryWords(variant);
      for (const [position, word] of words.entries()) {
        if (word.length < 4) continue;
        for (const term of await search.corrections(word)) {
          await search.read(
            [...words.slice(0, position), term, ...words.slice(position + 1)],
            'corrected',
          );
        }
      }
    }
  }

  // The longest part that names a town counts: 'гонка Белый Городок' is not about Городок.
  const typed = query.trim().split(/\s+/).slice(0, QUERY_WORD_LIMIT);
  for (let length = Math.min(LONGEST_PART, typed.length - 1); length > 0; length -= 1) {
    if (search.isAnswered) break;
    for (const part of partsOf(typed, length)) {
      for (const variant of cityVariants(part.matched)) {
        await search.read(queryWords(variant), part);
      }
    }
  }

  const records = [...search.found.values()];
  const place = (record: FoundCity) => `${record.geo.regionId} ${record.title}`;
  const cities = new Set(records.filter(({ kind }) => kind === 'city').map(place));
  return records.filter((record) => record.kind === 'city' || !cities.has(place(record)));
}
