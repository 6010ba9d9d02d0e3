import { getListing, publishListing } from './classifiedsApi';
import { photoKey, type Listing } from './listing';

/* A publish goes on when its editor is left, and its answer may get lost. */

const listeners = new Set<() => void>();

/** Calls back after each publish, however it ended. */
export function subscribePublishes(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** The same for a draft and for what the server has made of it. */
function contentOf(listing: Listing): string {
  const { kind, title, description, category, city, price, priceUnit, photos, details } = listing;
  const texts = [title, description, city, priceUnit].map((text) => text.trim());
  const names = photos.map((photo) => photoKey(photo).split('/').at(-1));
  return JSON.stringify([kind, category, price, texts, names, details ?? {}]);
}

/** The draft as it goes out, which has to be on this device before it does. */
export async function prepareDraft(draft: Listing): Promise<Listing> {
  // Nobody knows whether the last attempt has arrived. If it has, this one corrects it.
  const published = draft.sent ? await getListing(draft.id) : null;
  const isOwn = published !== null && contentOf(published) === draft.sent;
  const revision = isOwn ? published.revision : draft.revision;
  return { ...draft, revision, sent: contentOf(draft) };
}

/** Publishes what `prepareDraft` has answered. */
export function publishDraft(draft: Listing): Promise<void> {
  return publishListing(draft).finally(() => {
    for (const listener of listeners) listener();
  });
}
