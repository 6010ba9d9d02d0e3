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

/*
 * After each pause in typing, thousands of items are scored within a frame or two of a slow phone.
 * So texts and queries are prepared once, and a word is looked up in one text, not in a list.
 */

interface PreparedItem {
  names: string[];
  /** The words of the names, and all words, each between two spaces. */
  nameText: string;
  text: string;
}

interface PreparedQuery {
  variant: string;
  words: {
    word: string;
    /** The word at the beginning of another one. */
    start: string;
    /** A word one typing error away has at least one of these. */
    traces: string[];
  }[];
}

const items = new WeakMap<ScorableItem, PreparedItem>();
const queries = new WeakMap<readonly string[], PreparedQuery[]>();

const NO_SCORE: TextScore = { score: 0, corrected: false };
export const QUERY_WORD_LIMIT = 8;

export function queryWords(variant: string): string[] {
  return variant.split(' ').slice(0, QUERY_WORD_LIMIT);
}

function prepareItem(item: ScorableItem): PreparedItem {
  const names = [item.title, ...item.aliases].map(normalizeSearch);
  const nameText = ` ${names.join(' ')} `;
  const text = `${nameText}${normalizeSearch(`${item.subtitle} ${item.detail}`)} `;
  return { names, nameText, text };
}

function preparedItemOf(item: ScorableItem): PreparedItem {
  let prepared = items.get(item);
  if (!prepared) items.set(item, (prepared = prepareItem(item)));
  return prepared;
}

const ITEMS_AT_ONCE = 100;

/**
 * Prepares the items bit by bit, so that the first search doesn't have to do it all at once.
 * Returns the function that ends it.
 */
export function startPreparing(all: readonly ScorableItem[]): () => void {
  let position = 0;
  let timer: ReturnType<typeof setTimeout>;
  const step = () => {
    for (const item of all.slice(position, position + ITEMS_AT_ONCE)) preparedItemOf(item);
    position += ITEMS_AT_ONCE;
    if (position < all.length) timer = setTimeout(step);
  };
  timer = setTimeout(step);
  return () => clearTimeout(timer);
}

/** One error leaves one half of the word as it is, unless it swaps the letters between them. */
function tracesOf(word: string): string[] {
  if (word.length < 4) return [];
  const middle = Math.floor(word.length / 2);
  const [first, second] = [word.slice(0, middle), word.slice(middle)];
  return [` ${first}`, `${second} `, `${second.charAt(0)}${first.slice(-1)}${second.slice(1)} `];
}

function prepareQuery(variant: string): PreparedQuery {
  const words = queryWords(variant).map((word) => ({
    word,
    start: ` ${word}`,
    traces: tracesOf(word),
  }));
  return { variant, words };
}

function scoreVariant(
  { names, nameText, text }: PreparedItem,
  { variant, words }: PreparedQuery,
  allowCorrection: boolean,
): TextScore {
  if (!words.every(({ start }) => text.includes(start))) {
    const isNear = ({ word, start, traces }: PreparedQuery['words'][number]) =>
      text.includes(start) ||
      (traces.some((trace) => text.includes(trace)) &&
        text.split(' ').some((other) => nearWord(word, other)));
    return allowCorrection && words.every(isNear) ? { score: 25, corrected: true } : NO_SCORE;
  }
  let score: TextScore['score'] = 50;
  if (names.includes(variant)) score = 100;
  else if (names.some((name) => name.startsWith(variant))) score = 85;
  else if (words.every(({ start }) => nameText.includes(start))) score = 70;
  return { score, corrected: false };
}

/** The best score over the variants, which are in normal form already. */
export function scoreText(
  item: ScorableItem,
  variants: readonly string[],
  allowCorrection: boolean,
): TextScore {
  const preparedItem = preparedItemOf(item);
  let preparedQueries = queries.get(variants);
  if (!preparedQueries) queries.set(variants, (preparedQueries = variants.map(prepareQuery)));

  let best = NO_SCORE;
  for (const query of preparedQueries) {
    const result = scoreVariant(preparedItem, query, allowCorrection);
    if (result.score > best.score) best = result;
  }
  return best;
}

/** The text filter of a list; an empty query lets everything pass. */
export function searchTest(query: string): (item: ScorableItem) => boolean {
  if (!normalizeSearch(query)) return () => true;
  const variants = queryVariants(query);
  return (item) => scoreText(item, variants, true).score > 0;
}

/** The same for a single item. */
export function matchesSearch(item: ScorableItem, query: string): boolean {
  return searchTest(query)(item);
}
