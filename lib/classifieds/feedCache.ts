import {
  getSocialAuthEpoch,
  getSocialAuthIdentity,
  subscribeSocialAuthIdentity,
} from '@/lib/account/identity';
import { fieldsOf, isRecord } from '@/lib/backend/record';
import { keyValue } from '@/lib/platform/keyValue';
import { takeTurns } from '@/lib/platform/turns';
import { isRecent } from '@/lib/time/isRecent';

import type { Listing } from './listing';

/** The links to its covers still work by then. */
export const FEED_CACHE_TTL = 240_000;

/** The first page of all listings, so that the tab has something to show before the server answers. */
export interface CachedFeed {
  /** When its request began, in epoch ms. */
  startedAt: number;
  items: Listing[];
}

const keyOf = (owner: string) => `classifieds-feed-v1:${owner}`;

const inTurn = takeTurns();
/** Nothing is read for them until a new feed has been stored. */
const forgotten = new Set<string>();

const isText = (value: unknown) => typeof value === 'string';

function isCard(item: unknown): item is Listing {
  const { price, status, kind, details, photos, ...card } = fieldsOf(item);
  const texts = [card.id, card.ownerId, card.title, card.description];
  return (
    [...texts, card.sellerName, card.city, card.category, card.priceUnit].every(isText) &&
    (price === null || Number.isFinite(price)) &&
    status === 'active' &&
    (kind === 'goods' || kind === 'service') &&
    (details === undefined || (isRecord(details) && Object.values(details).every(isText))) &&
    Array.isArray(photos) &&
    photos.every(isText)
  );
}

function parseFeed(stored: string): CachedFeed | null {
  const { startedAt, items } = fieldsOf(JSON.parse(stored));
  return isRecent(Number(startedAt), FEED_CACHE_TTL) && Array.isArray(items) && items.every(isCard)
    ? { startedAt: Number(startedAt), items }
    : null;
}

export async function readFeedCache(owner: string): Promise<CachedFeed | null> {
  const epoch = getSocialAuthEpoch();
  const isReadable = () =>
    getSocialAuthIdentity() === owner && getSocialAuthEpoch() === epoch && !forgotten.has(owner);
  try {
    return await inTurn(async () => {
      const stored = isReadable() ? await keyValue.getItem(keyOf(owner)) : null;
      return stored !== null && isReadable() ? parseFeed(stored) : null;
    });
  } catch {
    return null;
  }
}

export function saveFeedCache(owner: string, feed: CachedFeed): void {
  const epoch = getSocialAuthEpoch();
  const isCurrent = () => getSocialAuthIdentity() === owner && getSocialAuthEpoch() === epoch;
  inTurn(async () => {
    if (!isCurrent()) return;
    await keyValue.setItem(keyOf(owner), JSON.stringify(feed));
    if (isCurrent()) forgotten.delete(owner);
  }).catch(() => {});
}

export function forgetFeedCache(owner: string): void {
  forgotten.add(owner);
  inTurn(async () => {
    forgotten.add(owner);
    await keyValue.removeItem(keyOf(owner));
  }).catch(() => {});
}

// A stored feed serves only those who were signed in when the app started.
let known = getSocialAuthIdentity();
if (known && getSocialAuthEpoch() > 1) forgetFeedCache(known);
subscribeSocialAuthIdentity(() => {
  const next = getSocialAuthIdentity();
  if (known) forgetFeedCache(known);
  if (next && known !== undefined) forgetFeedCache(next);
  known = next;
});
