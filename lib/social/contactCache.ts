import { isRecord } from '@/lib/backend/record';
import { keyValue } from '@/lib/platform/keyValue';

import { parseRiders, type FoundRider } from './foundRider';
import { CONTACT_PHONE_LIMIT } from './phoneBook';

/** What the server has said of one number. */
export interface ContactAnswer {
  /** Nobody, when the list is empty. */
  riders: FoundRider[];
  expiresAt: number;
}

/** What is known of the phone book's numbers, and when the server may be asked again. */
export interface ContactCache {
  entries: Map<string, ContactAnswer>;
  retryAt: number;
  rateFailures: number;
}

const key = (ownerId: string) => `rider-contacts-v1:${ownerId}`;

function parseAnswer(pair: unknown): [string, ContactAnswer] {
  const [phone, answer] = Array.isArray(pair) && pair.length === 2 ? (pair as unknown[]) : [];
  const isWhole =
    typeof phone === 'string' &&
    /^\+[1-9][0-9]{7,14}$/.test(phone) &&
    isRecord(answer) &&
    Number.isFinite(answer.expiresAt);
  if (!isWhole) throw new Error('invalid_contact_cache');
  const { riders, expiresAt } = answer;
  return [phone, { riders: parseRiders(riders), expiresAt: expiresAt as number }];
}

/** Null as well for what is damaged in any place: the next write puts it right. */
export function readContactCache(ownerId: string): ContactCache | null {
  try {
    const stored: unknown = JSON.parse(keyValue.getItemSync(key(ownerId)) ?? 'null');
    if (!isRecord(stored)) return null;
    const { entries, retryAt, rateFailures } = stored;
    const isWhole =
      Array.isArray(entries) &&
      entries.length <= CONTACT_PHONE_LIMIT &&
      Number.isFinite(retryAt) &&
      Number.isInteger(rateFailures);
    if (!isWhole) return null;
    return {
      entries: new Map(entries.map(parseAnswer)),
      retryAt: retryAt as number,
      rateFailures: rateFailures as number,
    };
  } catch {
    return null;
  }
}

/** Without the names of the phone book. */
export function saveContactCache(ownerId: string, cache: ContactCache): void {
  try {
    const entries = [...cache.entries].map(([phone, { riders, expiresAt }]) => [
      phone,
      { riders: parseRiders(riders), expiresAt },
    ]);
    keyValue.setItemSync(key(ownerId), JSON.stringify({ ...cache, entries }));
  } catch {
    // Full storage is no reason to end a check.
  }
}

export function removeContactCache(ownerId: string): void {
  try {
    keyValue.removeItemSync(key(ownerId));
  } catch {
    // The entry is overwritten by the owner's next check.
  }
}
