import type { LocalSession } from '@/lib/db/localSession';

const callOff = () => undefined;

/**
 * Arms the request for a review while a finished ride is looked at; null while there is none. The
 * returned function calls it off. Nothing is requested yet.
 */
export function useRideReview(
  _ride: Pick<LocalSession, 'ownerId' | 'id' | 'finishedAt'> | null,
): () => void {
  return callOff;
}
