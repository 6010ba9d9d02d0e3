import type { ExplorationCoverage } from './records';

/** Some two thousand corners: a phone reads them within a frame. */
const CHARACTERS_AT_ONCE = 50_000;

/** The first of `more` goes on with the last of `lists`, down to the lists of positions. */
function extend(lists: unknown[], more: unknown[], depth: number): void {
  if (depth > 1) extend(lists.at(-1) as unknown[], more.shift() as unknown[], depth - 1);
  lists.push(...more);
}

async function parseCoordinates(
  text: string,
  pauseWhenDue: () => Promise<void>,
): Promise<unknown[]> {
  const depth = text.search(/[^[]/) - 1;
  const betweenPositions = /\d\],\[[-\d]/g;
  const lists: unknown[] = [];
  for (let start = 0; ;) {
    betweenPositions.lastIndex = start + CHARACTERS_AT_ONCE;
    const cut = betweenPositions.exec(text);
    const end = cut ? cut.index + 2 : text.length;
    const opening = start > 0 ? '['.repeat(depth) : '';
    const closing = cut ? ']'.repeat(depth) : '';
    const more = JSON.parse(opening + text.slice(start, end) + closing) as unknown[];
    extend(lists, more, start > 0 ? depth : 1);
    if (!cut) return lists;
    start = end + 1;
    await pauseWhenDue();
  }
}

/**
 * The same as `JSON.parse`, for a text with the land of many rides: read in one go, its outline would
 * hold up the interface. `coverageIn` finds that land in the result.
 */
export async function parseWithCoverage<Value>(
  text: string,
  coverageIn: (value: Value) => ExplorationCoverage,
  pauseWhenDue: () => Promise<void>,
): Promise<Value> {
  // Quotes within a text are escaped, so that these are always the fields themselves.
  const coverage = text.indexOf('"coverage":{');
  const start = text.indexOf('[', text.indexOf('"coordinates":', coverage));
  const end = text.lastIndexOf(']', text.indexOf('}', start)) + 1;
  if (coverage < 0 || end - start < CHARACTERS_AT_ONCE) return JSON.parse(text) as Value;
  const value = JSON.parse(`${text.slice(0, start)}null${text.slice(end)}`) as Value;
  const coordinates = await parseCoordinates(text.slice(start, end), pauseWhenDue);
  Object.assign(coverageIn(value).geometry, { coordinates });
  return value;
}
