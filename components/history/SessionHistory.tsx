import { LegendList, type LegendListRef } from '@legendapp/list/react-native';
import { useRouter } from 'expo-router';
import { Fragment, useRef, type ReactElement, type ReactNode } from 'react';
import { StyleSheet, Text, View, type RefreshControlProps } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ListPanel } from '@/components/ui/ListRow';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { beginsMonth, describeRide, monthTitle } from '@/lib/history/rideDescription';
import type { HistoryEntry } from '@/lib/history/sessionHistory';
import { useAuthStore } from '@/lib/signIn/authStore';

import { RideCard } from './RideCard';
import { RideRow } from './RideRow';
import { useHistoryEventLinks } from './useHistoryEventLinks';
import { useHistoryLocations } from './useHistoryLocations';

export interface OpenedRide {
  id: string;
  /** How far below the top of the list it stood. */
  top: number;
}

interface Scroller {
  refreshControl: ReactElement<RefreshControlProps>;
  /** Below the rides, in place of the button for more. */
  footer?: ReactNode;
  /** The ride that the rider comes back from. */
  lastOpened: OpenedRide | null;
  onOpen: (ride: OpenedRide) => void;
}

interface SessionHistoryProps {
  /** Newest first. */
  sessions: readonly HistoryEntry[];
  /** Rows in place of full cards. */
  compact?: boolean;
  hasMore?: boolean;
  onLoadMore?: () => void;
  showTitle?: boolean;
  groupByMonth?: boolean;
  /**
   * Makes the list the screen's own scroll view, which draws only the rides near the window. By
   * default it lies whole in the scroll view of the screen around it.
   */
  scroller?: Scroller;
}

/** Finished rides, each of which opens its result. Without rides there is nothing to see. */
export function SessionHistory({
  sessions,
  compact = false,
  hasMore = false,
  onLoadMore,
  showTitle = true,
  groupByMonth = false,
  scroller,
}: SessionHistoryProps) {
  const router = useRouter();
  const pageEnd = usePageEnd();
  const motorcycles = useAuthStore((state) => state.motorcycles);
  const links = useHistoryEventLinks(sessions);
  const placeNames = useHistoryLocations(sessions);
  const list = useRef<LegendListRef>(null);

  if (sessions.length === 0) return null;

  const drawRide = (session: HistoryEntry, index: number): ReactElement => {
    const { id } = session;
    const ride = describeRide(session, {
      link: links.get(id),
      placeName: placeNames.get(id),
      motorcycles,
    });
    const open = () => {
      const place = list.current?.getState();
      if (place) scroller?.onOpen({ id, top: place.positionAtIndex(index) - place.scroll });
      router.push(`/session/${id}`);
    };
    if (compact) return <RideRow ride={ride} onPress={open} />;
    return (
      <View style={sheet.entry}>
        {groupByMonth && beginsMonth(session, sessions[index - 1]) ? (
          <Text accessibilityRole="header" style={sheet.month}>
            {monthTitle(session.startedAt)}
          </Text>
        ) : null}
        <RideCard ride={ride} onPress={open} />
      </View>
    );
  };
  const title = showTitle ? (
    <Text accessibilityRole="header" style={TYPE.section}>
      История заездов
    </Text>
  ) : null;
  const more =
    hasMore && onLoadMore ? (
      <Button title="Показать ещё" kind="secondary" onPress={onLoadMore} />
    ) : null;

  if (scroller) {
    const { lastOpened } = scroller;
    const index = sessions.findIndex(({ id }) => id === lastOpened?.id);
    return (
      <LegendList
        ref={list}
        initialScrollIndex={
          lastOpened && index >= 0 ? { index, viewOffset: lastOpened.top } : undefined
        }
        data={sessions as HistoryEntry[]}
        // What the cards show beside the ride itself.
        extraData={{ links, placeNames, motorcycles }}
        keyExtractor={({ id }) => id}
        renderItem={({ item, index }) => <View style={sheet.page}>{drawRide(item, index)}</View>}
        estimatedItemSize={CARD_HEIGHT}
        recycleItems
        refreshControl={scroller.refreshControl}
        ListHeaderComponent={title && <View style={sheet.page}>{title}</View>}
        ListFooterComponent={<View style={[sheet.page, pageEnd]}>{more ?? scroller.footer}</View>}
      />
    );
  }
  const rides = sessions.map((session, index) => (
    <Fragment key={session.id}>{drawRide(session, index)}</Fragment>
  ));
  return (
    <View style={sheet.list}>
      {title}
      {compact ? <ListPanel>{rides}</ListPanel> : <View>{rides}</View>}
      {more}
    </View>
  );
}

/** Of most full cards, with the gap below. */
export const CARD_HEIGHT = 205;

const sheet = StyleSheet.create({
  list: { gap: SPACE.m },
  page: PAGE,
  entry: { paddingBottom: SPACE.m },
  month: { ...TYPE.section, paddingTop: SPACE.m, paddingBottom: SPACE.m },
});
