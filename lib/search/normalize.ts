/*
 * The one form in which the app compares texts: Latin letters, digits and single spaces. Riders
 * type 'Ростов', 'Rostov' and, with the wrong keyboard, 'Hjcnjd', and mean the same town.
 */

/** й and ё are missing: they have lost their marks before this table is read. */
// prettier-ignore
const LATIN: Record<string, string> = {
  а: 'a', б: 'b', в: 'v', г: 'g', д: 'd', е: 'e', ж: 'zh', з: 'z', и: 'i', к: 'k', л: 'l',
  м: 'm', н: 'n', о: 'o', п: 'p', р: 'r', с: 's', т: 't', у: 'u', ф: 'f', х: 'h', ц: 'ts',
  ч: 'ch', ш: 'sh', щ: 'sch', ъ: '', ы: 'y', ь: '', э: 'e', ю: 'yu', я: 'ya',
};

/** Keys of the Latin layout and the Russian letters on them. */
const LATIN_KEYS = "qwertyuiop[]asdfghjkl;'zxcvbnm,.";
const RUSSIAN_KEYS = 'йцукенгшщзхъфывапролджэячсмитьбю';
const RUSSIAN_KEY = new Map([...LATIN_KEYS].map((key, index) => [key, RUSSIAN_KEYS[index]]));

/** Lower case comes first, so the capitals of a compatibility form stay: '№' is 'No'. */
function spell(text: string): string {
  return text
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[а-я]/g, (letter) => LATIN[letter] ?? letter)
    .replace(/[^\p{L}\p{N}]+/gu, ' ');
}

/**
 * The forms of the usual characters, by their code. Nearly every text consists of these, and each
 * is spelled on its own: thousands of names take milliseconds, while Unicode decomposition is a
 * call into the system on the phone.
 */
const USUAL: (string | undefined)[] = [];
const USUAL_CHARACTERS =
  ' !"#$%&\'()*+,-./0123456789:;<=>?@[]_«»—–·' +
  'abcdefghijklmnopqrstuvwxyzабвгдеёжзийклмнопрстуфхцчшщъыьэюя';
for (const character of USUAL_CHARACTERS + USUAL_CHARACTERS.toUpperCase()) {
  USUAL[character.charCodeAt(0)] = spell(character);
}

export function normalizeSearch(text: string): string {
  let form = '';
  let isApart = false;
  for (let index = 0; index < text.length; index += 1) {
    const usual = USUAL[text.charCodeAt(index)];
    if (usual === undefined) return spell(text).trim();
    if (usual === ' ') isApart = form !== '';
    else if (isApart && usual !== '') {
      form += ` ${usual}`;
      isApart = false;
    } else form += usual;
  }
  return form;
}

/** The query as typed and as it would read on the Russian layout; without empty forms. */
export function queryVariants(query: string): string[] {
  const retyped = [...query.toLowerCase()].map((key) => RUSSIAN_KEY.get(key) ?? key).join('');
  const variants = new Set([normalizeSearch(query), normalizeSearch(retyped)]);
  variants.delete('');
  return [...variants];
}

/**
 * Whether two words are one typing error apart: a letter too many, missing, wrong, or two
 * neighbours swapped. Short words are never corrected, since too many of them are alike.
 */
export function nearWord(a: string, b: string): boolean {
  if (a === b) return true;
  const [shorter, longer] = a.length < b.length ? [a, b] : [b, a];
  if (shorter.length < 4 || longer.length > shorter.length + 1) return false;
  let i = 0;
  while (i < shorter.length && a[i] === b[i]) i += 1;
  if (shorter.length < longer.length) return longer.slice(i + 1) === shorter.slice(i);
  return (
    a.slice(i + 1) === b.slice(i + 1) ||
    (a[i] === b[i + 1] && a[i + 1] === b[i] && a.slice(i + 2) === b.slice(i + 2))
  );
}
