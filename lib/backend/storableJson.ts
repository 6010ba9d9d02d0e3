/**
 * A text of `JSON.stringify` without U+0000 and halves of emoji. They come with pasted and cut-off
 * texts, and PostgreSQL refuses whatever holds one, however often it is sent.
 */
export function storableJson(json: string): string {
  if (!json.includes('\\u')) return json;
  // Whole emoji stand there as they are, and an escaped backslash begins no character's number.
  return json.replace(/\\u0000|\\ud[89a-f]..|\\./g, (escape) => (escape.length > 2 ? '' : escape));
}
