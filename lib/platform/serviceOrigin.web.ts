/** The local backend serves the web build itself, so its address is the page's own. */
export function defaultServiceOrigin(): string {
  return globalThis.location?.origin ?? 'http://localhost:8080';
}
