/*
 * Holds the classifieds tab, which shows either the common feed or the rider's own listings. The
 * route's section parameter is the one source of that choice: Board reads it, and the list button
 * in BoardHeader writes it back. That button appears once a query has found a draft or a published
 * listing of the rider, or while the own section is open. The filters live in Board, above both
 * views.
 */
import { Redirect, useLocalSearchParams, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { APP_HEADER_HEIGHT } from '@/components/header/AppHeader';
import { HeaderButton } from '@/components/header/HeaderButton';
import { ProfileButton } from '@/components/header/ProfileButton';
import { FitText } from '@/components/ui/FitText';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { hasPublishedListings } from '@/lib/classifieds/classifiedsApi';
import { hasLocalDraft } from '@/lib/classifieds/drafts';
import { emptyListingFilters } from '@/lib/classifieds/listingFilters';
import { useListingQuery } from '@/lib/classifieds/useListingQuery';

import { chooseListingKind } from './chooseListingKind';
import { ListingFeed } from './ListingFeed';
import { ListingScreen } from './ListingScreen';
import { MyListings } from './MyListings';

/** What riders sell and offer, and what the rider sells. */
export function ClassifiedsTab() {
  const { saved } = useLocalSearchParams<{ saved?: string }>();
  // Leaves for the favorites before anything of the tab is drawn. Just the exact value "1" does
  // so.
  if (saved === '1') return <Redirect href="/classifieds/favorites" />;
  return (
    <ListingScreen title="Объявления" tab>
      {(owner) => <Board owner={owner} />}
    </ListingScreen>
  );
}

function Board({ owner }: { owner: string }) {
  // Any other value, such as "all" or none, means the common feed.
  const mine = useLocalSearchParams<{ section?: string }>().section === 'mine';
  // Kept here and not in ListingFeed, which is unmounted while the own section is open, so the
  // filters are still set when the rider comes back.
  const [filters, setFilters] = useState(emptyListingFilters);
  // Goes from the cheapest answer on: the open section settles it without a lookup, then a draft
  // on the device, then published listings. A failed draft lookup counts as no draft, so the
  // published listings are still asked for.
  const lookForOwn = useCallback(
    async () => mine || (await hasLocalDraft(owner).catch(() => false)) || hasPublishedListings(),
    [owner, mine],
  );
  // Counts as false until an answer is there, so the button stays hidden at first.
  const { data: hasListings = false } = useListingQuery(owner, lookForOwn);
  return (
    <>
      <BoardHeader owner={owner} mine={mine} hasListings={hasListings} />
      {mine ? (
        <MyListings owner={owner} />
      ) : (
        <ListingFeed owner={owner} filters={filters} setFilters={setFilters} />
      )}
    </>
  );
}

interface BoardHeaderProps {
  owner: string;
  mine: boolean;
  hasListings: boolean;
}

/**
 * The list button also shows while the own section is open, whatever the query says, because it is
 * the way back to the common feed.
 */
function BoardHeader({ owner, mine, hasListings }: BoardHeaderProps) {
  const router = useRouter();
  const insets = useSafeAreaInsets();
  return (
    <View style={[sheet.header, { paddingTop: insets.top }]}>
      <ProfileButton />
      <FitText accessibilityRole="header" maxFontSizeMultiplier={1.2} style={sheet.title}>
        {mine ? 'Мои объявления' : 'Объявления'}
      </FitText>
      <HeaderButton
        icon="heart"
        label="Избранные объявления"
        onPress={() => {
          // Closes the keyboard before leaving, as a text field of the feed may still have the
          // focus.
          Keyboard.dismiss();
          router.push('/classifieds/favorites');
        }}
      />
      {mine || hasListings ? (
        <HeaderButton
          icon="list"
          label={mine ? 'Все объявления' : 'Мои объявления'}
          selected={mine}
          onPress={() => {
            Keyboard.dismiss();
            // Changes the parameter of the current route and pushes no screen, so Board stays
            // mounted with its filters.
            router.setParams({ section: mine ? 'all' : 'mine' });
          }}
        />
      ) : null}
      <HeaderButton
        icon="plus"
        label="Создать объявление"
        onPress={() => chooseListingKind(owner)}
      />
    </View>
  );
}

const sheet = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: APP_HEADER_HEIGHT,
    paddingHorizontal: 10,
  },
  title: { ...TYPE.title, flex: 1, minWidth: 0, marginHorizontal: SPACE.xs },
});
