/*
 * Lists what one seller offers, with the seller's row on top. The id from the route must be a UUID
 * before Seller is mounted, so a missing or malformed one ends in a short text and starts no
 * query. Seller reads the listings in pages and the rider's favorites side by side, and marks the
 * cards whose ids are among the favorites. The seller's name has no request of its own: it comes
 * from the first listing.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { Text } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, TYPE } from '@/components/ui/tokens';
import { isUuid } from '@/lib/backend/uuid';
import { useListingFavorites } from '@/lib/classifieds/useListingFavorites';
import { usePagedListings } from '@/lib/classifieds/usePagedListings';

import { ListingCard } from './ListingCard';
import { ListingList } from './ListingList';
import { ListingScreen } from './ListingScreen';
import { ListingSkeletons } from './ListingSkeletons';
import { QueryStatus } from './QueryStatus';
import { SellerRow } from './SellerRow';

const TITLE = 'Объявления автора';

/** All that one rider sells and offers. */
export function ClassifiedSellerScreen() {
  // May be undefined, which is why isUuid stands before Seller and its key.
  const { id } = useLocalSearchParams<{ id?: string }>();
  return (
    <ListingScreen title={TITLE}>
      {(owner) => (
        <>
          <AppHeader title={TITLE} showBack showActions={false} />
          {isUuid(id) ? (
            <Seller key={id} owner={owner} id={id} />
          ) : (
            <Text style={[TYPE.body, PAGE]}>Автор недоступен.</Text>
          )}
        </>
      )}
    </ListingScreen>
  );
}

/**
 * Cards leave out their author row, since the header names the seller once for the whole list.
 * With no items there is no name to show, so the header is left out too.
 */
function Seller({ owner, id }: { owner: string; id: string }) {
  const router = useRouter();
  const favorites = useListingFavorites(owner);
  const pages = usePagedListings(owner, { sellerId: id });
  // The order of the checks for an empty list matters: loading wins over failed, and the text that
  // the seller has no listings appears just when neither holds. Otherwise a list still on its way
  // would be reported as empty.
  const { items, loading, failed, retry } = pages;
  return (
    <ListingList
      pages={pages}
      renderCard={(item) => (
        <ListingCard item={item} showAuthor={false} saved={favorites.ids.includes(item.id)} />
      )}
      header={
        items[0] ? (
          <SellerRow
            name={items[0].sellerName}
            caption="Профиль райдера"
            size={48}
            heading
            onPress={() => router.push({ pathname: '/rider/[id]', params: { id } })}
          />
        ) : null
      }
      empty={
        loading ? (
          <ListingSkeletons />
        ) : failed ? (
          <QueryStatus loading={false} failed retry={retry} />
        ) : (
          <EmptyState icon="tag" title="У автора пока нет доступных объявлений." />
        )
      }
    />
  );
}
