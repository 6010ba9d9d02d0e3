import type { Listing, ListingStatus } from './listing';
import type { ListingPages } from './listingPages';

export const STATUS_LABELS: Record<ListingStatus, string> = {
  draft: 'Черновик',
  active: 'Опубликовано',
  paused: 'Снято с показа',
  sold: 'Продано',
};

/**
 * The seller's drafts and published listings in one list. A draft of something published shows on
 * its own only once all published listings are there and none of them is it.
 */
export function ownListings(
  drafts: readonly Listing[],
  { items, failed, loading, hasMore }: ListingPages,
): Listing[] {
  if (failed && items.length === 0) return [...drafts];
  const drafted = new Set(drafts.map(({ id }) => id));
  const published = new Set(items.map(({ id }) => id));
  const isComplete = !hasMore && !loading;
  const unpublished = drafts.filter(
    ({ id, publishedAt }) => !published.has(id) && (!publishedAt || isComplete),
  );
  return [
    ...unpublished.map((draft) => ({ ...draft, status: 'draft' as const })),
    ...items.map((item) => (drafted.has(item.id) ? { ...item, hasDraft: true } : item)),
  ];
}
