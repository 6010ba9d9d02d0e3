/*
 * Turns a sample of large and small towns into queries: exact names, names typed in the wrong
 * keyboard layout, beginnings, typos, and names with a second word. Each query carries the key of
 * the town that counts as right, looked up in a list sorted by size so that the largest namesake
 * wins. Beginnings and typos that would fit another name too well are left out.
 */
import type { CityRecord } from '@/lib/search/cityRecord';
import { normalizeSearch } from '@/lib/search/normalize';

export type QueryKind = 'exact' | 'prefix' | 'typo' | 'wrong layout' | 'two words';

export interface SampleQuery {
  kind: QueryKind;
  text: string;
  /** The key of the town that the rider means. */
  answer: string;
}

/**
 * Letters and keys pair up by position, so "Уфа" becomes "eaf". Characters outside the row, such
 * as spaces and "ё", stay as they are.
 */
const KEYS = new Map(
  [...'йцукенгшщзхъфывапролджэячсмитьбю'].map((letter, index) => [
    letter,
    "qwertyuiop[]asdfghjkl;'zxcvbnm,."[index] ?? letter,
  ]),
);

const onLatinKeys = (text: string) =>
  [...text.toLowerCase()].map((letter) => KEYS.get(letter) ?? letter).join('');

/** One error after the second letter: a swap, a missing, a doubled or another letter. */
function mistype(name: string, turn: number): string {
  // The place runs from 2 to the last letter but one, so there is always a letter after it to swap
  // with. For "Казань" and turn 4 it is 2 + 4 % 3 = 3, and error 0 gives "Казнаь". The name needs
  // more than three letters.
  const at = 2 + (turn % (name.length - 3));
  const [before, letter, after] = [name.slice(0, at), name.charAt(at), name.slice(at + 1)];
  const errors = [
    `${before}${after.charAt(0)}${letter}${after.slice(1)}`,
    `${before}${after}`,
    `${before}${letter}${letter}${after}`,
    `${before}${letter === 'о' ? 'а' : 'о'}${after}`,
  ];
  return errors[turn % errors.length] ?? name;
}

/** The hundred largest towns and a hundred of all others, evenly picked. */
function sampleOf(towns: CityRecord[]): CityRecord[] {
  // Of 1,100 towns every tenth after the first hundred is taken. When the division leaves a
  // remainder, a few more than a hundred can come from the rest.
  const step = Math.floor((towns.length - 100) / 100);
  return towns.filter((_town, index) => index < 100 || (index - 100) % step === 0);
}

/** What riders type, with the town they mean: of several that fit, the largest. */
export function sampleQueries(towns: CityRecord[]): SampleQuery[] {
  const bySize = [...towns].sort((a, b) => b.population - a.population);
  const largest = (fits: (form: string) => boolean) =>
    bySize.find(({ title }) => fits(normalizeSearch(title)))?.key;

  const queries: SampleQuery[] = [];
  const add = (kind: QueryKind, text: string, answer = '') => queries.push({ kind, text, answer });
  for (const [turn, town] of sampleOf(bySize).entries()) {
    const { title, key } = town;
    const form = normalizeSearch(title);
    const namesake = largest((name) => name === form);
    add('exact', title, namesake);
    add('wrong layout', onLatinKeys(title), namesake);

    // At least four letters, or 60 % rounded up: "Екатеринбург" is cut to 8 of 12, "Екатерин". A
    // start that is itself the full name of a town is skipped below, as are titles too short to be
    // cut.
    const start = title.slice(0, Math.max(4, Math.ceil(title.length * 0.6)));
    const startForm = normalizeSearch(start);
    const isWholeName = largest((name) => name === startForm);
    if (!isWholeName)
      add(
        'prefix',
        start,
        largest((name) => name.startsWith(startForm)),
      );

    const mistyped = title.length > 5 && !title.includes(' ') ? mistype(title, turn) : '';
    // A typo that still begins a real title is dropped, since its right answer would be unclear.
    // This also removes a swap of two equal letters, which changes nothing.
    const isOtherName = largest((name) => name.startsWith(normalizeSearch(mistyped)));
    if (mistyped && !isOtherName) add('typo', mistyped, namesake);

    // "Московская область" is shortened to "Московская". The region settles which namesake is
    // meant, so the answer is this very town and not the largest one.
    const region = town.geo.region.replace(/^Республика |( область| край)$/g, '');
    if (region !== title) add('two words', `${title} ${region}`, key);
    add('two words', `мотосервис ${title}`, namesake);
  }
  return queries;
}
