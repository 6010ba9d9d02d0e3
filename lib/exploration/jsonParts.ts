const ITEMS_AT_ONCE = 20;
const PART_MS = 8;

function* textPieces(value: unknown): Generator<string, void, void> {
  if (typeof value !== 'object' || value === null) {
    yield JSON.stringify(value) ?? 'null';
    return;
  }
  if (!Array.isArray(value)) {
    let before = '{';
    for (const [field, content] of Object.entries(value)) {
      if (content === undefined) continue;
      yield `${before}${JSON.stringify(field)}:`;
      yield* textPieces(content);
      before = ',';
    }
    yield before === '{' ? '{}' : '}';
    return;
  }
  yield '[';
  const isLong = value.length > ITEMS_AT_ONCE;
  const step = isLong ? ITEMS_AT_ONCE : 1;
  for (let start = 0; start < value.length; start += step) {
    if (start > 0) yield ',';
    if (isLong) yield JSON.stringify(value.slice(start, start + step)).slice(1, -1);
    else yield* textPieces(value[start]);
  }
  yield ']';
}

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
