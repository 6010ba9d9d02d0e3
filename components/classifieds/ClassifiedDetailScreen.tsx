/*
 * Draws one listing, found by the id in the route. ListingScreen hands over the owner, and Detail
 * uses it both for reading the listing and for the favorites. What the read returns decides the
 * page: a listing goes to ListingPage for its content and to NextStep for the button under the
 * scroll area, while null shows the notice that it is unavailable. Loading, failure and retry are
 * left to QueryStatus, which gets the rest of the query's result. From here the rider can go on to
 * the seller's listings, the editor or a new message.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { useCallback } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { AppHeader } from '@/components/header/AppHeader';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Icon } from '@/components/ui/Icon';
import { Notice } from '@/components/ui/Notice';
import { Section } from '@/components/ui/Section';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { getListing } from '@/lib/classifieds/classifiedsApi';
import type { Listing } from '@/lib/classifieds/listing';
import { listingPrice, listingTitle } from '@/lib/classifieds/listingTexts';
import { STATUS_LABELS } from '@/lib/classifieds/ownListings';
import { useListingFavorites } from '@/lib/classifieds/useListingFavorites';
import { useListingQuery } from '@/lib/classifieds/useListingQuery';
import { COLORS } from '@/lib/config/palette';

import { ListingCharacteristics } from './ListingCharacteristics';
import { ListingGallery } from './ListingGallery';
import { ListingScreen } from './ListingScreen';
import { QueryStatus } from './QueryStatus';
import { SellerRow } from './SellerRow';

/** One listing: what it is, what it costs, and the way to its seller. */
export function ClassifiedDetailScreen() {
  // A route without an id gives an empty string, so Detail and getListing are handed a string
  // either way.
  const { id = '' } = useLocalSearchParams<{ id?: string }>();
  // The key remounts Detail when the id changes, so no state of the former listing carries over to
  // the next.
  return (
    <ListingScreen title="Объявление">
      {(owner) => <Detail key={id} owner={owner} id={id} />}
    </ListingScreen>
  );
}

function Detail({ owner, id }: { owner: string; id: string }) {
  // Keeps the same function until the id changes, so a mere render does not hand the query a new
  // reader.
  const read = useCallback(() => getListing(id), [id]);
  // Null and undefined differ here: null draws the empty state, while undefined draws neither that
  // nor the page and leaves the screen to QueryStatus.
  const { data: listing, ...query } = useListingQuery(owner, read);
  const favorites = useListingFavorites(owner);
  const isSaved = favorites.ids.includes(id);
  return (
    <>
      <AppHeader
        title={listing?.kind === 'service' ? 'Услуга' : 'Объявление'}
        showBack
        showActions={false}
        rightAction={
          listing?.status === 'active'
            ? {
                icon: 'heart',
                label: isSaved ? 'Убрать из избранного' : 'Добавить в избранное',
                selected: isSaved,
                // The heart is offered just for an active listing. With any other status, or
                // before the listing is there, the header gets no right action.
                onPress: () => favorites.toggle(id),
              }
            : undefined
        }
      />
      <ScrollView contentContainerStyle={sheet.content}>
        <QueryStatus {...query} />
        {listing === null ? <EmptyState icon="tag" title="Объявление недоступно" /> : null}
        {listing ? (
          <>
            <ErrorText text={favorites.error} />
            <ListingPage listing={listing} />
          </>
        ) : null}
      </ScrollView>
      {listing ? <NextStep listing={listing} isOwn={listing.ownerId === owner} /> : null}
    </>
  );
}

/**
 * Takes a listing that has already been read, so it needs no loading state. City and description
 * are left out when empty, and a status other than active puts its label above the photos.
 */
function ListingPage({ listing }: { listing: Listing }) {
  const router = useRouter();
  // The revision becomes part of the gallery's key, so a changed listing gets a fresh gallery even
  // under the same id. For id "a", revision 3 gives "a 3", and a missing revision gives "a 0".
  const { id, revision, category, city, description, details, ownerId, sellerName } = listing;
  return (
    <>
      {listing.status === 'active' ? null : <Notice text={STATUS_LABELS[listing.status]} />}
      <ListingGallery key={`${id} ${String(revision ?? 0)}`} photos={listing.photos} />
      <View style={sheet.head}>
        <Text style={TYPE.caption}>
          {[category, details?.condition].filter(Boolean).join(' · ')}
        </Text>
        <Text style={TYPE.screen}>{listingPrice(listing)}</Text>
        <Text accessibilityRole="header" style={TYPE.section}>
          {listingTitle(listing)}
        </Text>
        {city ? (
          <View style={sheet.city}>
            <Icon name="place" size={18} color={COLORS.textSecondary} />
            <Text style={sheet.cityName}>{city}</Text>
          </View>
        ) : null}
      </View>
      <SellerRow
        name={sellerName}
        caption="Объявления автора"
        size={44}
        onPress={() =>
          router.push({ pathname: '/classifieds/seller/[id]', params: { id: ownerId } })
        }
      />
      <ListingCharacteristics details={details} />
      {description ? (
        <Section title="Описание">
          <Text selectable style={TYPE.body}>
            {description}
          </Text>
        </Section>
      ) : null}
    </>
  );
}

/**
 * The owner is led to the editor and anyone else to a new message, which takes the seller as peer
 * together with the listing's id and title. It stands outside the ScrollView, so it stays in view
 * while the page scrolls.
 */
function NextStep({ listing, isOwn }: { listing: Listing; isOwn: boolean }) {
  const router = useRouter();
  // The footer pads by the larger of SPACE.m and the inset, not by their sum, so a device without
  // a bottom inset still keeps SPACE.m below the button.
  const { bottom } = useSafeAreaInsets();
  const { id, ownerId: peer } = listing;
  return (
    <View style={[sheet.footer, { paddingBottom: Math.max(SPACE.m, bottom) }]}>
      {isOwn ? (
        <Button
          title="Редактировать"
          kind="secondary"
          icon="edit"
          onPress={() => router.push({ pathname: '/classifieds/edit', params: { id } })}
        />
      ) : (
        <Button
          title="Написать"
          icon="messages"
          onPress={() =>
            router.push({
              pathname: '/messages/new',
              params: { peer, listingId: id, listingTitle: listingTitle(listing) },
            })
          }
        />
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  content: { ...PAGE, gap: SPACE.l, paddingBottom: SPACE.xl },
  head: { gap: SPACE.xs },
  city: { flexDirection: 'row', alignItems: 'center', gap: SPACE.xs },
  cityName: { ...TYPE.body, color: COLORS.textSecondary },
  footer: { ...PAGE, paddingTop: SPACE.m },
});
