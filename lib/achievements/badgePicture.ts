import { parseUrl } from '@/lib/platform/url';

/** A badge's picture address, or null when it isn't one to load from. */
export function badgePicture(iconUrl?: string | null): string | null {
  const url = iconUrl ? parseUrl(iconUrl) : null;
  if (url?.protocol !== 'https:' || url.username || url.password) return null;
  return url.href;
}
