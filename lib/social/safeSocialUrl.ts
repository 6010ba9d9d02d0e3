import { parseUrl } from '@/lib/platform/url';

/** As many as a profile shows. */
export const MAX_SOCIAL_LINKS = 5;

const MAX_LENGTH = 2000;
const PRIVATE_HOST = /^(?:127|10|192\.168|169\.254|0|172\.(?:1[6-9]|2[0-9]|3[01]))\./;

/** A public https link in its normal form, or null for anything that isn't safe to open. */
export function safeSocialUrl(text: string | null | undefined): string | null {
  if (!text || text.length > MAX_LENGTH || /[\s\u0000-\u001F\\]/.test(text)) return null;
  const url = parseUrl(text);
  if (url?.protocol !== 'https:' || url.username || url.password) return null;
  const { hostname } = url;
  const isPublic =
    hostname.includes('.') && !PRIVATE_HOST.test(hostname) && !hostname.startsWith('[');
  return isPublic ? url.href : null;
}
