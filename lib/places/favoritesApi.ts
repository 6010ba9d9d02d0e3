import { supabase } from '@/lib/backend/client';

import { isPlaceFavoriteId, type PlaceFavoriteOperation } from './favoritesRecord';

const table = () => supabase.from('place_favorites');

/** The ids that the server keeps for the account, in any order. */
export async function remoteFavorites(ownerId: string): Promise<string[]> {
  const { data, error } = await table().select('place_id').eq('profile_id', ownerId);
  if (error) throw error;
  const ids = data.map((row: { place_id: unknown }) => row.place_id);
  return [...new Set(ids.filter(isPlaceFavoriteId))];
}

/** Can be repeated: what is done already stays done. */
export async function sendOperation(
  ownerId: string,
  { placeId, saved }: PlaceFavoriteOperation,
): Promise<void> {
  const row = { profile_id: ownerId, place_id: placeId };
  const { error } = saved
    ? await table().upsert(row, { onConflict: 'profile_id,place_id', ignoreDuplicates: true })
    : await table().delete().match(row);
  if (error) throw error;
}
