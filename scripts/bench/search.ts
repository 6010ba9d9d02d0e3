/*
 * Compares three ways to find a town by name: the app's own search, a plain scan and MiniSearch.
 * The towns are read once, sample queries with known answers are drawn from them, and the
 * searchers get the same queries one at a time. Each pair of searcher and query kind yields one
 * row of latency quantiles and the share of right first answers. The scan list and the MiniSearch
 * index are built before any clock starts, so only lookups are timed.
 */
import MiniSearch from 'minisearch';

import { searchCities, type CityReader } from '@/lib/search/cityIndex';
import type { CityRecord } from '@/lib/search/cityRecord';
import { rankResults } from '@/lib/search/ranking';

import { sampleQueries, type QueryKind } from './searchQueries';

export interface SearchFigures {
  searcher: 'app' | 'plain scan' | 'minisearch';
  kind: QueryKind;
  queries: number;
  medianMs: number;
  p95Ms: number;
  /** The share of queries whose right answer comes first. */
  rightShare: number;
}

/** Finds the key of the best answer. */
type Searcher = (query: string) => string | undefined | Promise<string | undefined>;

/**
 * The inner join drops towns whose `region_id` matches no row. The region's `geo` is spread in
 * last, so it replaces one that the town's own payload may hold.
 */
async function readTowns(database: CityReader): Promise<CityRecord[]> {
  const rows = await database.getAllAsync<{ town: string; region: string }>(
    'SELECT c.payload AS town, r.payload AS region FROM cities c JOIN cities r ON r.id = c.region_id',
  );
  return rows.map(({ town, region }) => ({ ...JSON.parse(town), geo: JSON.parse(region).geo }));
}

/** What one writes first: compare the query with each name, the largest towns first. */
function plainScan(towns: CityRecord[]): Searcher {
  const plain = (text: string) => text.toLowerCase().replaceAll('ё', 'е');
  const names = [...towns]
    .sort((a, b) => b.population - a.population)
    .map(({ key, title, aliases }) => ({ key, names: [title, ...aliases].map(plain) }));
  // Three passes over a list sorted by population: an equal name, then a beginning, then any part.
  // The first hit is therefore the largest town at the best level of match.
  return (query) => {
    const text = plain(query);
    const found =
      names.find((town) => town.names.includes(text)) ??
      names.find((town) => town.names.some((name) => name.startsWith(text))) ??
      names.find((town) => town.names.some((name) => name.includes(text)));
    return found?.key;
  };
}

function miniSearch(towns: CityRecord[]): Searcher {
  const index = new MiniSearch({
    idField: 'key',
    fields: ['title', 'aliases', 'region'],
    // `String` joins the aliases with commas, at which MiniSearch splits words. The id field is
    // read through this function too.
    extractField: (town: CityRecord, field) =>
      field === 'region' ? town.geo.region : String(town[field as keyof CityRecord]),
    processTerm: (term) => term.toLowerCase().replaceAll('ё', 'е'),
    searchOptions: { prefix: true, fuzzy: 0.2, boost: { title: 4, aliases: 2 } },
  });
  index.addAll(towns);
  const population = new Map(towns.map((town) => [town.key, town.population]));
  // The factor grows slowly with size: 999 people give 1 + log10(1000) = 4, and 999,999 give 7. An
  // unknown or empty town gets 1, so its score stays as it is.
  const boostDocument = (key: string) => 1 + Math.log10(1 + (population.get(key) ?? 0));
  return (query) => index.search(query, { boostDocument })[0]?.id;
}

function quantile(sorted: number[], share: number): number {
  // With 200 sorted times a share of 0.95 takes index 190. The cap keeps a share of 1 inside the
  // list, and an empty list gives NaN.
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))] ?? NaN;
}

/** Towns by name, as riders type them, over the whole town database. */
export async function measureSearch(database: CityReader): Promise<SearchFigures[]> {
  const towns = await readTowns(database);
  const queries = sampleQueries(towns);
  const searchers: Record<SearchFigures['searcher'], Searcher> = {
    app: async (query) => rankResults(await searchCities(database, query), query, 'cities')[0]?.key,
    'plain scan': plainScan(towns),
    minisearch: miniSearch(towns),
  };
  const figures: SearchFigures[] = [];
  for (const [name, search] of Object.entries(searchers)) {
    // The kinds come from the queries themselves, so no group is empty and `rightShare` never
    // divides by zero.
    for (const kind of new Set(queries.map((query) => query.kind))) {
      const ofKind = queries.filter((query) => query.kind === kind);
      const times: number[] = [];
      let right = 0;
      for (const { text, answer } of ofKind) {
        const start = performance.now();
        const found = await search(text);
        times.push(performance.now() - start);
        // A searcher that finds nothing returns undefined, which counts as a wrong answer.
        if (found === answer) right += 1;
      }
      times.sort((a, b) => a - b);
      figures.push({
        searcher: name as SearchFigures['searcher'],
        kind,
        queries: ofKind.length,
        medianMs: quantile(times, 0.5),
        p95Ms: quantile(times, 0.95),
        rightShare: right / ofKind.length,
      });
    }
  }
  return figures;
}
