/*
 * A scrolling list over paged listings that asks for the next page near its end and refreshes on a
 * pull. Paging state comes from the caller in pages, and the cards and the empty state are the
 * caller's as well. A failure shows in one of two places: as a notice on top when the loaded items
 * could not be renewed, or as a button at the bottom when the next page did not come.
 */
import { useEffect, useRef, type ReactElement, type ReactNode } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Notice } from '@/components/ui/Notice';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import type { Listing } from '@/lib/classifieds/listing';
import type { PagedListings } from '@/lib/classifieds/usePagedListings';

import { ListingSkeletons } from './ListingSkeletons';

interface ListingListProps {
  pages: PagedListings;
  /** What the list shows, where that is more than the pages. */
  items?: Listing[];
  renderCard: (item: Listing) => ReactElement;
  header?: ReactNode;
  empty: ReactElement;
}

/** Cards that go on for as long as one scrolls. */
export function ListingList({
  pages,
  items = pages.items,
  renderCard,
  header,
  empty,
}: ListingListProps) {
  const { hasMore, moreFailed, loadMore } = pages;
  const pageEnd = usePageEnd();
  // Counts the items of the pages, not those in the items prop. With no page loaded, the failure
  // is left to the caller's empty element or header.
  const isOutdated = pages.failed && pages.items.length > 0;
  // The end is reported once, perhaps before the server has said that there is more.
  const isMoreWanted = useRef(false);
  // Makes up for an end that was reached too early: once hasMore turns true, the remembered wish
  // loads the next page without another scroll.
  useEffect(() => {
    if (!hasMore || !isMoreWanted.current) return;
    // Cleared before loading, so that one reached end asks for one page here.
    isMoreWanted.current = false;
    loadMore();
  }, [hasMore, loadMore]);
  return (
    <FlatList
      data={items}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => renderCard(item)}
      ItemSeparatorComponent={Gap}
      contentContainerStyle={[sheet.content, pageEnd]}
      initialNumToRender={6}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      onEndReachedThreshold={0.5}
      onEndReached={() => {
        // Remembered only when there was nothing more to load at that moment. Otherwise the next
        // line deals with it.
        isMoreWanted.current = !hasMore;
        // After a failed page, scrolling does not try again by itself; the button in the footer
        // does.
        if (hasMore && !moreFailed) loadMore();
      }}
      refreshControl={<PullToRefresh refreshing={false} onRefresh={pages.refresh} />}
      ListHeaderComponent={
        isOutdated || header ? (
          <View style={sheet.header}>
            {isOutdated ? (
              <Notice
                icon="offline"
                tone="warning"
                text="Не удалось загрузить объявления."
                action={{ title: 'Повторить', onPress: pages.retry }}
              />
            ) : null}
            {header}
          </View>
        ) : null
      }
      ListEmptyComponent={empty}
      ListFooterComponent={
        <ListingPageFooter loading={pages.loadingMore} failed={moreFailed} retry={pages.retry} />
      }
    />
  );
}

function Gap() {
  return <View style={sheet.gap} />;
}

interface ListingPageFooterProps {
  loading: boolean;
  failed: boolean;
  retry: () => void;
}

function ListingPageFooter({ loading, failed, retry }: ListingPageFooterProps) {
  // With neither state the footer takes no room. If both are set, the failure below wins over the
  // skeleton.
  if (!failed && !loading) return null;
  return (
    <View style={sheet.footer}>
      {failed ? (
        <Button
          title="Повторить загрузку следующих объявлений"
          kind="secondary"
          icon="refresh"
          onPress={retry}
        />
      ) : (
        <ListingSkeletons count={1} />
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  content: { ...PAGE, paddingTop: SPACE.xs },
  gap: { height: SPACE.m },
  header: { gap: SPACE.m, paddingBottom: SPACE.m },
  footer: { paddingTop: SPACE.m },
});
