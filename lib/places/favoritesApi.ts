import { asAccount } from '@/lib/account/asAccount';
import { supabase } from '@/lib/backend/client';
import { fieldsOf, listOf } from '@/lib/backend/record';

import { isPlaceFavoriteId, type PlaceFavoriteOperation } from './favoritesRecord';

const table = () => supabase.from('place_favorites');

/** The ids that the server keeps for the account, in any order. */
export async function remoteFavorites(ownerId: string): Promise<string[]> {
  const rows = table().select('place_id').eq('profile_id', ownerId);
  const parse = listOf((row) => fieldsOf(row).place_id);
  const ids = await asAccount(rows, parse, { owner: ownerId });
  return [...new Set(ids.filter(isPlaceFavoriteId))];
}

/** Can be repeated: what is done already stays done. */
export function sendOperation(
  ownerId: string,
  { placeId, saved }: PlaceFavoriteOperation,
): Promise<void> {
  const row = { profile_id: ownerId, place_id: placeId };
  const change = saved
    ? table().upsert(row, { onConflict: 'profile_id,place_id', ignoreDuplicates: true })
    : table().delete().match(row);
  return asAccount(change, () => undefined, { owner: ownerId });
}
