import type { ScopedQueryCache } from '@/lib/backend/queries';
import { getSocialAuthIdentity } from '@/lib/account/identity';

/*
 * One number for all that the app knows of events. It is part of the key of every cache of theirs, so
 * whatever this phone changes makes all of them load anew.
 */

let revision = 0;

/** Call after every change of event data that the server has confirmed. */
export function invalidateEventData(): void {
  revision += 1;
}

export function getEventCacheRevision(): number {
  return revision;
}

/** The key of something about events, for the current account. */
export function eventCacheKey(...parts: readonly string[]): string {
  return JSON.stringify([getSocialAuthIdentity() ?? null, revision, ...parts]);
}

/** Reads through a cache, and once more when something has changed before the answer came. */
export async function readCurrent<Value>(
  cache: ScopedQueryCache<Value>,
  parts: readonly string[],
  query: (signal: AbortSignal) => PromiseLike<Value>,
  { signal, force = false }: { signal: AbortSignal; force?: boolean },
): Promise<Value> {
  for (;;) {
    const started = revision;
    const request = cache(eventCacheKey(...parts), query, force);
    signal.addEventListener('abort', request.cancel);
    const value = await request.answer.finally(() =>
      signal.removeEventListener('abort', request.cancel),
    );
    if (revision === started) return value;
  }
}
