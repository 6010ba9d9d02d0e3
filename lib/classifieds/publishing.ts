import { getListing, publishListing } from './classifiedsApi';
import { photoKey, type Listing } from './listing';

/* A publish goes on when its editor is left, and its answer may get lost. */

type PublishListener = (published?: Listing) => void;

const listeners = new Set<PublishListener>();

/** Calls back after each publish, however it ended: with the listing if the server has it. */
export function subscribePublishes(listener: PublishListener): () => void {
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
export async function publishDraft(draft: Listing): Promise<void> {
  let published: Listing | undefined;
  try {
    await publishListing(draft);
    published = draft;
  } finally {
    for (const listener of listeners) listener(published);
  }
}
