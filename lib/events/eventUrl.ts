/*
 * Builds the web link of an event and reads the id back from links of either form. Both directions
 * share one id check and lower-case the result, so equal ids compare equal.
 */
import { EVENT_LINK_ORIGIN } from '@/lib/config/settings';
import { parseUrl } from '@/lib/platform/url';

const EVENT_ID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

export function isEventId(value: unknown): value is string {
  return typeof value === 'string' && EVENT_ID.test(value);
}

/** The event that a link of the app's scheme or of its web origin names, in lower case. */
export function eventIdFromUrl(text: string): string | null {
  const url = parseUrl(text);
  if (!url || url.username || url.password || url.port) return null;
  let path = url.pathname;
  if (url.protocol === 'velqapp:') {
    path = `/${url.host}${path}`;
  } else if (url.protocol !== 'https:' || url.origin !== EVENT_LINK_ORIGIN) {
    return null;
  }
  const id = /^\/event\/([^/]+)\/?$/.exec(path)?.[1];
  return isEventId(id) ? id.toLowerCase() : null;
}

export function eventInviteUrl(id: string): string {
  if (!isEventId(id)) throw new Error('Некорректный идентификатор события');
  return `${EVENT_LINK_ORIGIN}/event/${id.toLowerCase()}`;
}
