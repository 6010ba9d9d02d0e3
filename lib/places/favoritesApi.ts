import { asAccount } from '@/lib/account/asAccount';
import { supabase } from '@/lib/backend/client';
import { fieldsOf } from '@/lib/backend/record';

import { isPlaceFavoriteId, type PlaceFavoriteOperation } from './favoritesRecord';

const table = () => supabase.from('place_favorites');

function parseIds(rows: unknown): string[] {
  const ids = (rows as unknown[]).map((row) => fieldsOf(row).place_id);
  return [...new Set(ids.filter(isPlaceFavoriteId))];
}

/** The ids that the server keeps for the account, in any order. */
export function remoteFavorites(ownerId: string): Promise<string[]> {
  const rows = table().select('place_id').eq('profile_id', ownerId);
  return asAccount(rows, parseIds, { owner: ownerId });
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
