/*
 * Shows the common listing feed narrowed by savedOnly, under a header with a way back.
 */
import { useState } from 'react';

import { AppHeader } from '@/components/header/AppHeader';
import { emptyListingFilters } from '@/lib/classifieds/listingFilters';

import { ListingFeed } from './ListingFeed';
import { ListingScreen } from './ListingScreen';

const TITLE = 'Избранные объявления';

/** The listings that the rider has saved. */
export function FavoritesScreen() {
  return <ListingScreen title={TITLE}>{(owner) => <Favorites owner={owner} />}</ListingScreen>;
}

function Favorites({ owner }: { owner: string }) {
  // These filters belong to this screen alone, so a choice made here leaves those of the
  // classifieds tab as they were.
  const [filters, setFilters] = useState(emptyListingFilters);
  return (
    <>
      <AppHeader title={TITLE} showBack showActions={false} />
      <ListingFeed owner={owner} filters={filters} setFilters={setFilters} savedOnly />
    </>
  );
}
