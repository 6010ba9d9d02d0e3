import { fieldsOf } from '@/lib/backend/record';

/** A change that the server hasn't confirmed yet. */
export interface PlaceFavoriteOperation {
  id: string;
  placeId: string;
  /** Whether it adds the place or removes it. */
  saved: boolean;
}

/** What this device keeps of an account's saved places. */
interface PlaceFavoritesCache {
  version: 2;
  favorites: string[];
  /** Oldest first, at most one for each place id. */
  pending: PlaceFavoriteOperation[];
}

export function placeFavoritesStorageKey(ownerId: string): string {
  return `velq:moto-places:favorites:v2:${ownerId}`;
}

export function isPlaceFavoriteId(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '' && value.length <= 200;
}

function isOperation(value: unknown): value is PlaceFavoriteOperation {
  const { id, placeId, saved } = fieldsOf(value);
  return typeof id === 'string' && isPlaceFavoriteId(placeId) && typeof saved === 'boolean';
}

export function isPlaceFavoritesCache(value: unknown): value is PlaceFavoritesCache {
  const { version, favorites, pending } = fieldsOf(value);
  return (
    version === 2 &&
    Array.isArray(favorites) &&
    favorites.every(isPlaceFavoriteId) &&
    Array.isArray(pending) &&
    pending.every(isOperation)
  );
}

/** Nothing stored is an empty record; a broken one is an error, so that nothing overwrites it. */
export function parsePlaceFavorites(
  text: string | null,
): Pick<PlaceFavoritesCache, 'favorites' | 'pending'> {
  if (!text) return { favorites: [], pending: [] };
  const record: unknown = JSON.parse(text);
  if (!isPlaceFavoritesCache(record)) throw new Error('place_favorites_broken');
  return { favorites: [...new Set(record.favorites)], pending: record.pending };
}

export function applyPlaceFavoriteOperation(
  favorites: string[],
  { placeId, saved }: PlaceFavoriteOperation,
): string[] {
  if (!saved) return favorites.filter((id) => id !== placeId);
  return favorites.includes(placeId) ? favorites : [...favorites, placeId];
}

/** The newest change of a place is the only one that counts. */
export function appendPlaceFavoriteOperation(
  pending: PlaceFavoriteOperation[],
  operation: PlaceFavoriteOperation,
): PlaceFavoriteOperation[] {
  return [...pending.filter(({ placeId }) => placeId !== operation.placeId), operation];
}
