import { restError } from './errors';

/** Far more than any honest request has. */
const MAX_DEPTH = 500;

/** How many brackets deep PostgreSQL would go when it reads this text as JSON. */
function depthOf(text: string): number {
  let depth = 0;
  let deepest = 0;
  let quoted = false;
  for (let index = 0; index < text.length; index += 1) {
    const character = text[index];
    // Brackets within a JSON text don't count, so that none there can hide real ones.
    if (quoted && character === '\\') index += 1;
    else if (character === '"') quoted = !quoted;
    else if (quoted) continue;
    else if (character === '[' || character === '{') deepest = Math.max(deepest, ++depth);
    else if (character === ']' || character === '}') depth -= 1;
  }
  return deepest;
}

/**
 * PostgreSQL guards its stack, but here it runs as WebAssembly, where that guard doesn't see its
 * JSON parser: a text some 6,000 brackets deep would end the database for everyone.
 */
export function assertShallow(text: string): void {
  if (text.length > MAX_DEPTH && depthOf(text) > MAX_DEPTH) {
    throw restError(400, '54001', 'stack depth limit exceeded');
  }
}

/** The same for the texts within a value: a function may read them as JSON. */
export function assertShallowTexts(value: unknown): void {
  if (typeof value === 'string') assertShallow(value);
  else if (value && typeof value === 'object') Object.values(value).forEach(assertShallowTexts);
}
