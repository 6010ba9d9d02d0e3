/*
 * Turns the device's contacts into phone numbers ready for a lookup in batches. Contacts are read
 * page by page, then indexed by normalized number; the map's keys can be cut into batches, while
 * its values keep the names at hand to label whatever riders are found.
 */
import { normalizePhone } from '@/lib/account/phoneNumber';
import {
  getContactsPermission,
  readContacts,
  requestContactsPermission,
  type PhoneContact,
} from '@/lib/platform/contacts';
import { openAppSettings } from '@/lib/platform/links';

/* The phone's own address book. Names stay here; only numbers are ever sent. */

export const CONTACT_BATCH_SIZE = 200;
export const CONTACT_PHONE_LIMIT = 2000;

const PAGE_SIZE = 200;
const MOST_PAGES = 50;

export type ContactAccess = 'granted' | 'limited' | 'ask' | 'denied';

export async function getContactAccess(ask = false): Promise<ContactAccess> {
  const { access, canAskAgain } = await (ask
    ? requestContactsPermission()
    : getContactsPermission());
  if (access === 'all') return 'granted';
  if (access === 'limited') return 'limited';
  // A refusal counts as final only when the system won't show its question again; until then the
  // app may still ask.
  return canAskAgain ? 'ask' : 'denied';
}

/** The system alone changes which contacts the app sees; the next check reads them anew. */
export function manageContactAccess(): Promise<void> {
  return openAppSettings();
}

export async function readPhoneContacts(): Promise<{
  contacts: PhoneContact[];
  truncated: boolean;
}> {
  const contacts: PhoneContact[] = [];
  // Fifty pages of 200 hold at most 10 000 contacts; if the last one still reports more, what was
  // read is returned as truncated.
  for (let page = 0; page < MOST_PAGES; page += 1) {
    const read = await readContacts(page * PAGE_SIZE, PAGE_SIZE);
    contacts.push(...read.contacts);
    if (!read.hasMore) return { contacts, truncated: false };
  }
  return { contacts, truncated: true };
}

/** Who has which number: the first contact with a number names it. */
export function indexContactPhones(
  contacts: readonly PhoneContact[],
  limit = CONTACT_PHONE_LIMIT,
): { phones: Map<string, string>; truncated: boolean } {
  const phones = new Map<string, string>();
  for (const { name, phones: written } of contacts) {
    for (const text of written) {
      const phone = normalizePhone(text);
      if (!phone || phones.has(phone)) continue;
      // Known numbers are skipped before this check, so exactly 2000 different numbers are not
      // truncated: only one more new number is.
      if (phones.size >= limit) return { phones, truncated: true };
      phones.set(phone, name.trim() || 'Контакт из телефона');
    }
  }
  return { phones, truncated: false };
}

export function phoneBatches(phones: readonly string[]): string[][] {
  // 450 numbers make ceil(2.25) = 3 batches of 200, 200 and 50; an empty list makes none.
  const count = Math.ceil(phones.length / CONTACT_BATCH_SIZE);
  return Array.from({ length: count }, (_, index) =>
    phones.slice(index * CONTACT_BATCH_SIZE, (index + 1) * CONTACT_BATCH_SIZE),
  );
}
