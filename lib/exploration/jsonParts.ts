import { foldedText } from './fold';

const PART_MS = 8;
/** Some hundred corners: enough to do little else than write, and to look at the clock often. */
const PIECE_CHARACTERS = 2000;

/** A list that is JSON already, in parts. It is written as it stands. */
export class JsonList {
  /** `parts` have the items with commas between them, without brackets. */
  constructor(readonly parts: readonly string[]) {}
}

const textOf = (value: unknown) =>
  typeof value === 'object' && value !== null ? foldedText(value) : undefined;

/** One list of outlines can hold more than all else together, and what is text already stays it. */
const standsAlone = (value: unknown) =>
  Array.isArray(value) ? typeof value[0] === 'object' : textOf(value) !== undefined;

function* piecesOfList(list: readonly unknown[]): Generator<string, void, void> {
  yield '[';
  let count = 1;
  for (let start = 0; start < list.length;) {
    if (start > 0) yield ',';
    if (standsAlone(list[start])) {
      yield* textPieces(list[start]);
      start += 1;
      continue;
    }
    const piece = JSON.stringify(list.slice(start, start + count)).slice(1, -1);
    yield piece;
    start += count;
    count = piece.length < PIECE_CHARACTERS ? count * 2 : Math.ceil(count / 2);
  }
  yield ']';
}

function* textPieces(value: unknown): Generator<string, void, void> {
  if (value instanceof JsonList) {
    yield '[';
    for (const [index, part] of value.parts.entries()) yield index > 0 ? `,${part}` : part;
    yield ']';
    return;
  }
  if (Array.isArray(value)) {
    yield* piecesOfList(value);
    return;
  }
  if (typeof value !== 'object' || value === null) {
    yield JSON.stringify(value) ?? 'null';
    return;
  }
  const text = textOf(value);
  if (text !== undefined) {
    yield text;
    return;
  }
  let before = '{';
  for (const [field, content] of Object.entries(value)) {
    if (content === undefined) continue;
    yield `${before}${JSON.stringify(field)}:`;
    yield* textPieces(content);
    before = ',';
  }
  yield before === '{' ? '{}' : '}';
}

/** The same as `JSON.stringify`, but folded records needn't be unfolded for it. */
export const jsonText = (value: unknown): string => [...textPieces(value)].join('');

/**
 * The text of `JSON.stringify` in parts: in one go, thousands of outlines would hold up the interface,
 * here and again where the text is handed on. A part ends after so many characters, or when half a
 * frame has gone into it.
 */
export async function jsonParts(
  value: unknown,
  characters: number,
  onPart: (part: string) => Promise<void>,
): Promise<void> {
  let pieces: string[] = [];
  let length = 0;
  let end = performance.now() + PART_MS;
  for (const piece of textPieces(value)) {
    pieces.push(piece);
    length += piece.length;
    if (length < characters && performance.now() < end) continue;
    await onPart(pieces.join(''));
    pieces = [];
    length = 0;
    end = performance.now() + PART_MS;
  }
  await onPart(pieces.join(''));
}
