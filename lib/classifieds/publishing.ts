import { getListing, publishListing } from './classifiedsApi';
import { saveDraft } from './drafts';
import { photoKey, type Listing } from './listing';

/* A publish goes on when its editor is left, and its answer may get lost. */

const running = new Map<string, Promise<void>>();
const listeners = new Set<() => void>();

/** Calls back after each publish, however it ended. */
export function subscribePublishes(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Waits for a publish of this listing: what is to be edited next is what came of it. */
export async function publishEnds(id: string): Promise<void> {
  await running.get(id)?.catch(() => {});
}

/** The same for a draft and for what the server has made of it. */
function contentOf(listing: Listing): string {
  const { kind, title, description, category, city, price, priceUnit, photos, details } = listing;
  const texts = [title, description, city, priceUnit].map((text) => text.trim());
  const names = photos.map((photo) => photoKey(photo).split('/').at(-1));
  return JSON.stringify([kind, category, price, texts, names, details ?? {}]);
}

/** The draft as it goes out, which is on this device before anything is sent. */
export async function prepareDraft(draft: Listing): Promise<Listing> {
  await saveDraft(draft);
  // Nobody knows whether the last attempt has arrived. If it has, this one corrects it.
  const published = draft.sent ? await getListing(draft.id) : null;
  const isOwn = published !== null && contentOf(published) === draft.sent;
  const revision = isOwn ? published.revision : draft.revision;
  const prepared = { ...draft, revision, sent: contentOf(draft) };
  await saveDraft(prepared);
  return prepared;
}

/** Publishes what `prepareDraft` has answered. */
export function publishDraft(draft: Listing): Promise<void> {
  const run = publishListing(draft).finally(() => {
    running.delete(draft.id);
    for (const listener of listeners) listener();
  });
  running.set(draft.id, run);
  return run;
}
