/** Some two thousand corners: a phone reads them within a frame. */
const CHARACTERS_AT_ONCE = 50_000;

/** An object or list that is still open where the text is cut. */
interface Level {
  isList: boolean;
  /** Of an object: the name of the field that is being read, as in the text. */
  field: string;
}

interface Cut {
  /** Where a comma divides the text. */
  end: number;
  /** From the outermost to the innermost. */
  levels: Level[];
}

function endOfString(text: string, start: number): number {
  let index = start + 1;
  while (index < text.length && text[index] !== '"') index += text[index] === '\\' ? 2 : 1;
  return index;
}

function* findCuts(text: string): Generator<Cut, void, void> {
  const levels: Level[] = [];
  let earliest = CHARACTERS_AT_ONCE;
  let lastString = '';
  for (let index = 0; index < text.length; index += 1) {
    const character = text[index]!;
    if (character === '"') {
      const end = endOfString(text, index);
      lastString = text.slice(index, end + 1);
      index = end;
    } else if (character === '[' || character === '{') {
      levels.push({ isList: character === '[', field: '' });
    } else if (character === ']' || character === '}') {
      levels.pop();
    } else if (character === ':') {
      const level = levels.at(-1);
      if (level) level.field = lastString;
    } else if (character === ',' && index >= earliest) {
      yield { end: index, levels: levels.map((level) => ({ ...level })) };
      earliest = index + CHARACTERS_AT_ONCE;
    }
  }
}

const openingOf = (levels: readonly Level[]) =>
  levels
    .map(({ isList, field }, index) => {
      if (isList) return '[';
      return index < levels.length - 1 ? `{${field}:` : '{';
    })
    .join('');

const closingOf = (levels: readonly Level[]) =>
  levels.map(({ isList }) => (isList ? ']' : '}')).reduceRight((all, one) => all + one, '');

/** Adds what a later piece has to the objects and lists that were open before it. */
function extend(known: unknown, more: unknown, [level, ...inner]: readonly Level[]): void {
  if (level!.isList) {
    const [lists, later] = [known as unknown[], more as unknown[]];
    if (inner.length > 0) extend(lists.at(-1), later.shift(), inner);
    lists.push(...later);
    return;
  }
  const [fields, later] = [known, more] as Record<string, unknown>[];
  if (inner.length > 0) {
    const name = JSON.parse(level!.field) as string;
    extend(fields![name], later![name], inner);
    delete later![name];
  }
  Object.assign(fields!, later);
}

/**
 * The same as `JSON.parse`. Read in one go, the places of a country or the land of many rides would
 * hold up the interface. `pauseWhenDue` is called after each piece.
 */
export async function parseJsonInPieces(
  text: string,
  pauseWhenDue: () => Promise<void>,
): Promise<unknown> {
  let start = 0;
  let open: Level[] = [];
  let whole: unknown;
  const read = (end: number, levels: Level[]) => {
    const piece = JSON.parse(
      openingOf(open) + text.slice(start, end) + closingOf(levels),
    ) as unknown;
    if (start === 0) whole = piece;
    else extend(whole, piece, open);
    start = end + 1;
    open = levels;
  };
  for (const { end, levels } of findCuts(text)) {
    read(end, levels);
    await pauseWhenDue();
  }
  read(text.length, []);
  return whole;
}
