/*
 * Holds one set of listing pages for a screen, starts it while the screen has focus and passes on
 * its state.
 */
import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

import { useSocialAuthEpoch } from '@/lib/account/identity';

import type { ListingQuery } from './classifiedsApi';
import { createListingPages } from './listingPages';

/** A list of listings for a screen, which begins anew when the query or the account changes. */
export function usePagedListings(owner: string, query: ListingQuery, cacheable = false) {
  const epoch = useSocialAuthEpoch();
  const isFocused = useIsFocused();
  // Compared as text, so an equal query made anew in each render doesn't begin the list again.
  const key = JSON.stringify([owner, epoch, query, cacheable]);
  const create = () => ({ key, pages: createListingPages(owner, query, cacheable) });
  const [held, setHeld] = useState(create);
  // Set during the render: React repeats it at once, before the old list could be shown under the
  // new query.
  if (held.key !== key) setHeld(create());
  const { pages } = held;
  useEffect(() => (isFocused ? pages.start() : undefined), [pages, isFocused]);
  const { refresh, update, loadMore, retry } = pages;
  return { ...useStore(pages.store), refresh, update, loadMore, retry };
}

export type PagedListings = ReturnType<typeof usePagedListings>;
