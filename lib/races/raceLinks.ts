import { parseUrl } from '@/lib/platform/url';

import type { RaceContact } from './race';

/* Links of races come from outside: nothing is opened that doesn't pass here. */

const FORBIDDEN = /[\s\\\u0000-\u001f\u007f]/u;
const PHONE = /^\+[1-9][0-9]{1,14}$/;
const MAILBOX = /^[a-z0-9_+-]+(?:\.[a-z0-9_+-]+)*$/i;
const MAIL_DOMAIN =
  /^[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?(?:\.[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?)+$/i;

/** Of any host, but always encrypted and without a login. */
export function isRaceHttpsUrl(value: unknown): value is string {
  if (typeof value !== 'string' || FORBIDDEN.test(value)) return false;
  const url = parseUrl(value);
  return url?.protocol === 'https:' && url.hostname !== '' && !url.username && !url.password;
}

/** "+" and digits only. */
export function isRacePhone(value: unknown): value is string {
  return typeof value === 'string' && PHONE.test(value);
}

export function isRaceEmail(value: unknown): value is string {
  if (typeof value !== 'string' || value.length > 254) return false;
  const [mailbox = '', domain = '', ...rest] = value.split('@');
  return (
    rest.length === 0 && mailbox.length <= 64 && MAILBOX.test(mailbox) && MAIL_DOMAIN.test(domain)
  );
}

export function isRaceContactValue(kind: unknown, value: unknown): value is string {
  if (kind === 'phone') return isRacePhone(value);
  if (kind === 'email') return isRaceEmail(value);
  return (kind === 'telegram' || kind === 'vk' || kind === 'website') && isRaceHttpsUrl(value);
}

/** What a tap on the contact opens; null for one that can only be read. */
export function contactUrl({ kind, value }: Pick<RaceContact, 'kind' | 'value'>): string | null {
  if (!isRaceContactValue(kind, value)) return null;
  if (kind === 'phone') return `tel:${value}`;
  return kind === 'email' ? `mailto:${value}` : value;
}

/** Whether a link of a race may be handed to the system. */
export function safeRaceExternalUrl(url: unknown): boolean {
  if (typeof url !== 'string') return false;
  if (url.startsWith('tel:')) return isRacePhone(url.slice(4));
  if (url.startsWith('mailto:')) return isRaceEmail(url.slice(7));
  return isRaceHttpsUrl(url);
}
