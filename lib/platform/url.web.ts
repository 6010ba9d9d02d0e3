/** The browser's parser keeps the same rules, without the 250 KB of tables that the phone's brings. */
export function parseUrl(text: string, base?: string): URL | null {
  try {
    return new URL(text, base);
  } catch {
    return null;
  }
}
