/** Choices that are called what they are. */
export function textChoices(texts: readonly string[]): Record<string, string> {
  return Object.fromEntries(texts.map((text) => [text, text]));
}
