/*
 * Shows the event feed as a list with a header, an empty state and pull to refresh, and opens
 * sheets over it. The feed hook supplies the data, and the screen itself holds which sheet is
 * open, passing one show function to the header, the empty state and the sheets. The sheets' code
 * is imported on first use and stays mounted afterwards. They are keyed by identity, with 'guest'
 * for none, so a change of account also discards what they hold.
 */
import { lazy, Suspense, useRef, useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { DiscoveryItem } from '@/lib/events/discoveryItem';

import { DiscoveryCard } from './DiscoveryCard';
import { FeedActions } from './FeedActions';
import { FeedEmpty } from './FeedEmpty';
import { FeedHeader } from './FeedHeader';
import { FeedNotices } from './FeedNotices';
import type { FeedSheet } from './feedSheets';
import { SheetsOutOfReach } from './SheetsOutOfReach';
import { useDiscoveryFeed } from './useDiscoveryFeed';
import { useWeekendLink } from './useWeekendLink';

/** Search, filters and maps weigh more than the feed: it doesn't wait for them. */
const EventSheets = lazy(async () => {
  try {
    // React's lazy expects a module with a default export, so the named component is wrapped in
    // one.
    return { default: (await import('./EventSheets')).EventSheets };
  } catch {
    // A failed import resolves to this component instead of rejecting; a rejection would be thrown
    // while rendering and take the screen down with it unless a boundary caught it.
    return { default: SheetsOutOfReach };
  }
});

/** The first tab: races and outings around the rider's home. */
export function EventsScreen() {
  const feed = useDiscoveryFeed();
  const { identity, rows } = feed;
  const [open, setOpen] = useState<FeedSheet | null>(null);
  // Turns true at the first opening and isn't reset. Until then EventSheets isn't rendered, and so
  // its import doesn't start.
  const [hasOpened, setHasOpened] = useState(false);
  // The identity that the open sheet belongs to, compared with the current one during render.
  const [owner, setOwner] = useState(identity);
  const list = useRef<FlatList<DiscoveryItem>>(null);
  // Infinity until the header has been measured, so no offset counts as below it. With a measured
  // height of 420, an offset of 500 brings up the 'Наверх' button and 400 hides it.
  const [headHeight, setHeadHeight] = useState(Infinity);
  const [isBelowHead, setIsBelowHead] = useState(false);

  // Also called with null by the sheets to close themselves.
  const show = (sheet: FeedSheet | null) => {
    setHasOpened(true);
    setOpen(sheet);
  };
  // What one rider has opened is nothing to the next.
  if (owner !== identity) {
    // Setting state during render makes React render again at once, before the former rider's
    // sheet reaches the screen. Storing the new identity is what makes the condition false next
    // time and ends the repetition.
    setOwner(identity);
    setOpen(null);
  }
  // The weekend link hook gets a way to close whatever sheet covers the feed.
  useWeekendLink(feed, () => setOpen(null));

  return (
    <View style={styles.screen}>
      <FlatList
        ref={list}
        data={feed.selection}
        keyExtractor={({ key }) => key}
        extraData={rows}
        renderItem={({ item }) => <DiscoveryCard item={item} attendance={rows[item.key]} />}
        ListHeaderComponent={
          <View
            style={styles.head}
            onLayout={({ nativeEvent: { layout } }) => setHeadHeight(layout.height)}
          >
            <FeedHeader feed={feed} onOpen={show} />
            <FeedActions onPlans={() => show('plans')} />
            <FeedNotices feed={feed} />
          </View>
        }
        ListEmptyComponent={<FeedEmpty feed={feed} onOpen={show} />}
        refreshControl={
          <PullToRefresh refreshing={feed.refreshing} onRefresh={() => void feed.refresh()} />
        }
        initialNumToRender={3}
        maxToRenderPerBatch={4}
        windowSize={7}
        scrollEventThrottle={100}
        onScroll={({ nativeEvent }) => setIsBelowHead(nativeEvent.contentOffset.y > headHeight)}
        contentContainerStyle={styles.page}
      />
      {isBelowHead && !open ? (
        <Button
          title="Наверх"
          icon="collapse"
          kind="secondary"
          accessibilityLabel="Вернуться к началу событий"
          hint="Показать поиск и фильтры"
          onPress={() => list.current?.scrollToOffset({ offset: 0, animated: true })}
          style={styles.up}
        />
      ) : null}
      {hasOpened ? (
        <Suspense fallback={null}>
          <EventSheets key={identity ?? 'guest'} feed={feed} open={open} onOpen={show} />
        </Suspense>
      ) : null}
    </View>
  );
}

/**
 * PAGE is spread first so that the paddings after it win. The 'up' button is positioned absolutely
 * and floats over the list without taking room from it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  page: { ...PAGE, gap: SPACE.m, paddingTop: SPACE.s, paddingBottom: 80 },
  head: { gap: SPACE.m },
  up: {
    position: 'absolute',
    bottom: SPACE.l,
    alignSelf: 'center',
    borderRadius: 999,
    boxShadow: '0 4px 16px #0008',
  },
});
