/** Some two thousand corners: a phone reads them within a frame. */
const CHARACTERS_AT_ONCE = 50_000;

/** An object or list that is still open where the text is cut. */
interface Level {
  isList: boolean;
  /** Of an object: the name of the field that is being read, as in the text. */
  field: string;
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

/** The index of the closing quote, or -1 when that is still to come. */
function endOfString(text: string, start: number): number {
  let index = start + 1;
  while (index < text.length && text[index] !== '"') index += text[index] === '\\' ? 2 : 1;
  return index < text.length ? index : -1;
}

function createReader() {
  let text = '';
  /** How far `text` has been looked through. */
  let index = 0;
  let lastString = '';
  /** What is open at `index`, from the outermost to the innermost, and what was at the last cut. */
  const levels: Level[] = [];
  let open: Level[] = [];
  let whole: unknown;

  function read(end: number, openThere: Level[]): void {
    const piece = JSON.parse(
      openingOf(open) + text.slice(0, end) + closingOf(openThere),
    ) as unknown;
    if (whole === undefined) whole = piece;
    else extend(whole, piece, open);
    open = openThere;
    text = text.slice(end + 1);
    index = 0;
  }

  return {
    add(more: string): void {
      text += more;
      for (; index < text.length; index += 1) {
        const character = text[index]!;
        if (character === '"') {
          const end = endOfString(text, index);
          if (end < 0) return;
          lastString = text.slice(index, end + 1);
          index = end;
        } else if (character === '[' || character === '{') {
          levels.push({ isList: character === '[', field: '' });
        } else if (character === ']' || character === '}') {
          levels.pop();
        } else if (character === ':') {
          const level = levels.at(-1);
          if (level) level.field = lastString;
        } else if (character === ',' && index >= CHARACTERS_AT_ONCE) {
          read(
            index,
            levels.map((level) => ({ ...level })),
          );
          index = -1;
        }
      }
    },
    end(): unknown {
      read(text.length, []);
      return whole;
    },
  };
}

/**
 * What `JSON.parse` makes of a text that comes in parts. Read in one go, the places of a country or the
 * land of many rides would hold up the interface. `pauseWhenDue` is called after each piece.
 */
export async function parseJsonInPieces(
  parts: readonly string[],
  pauseWhenDue: () => Promise<void>,
): Promise<unknown> {
  const reader = createReader();
  for (const part of parts) {
    for (let start = 0; start < part.length; start += CHARACTERS_AT_ONCE) {
      reader.add(part.slice(start, start + CHARACTERS_AT_ONCE));
      await pauseWhenDue();
    }
  }
  return reader.end();
}
