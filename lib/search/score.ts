import { nearWord, normalizeSearch, queryVariants } from './normalize';

export interface ScorableItem {
  title: string;
  aliases: readonly string[];
  subtitle: string;
  detail: string;
}

export interface TextScore {
  /** 100 the name itself, 85 its beginning, 70 words of it, 50 other words, 25 a typo, 0 nothing. */
  score: 0 | 25 | 50 | 70 | 85 | 100;
  /** Found only because one letter was forgiven. */
  corrected: boolean;
}

interface PreparedItem {
  names: string[];
  words: string[];
}

/** Items are scored anew with every pause in typing, so their normal forms are kept with them. */
const prepared = new WeakMap<ScorableItem, PreparedItem>();

export const QUERY_WORD_LIMIT = 8;

export function queryWords(variant: string): string[] {
  return variant.split(' ').slice(0, QUERY_WORD_LIMIT);
}

function prepare(item: ScorableItem): PreparedItem {
  let entry = prepared.get(item);
  if (!entry) {
    const names = [item.title, ...item.aliases].map(normalizeSearch);
    const words = [...names, normalizeSearch(item.subtitle), normalizeSearch(item.detail)]
      .join(' ')
      .split(' ')
      .filter(Boolean);
    entry = { names, words };
    prepared.set(item, entry);
  }
  return entry;
}

function scoreVariant(
  { names, words }: PreparedItem,
  variant: string,
  allowCorrection: boolean,
): TextScore {
  const query = queryWords(variant);
  const begins = (part: string) => words.some((word) => word.startsWith(part));
  if (!query.every(begins)) {
    const near = (part: string) => begins(part) || words.some((word) => nearWord(part, word));
    return allowCorrection && query.every(near)
      ? { score: 25, corrected: true }
      : { score: 0, corrected: false };
  }
  const inNames = (part: string) =>
    names.some((name) => name.startsWith(part) || name.includes(` ${part}`));
  let score: TextScore['score'] = 50;
  if (names.includes(variant)) score = 100;
  else if (names.some((name) => name.startsWith(variant))) score = 85;
  else if (query.every(inNames)) score = 70;
  return { score, corrected: false };
}

/** The best score over the variants, which are in normal form already. */
export function scoreText(
  item: ScorableItem,
  variants: readonly string[],
  allowCorrection: boolean,
): TextScore {
  const entry = prepare(item);
  let best: TextScore = { score: 0, corrected: false };
  for (const variant of variants) {
    const result = scoreVariant(entry, variant, allowCorrection);
    if (result.score > best.score) best = result;
  }
  return best;
}

/** The text filter of lists; an empty query lets everything pass. */
export function matchesSearch(item: ScorableItem, query: string): boolean {
  if (!normalizeSearch(query)) return true;
  return scoreText(item, queryVariants(query), true).score > 0;
}
