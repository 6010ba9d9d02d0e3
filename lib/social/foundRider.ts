import { normalizeStartNumber, startNumberError } from '@/lib/account/riderIdentity';
import { errorMessage } from '@/lib/backend/errorMessage';
import { isRecord, type Fields } from '@/lib/backend/record';

import { findsName } from './nameSearch';

/** A rider whom a search by name or a number of the phone book has led to. */
export interface FoundRider {
  id: string;
  name: string;
  avatar_url: string | null;
  city: string | null;
  level: string;
  is_following: boolean;
  /** Absent when the server doesn't tell. */
  start_number?: string | null;
  /** What the phone book calls this rider. It never leaves the phone. */
  contactName?: string;
}

const isTextOrNull = (value: unknown) => value === null || typeof value === 'string';

function isStartNumber(value: unknown): boolean {
  return value == null || (typeof value === 'string' && !startNumberError(value));
}

function isFoundRider(row: unknown): row is Fields & FoundRider {
  return (
    isRecord(row) &&
    [row.id, row.name, row.level].every((text) => typeof text === 'string') &&
    typeof row.is_following === 'boolean' &&
    isTextOrNull(row.city) &&
    isTextOrNull(row.avatar_url) &&
    isStartNumber(row.start_number)
  );
}

export function parseRiders(rows: unknown): FoundRider[] {
  if (!Array.isArray(rows) || !rows.every(isFoundRider)) throw new Error('invalid_rider_response');
  return rows.map(({ id, name, avatar_url, city, level, is_following, start_number }) => ({
    id,
    name,
    avatar_url,
    city,
    level,
    is_following,
    ...(start_number !== undefined && { start_number: normalizeStartNumber(start_number) }),
  }));
}

export interface MatchedRider extends FoundRider {
  /** The number that led to this rider. */
  phone: string;
}

/** The riders behind a batch of numbers, under the names of the phone book. */
export function matchedRiders(
  rows: unknown,
  phoneBook: ReadonlyMap<string, string>,
  batch: readonly string[],
): MatchedRider[] {
  const asked = new Set<unknown>(batch);
  return parseRiders(rows).map((rider, index) => {
    const phone = (rows as { matched_phone?: unknown }[])[index]?.matched_phone;
    const contactName = typeof phone === 'string' ? phoneBook.get(phone) : undefined;
    if (contactName === undefined || !asked.has(phone)) throw new Error('invalid_contact_match');
    return { ...rider, contactName, phone: phone as string };
  });
}

/** Each rider once: where it came first, as it came last. */
export function uniqueRiders<Rider extends FoundRider>(riders: readonly Rider[]): Rider[] {
  return [...new Map(riders.map((rider) => [rider.id, rider])).values()];
}

export function filterContactRiders(riders: readonly FoundRider[], typed: string): FoundRider[] {
  return riders.filter(({ name, contactName }) => findsName(typed, name, contactName));
}

const NO_NETWORK =
  /network|fetch failed|failed to fetch|internet|offline|aborterror|aborted|timed? ?out/i;

export function requestFailedOffline(error: unknown): boolean {
  return NO_NETWORK.test(errorMessage(error) || String(error));
}
