import { OUTSIDE_SITES } from '@/lib/config/settings';
import { type GeoPoint, isOnEarth } from '@/lib/geo/coordinate';
import { parseUrl } from '@/lib/platform/url';

/* Catalog texts come from outside: these functions make links of them that are safe to open. */

/** A name like "mx-park.рф", alone or before a path. */
const BARE_HOST = /^[\p{L}0-9][\p{L}0-9.-]+\.\p{L}{2,}(?:[/?#]|$)/u;
const FORBIDDEN = /[\u0000-\u0020\s]/u;

/** The address as a link of the web, or null. It never carries a login. */
export function safeWebsiteUrl(text: string | null | undefined): string | null {
  const address = text?.trim();
  if (!address || FORBIDDEN.test(address)) return null;
  const withScheme = /^https?:\/\//i.test(address)
    ? address
    : BARE_HOST.test(address)
      ? `https://${address}`
      : null;
  const url = withScheme && parseUrl(withScheme);
  if (!url || !/^https?:$/.test(url.protocol)) return null;
  return url.hostname && !url.username && !url.password ? url.href : null;
}

/** The numbers of a text that may hold several, with remarks and extensions. */
export function phoneNumbers(text: string | null | undefined): string[] {
  const numbers = (text ?? '').split(/[,;\n]|\sили\s/i).flatMap((part) => {
    const [number = ''] = part.split(/доб|ext/i);
    // A service code like *100# must never be dialled by accident.
    if (/[*#]/.test(number)) return [];
    return [...number.matchAll(/\+?[0-9][0-9\s().-]{5,}[0-9]/g)]
      .map(([run]) => run.replace(/[\s().-]/g, '').replace(/^8(?=[0-9]{10}$)/, '+7'))
      .filter((digits) => /^\+?[0-9]{7,15}$/.test(digits));
  });
  return [...new Set(numbers)];
}

export function emailUrl(text: string | null | undefined): string | null {
  if (!text || !/^[^\s@?&#]+@[^\s@?&#]+\.[^\s@?&#]+$/.test(text)) return null;
  return `mailto:${encodeURIComponent(text)}`;
}

/** The way by car from where the rider is. Any provider but "yandex" means Google. */
export function directionsUrl(place: GeoPoint, provider: string): string {
  if (!isOnEarth(place)) throw new Error('Некорректные координаты места');
  const point = encodeURIComponent(`${place.latitude},${place.longitude}`);
  return provider === 'yandex'
    ? `${OUTSIDE_SITES.yandexMaps}/maps/?rtext=~${point}&rtt=auto`
    : `${OUTSIDE_SITES.googleMaps}/maps/dir/?api=1&destination=${point}&travelmode=driving`;
}
