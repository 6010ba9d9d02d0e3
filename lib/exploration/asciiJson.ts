/**
 * JSON in which other letters stand as codes. One of them would double the memory that a text of
 * megabytes takes, and nearly all of these are figures.
 */
export function asciiJson(value: unknown): string {
  return JSON.stringify(value).replace(
    /[^\0-\x7f]/g,
    (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
}
