import { errorMessage } from '@/lib/backend/errorMessage';
import { failureText } from '@/lib/backend/failureText';

import PUBLIC_TEXT_POLICY from './policy.json';

/*
 * Keeps obscene words out of what other riders read. A text is spelled in Latin letters three
 * times: by sound, with Latin look-alikes read as Cyrillic, and with Cyrillic ones read as Latin.
 * `policy.json` holds the tables and the word rules; the backend checks with the same file.
 */

export { PUBLIC_TEXT_POLICY };

export const PUBLIC_TEXT_POLICY_VERSION = PUBLIC_TEXT_POLICY.version;
export const PUBLIC_TEXT_MESSAGE =
  'В тексте есть недопустимое выражение. Уберите мат или выберите другое название.';

/** A longer piece ends a word that was typed in pieces. */
const MAX_PIECE = 3;

type Letters = ReadonlyMap<string, string>;

const lettersOf = (table: Record<string, string>): Letters => new Map(Object.entries(table));

const lowerCase: Letters = new Map(
  [...PUBLIC_TEXT_POLICY.uppercase].map((capital, index) => [
    capital,
    PUBLIC_TEXT_POLICY.lowercase.charAt(index),
  ]),
);
const leet = lettersOf(PUBLIC_TEXT_POLICY.leet);
const transliteration = lettersOf(PUBLIC_TEXT_POLICY.transliteration);

interface Spelling {
  letters: readonly Letters[];
  /** Words at which no joining goes on. */
  allowed: ReadonlySet<string>;
}

const { allowTokens, latinAllowTokens } = PUBLIC_TEXT_POLICY;
const ALLOWED = new Set(allowTokens);
const SPELLINGS: readonly Spelling[] = [
  { letters: [lowerCase, leet, transliteration], allowed: ALLOWED },
  {
    letters: [lowerCase, leet, lettersOf(PUBLIC_TEXT_POLICY.visual), transliteration],
    allowed: ALLOWED,
  },
  {
    letters: [lowerCase, leet, lettersOf(PUBLIC_TEXT_POLICY.latin), transliteration],
    // Only here «её вал» and «Ева Т.» read as "e bal" and "eba t".
    allowed: new Set([...allowTokens, ...latinAllowTokens]),
  },
];

const ignored = new RegExp(PUBLIC_TEXT_POLICY.ignoredPattern, 'g');
const rules = PUBLIC_TEXT_POLICY.rules.map(({ id, pattern }) => ({
  id,
  pattern: new RegExp(pattern),
}));

/** The words of a text in lower-case Latin letters, never the same letter twice in a row. */
function tokens(text: string, letters: readonly Letters[]): string[] {
  let spelled = '';
  for (const character of text.normalize('NFKC').normalize('NFD').replace(ignored, '')) {
    spelled += letters.reduce((letter, table) => table.get(letter) ?? letter, character);
  }
  return spelled
    .split(/[^a-z]+/)
    .filter(Boolean)
    .map((word) => word.replace(/(.)\1+/g, '$1'));
}

/** A rule that some run of pieces from `start` on breaks. */
function violationFrom(
  words: readonly string[],
  start: number,
  allowed: Spelling['allowed'],
): string | null {
  let candidate = '';
  for (const word of words.slice(start, start + PUBLIC_TEXT_POLICY.maxParts)) {
    if (allowed.has(word)) return null;
    candidate += word;
    const broken = rules.find(({ pattern }) => pattern.test(candidate));
    if (broken) return broken.id;
    if (word.length > MAX_PIECE) return null;
  }
  return null;
}

/** The id of the first rule that the text breaks. */
export function publicTextViolation(text: string): string | null {
  for (const { letters, allowed } of SPELLINGS) {
    const words = tokens(text, letters);
    for (let start = 0; start < words.length; start += 1) {
      const violation = violationFrom(words, start, allowed);
      if (violation) return violation;
    }
  }
  return null;
}

/** What to show under a field, or null. */
export function publicTextFieldError(text: string): string | null {
  return publicTextViolation(text) ? PUBLIC_TEXT_MESSAGE : null;
}

export type PublicTable = keyof typeof PUBLIC_TEXT_POLICY.fields;

/** Fails with `PUBLIC_TEXT_MESSAGE` when one of the table's public fields breaks a rule. */
export function assertPublicFields(table: PublicTable, record: object): void {
  const values = new Map<string, unknown>(Object.entries(record));
  for (const field of PUBLIC_TEXT_POLICY.fields[table]) {
    const value = values.get(field);
    if (typeof value === 'string' && publicTextViolation(value)) {
      throw new Error(PUBLIC_TEXT_MESSAGE);
    }
  }
}

/** The message when the backend, or this very check, refused a public text; else null. */
export function publicTextServerError(error: unknown): string | null {
  if (errorMessage(error) === PUBLIC_TEXT_MESSAGE) return PUBLIC_TEXT_MESSAGE;
  return failureText(error, [[['public_text_rejected'], PUBLIC_TEXT_MESSAGE]], null);
}
