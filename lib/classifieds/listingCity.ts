/**
 * Accepts a name of 2 to 80 UTF-16 units after trimming.
 */
export function isListingCityName(name: string): boolean {
  const length = name.trim().length;
  return length >= 2 && length <= 80;
}
