/*
 * Gives a screen the favourites of one owner, read again whenever it gains focus.
 */
import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

import { createListingFavorites } from './favorites';

/** For a screen that is made anew for each account. */
export function useListingFavorites(owner: string) {
  // Made once: another `owner` in a later render would not replace it.
  const [favorites] = useState(() => createListingFavorites(owner));
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) favorites.reload();
  }, [favorites, isFocused]);
  const { toggle, reload } = favorites;
  return { ...useStore(favorites.store), toggle, reload };
}
