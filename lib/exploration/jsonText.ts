const ITEMS_AT_ONCE = 20;

/**
 * The same text as `JSON.stringify`, made piece by piece: outlines of thousands of corners would hold
 * up the interface. `pauseWhenDue` is called after each piece.
 */
export async function jsonText(value: unknown, pauseWhenDue: () => Promise<void>): Promise<string> {
  if (typeof value !== 'object' || value === null) return JSON.stringify(value) ?? 'null';
  const parts: string[] = [];
  if (!Array.isArray(value)) {
    for (const [field, content] of Object.entries(value)) {
      if (content === undefined) continue;
      parts.push(`${JSON.stringify(field)}:${await jsonText(content, pauseWhenDue)}`);
    }
    return `{${parts.join()}}`;
  }
  if (value.length <= ITEMS_AT_ONCE) {
    for (const item of value) parts.push(await jsonText(item, pauseWhenDue));
    return `[${parts.join()}]`;
  }
  for (let start = 0; start < value.length; start += ITEMS_AT_ONCE) {
    parts.push(JSON.stringify(value.slice(start, start + ITEMS_AT_ONCE)).slice(1, -1));
    await pauseWhenDue();
  }
  return `[${parts.join()}]`;
}
