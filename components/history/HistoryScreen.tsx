/*
 * Shows the ride history of the signed-in account, or a request to sign in. The history hook
 * supplies the page, the loading state and the failure flag, and Rides turns them into either a
 * plain scroll view for states without rides or the list itself. Both carry the same
 * pull-to-refresh control, so reloading by hand works in each state.
 */
import { Stack } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';

import { openTab } from '@/components/header/tabVisit';
import { Button } from '@/components/ui/Button';
import { Icon } from '@/components/ui/Icon';
import { OfflineNote } from '@/components/ui/Notice';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { Skeleton, SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, RADIUS, SCREEN_EDGE, SPACE, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';

import { CARD_HEIGHT, SessionHistory, type OpenedRide } from './SessionHistory';
import { useRideHistory } from './useRideHistory';

/** All rides of the account by month. */
export function HistoryScreen() {
  // Rides is mounted only with an identity, so signing out unmounts it and discards its remembered
  // scroll place along with the history state.
  const identity = useSocialAuthIdentity();
  return (
    <View style={sheet.screen}>
      <Stack.Screen options={{ headerShown: true, title: 'История поездок' }} />
      {identity ? (
        <Rides />
      ) : (
        <Text style={sheet.signedOut}>Войдите в аккаунт, чтобы открыть историю поездок.</Text>
      )}
    </View>
  );
}

function Rides() {
  // Written by the list when a ride is opened and handed back as its starting position. It lives
  // here, above the list, so it survives the list being replaced by the placeholder view and
  // mounted again.
  const [lastOpened, setLastOpened] = useState<OpenedRide | null>(null);
  const { page, loading, failed, reload, loadMore } = useRideHistory();
  // The spinner turns only for a reload. Loading more has its own indicator in the footer, and a
  // first load shows skeletons.
  const refreshControl = <PullToRefresh refreshing={loading === 'again'} onRefresh={reload} />;
  // Built once and used in both branches: in place of the content when there are no rides, above
  // the list when there are.
  const failure = failed ? <LoadFailure onRetry={reload} /> : null;

  // A missing page and an empty one share this branch but mean different things. Failure comes
  // first, then loading; only a page that has arrived empty may say there are no rides. With no
  // page, no failure and no load, the view stays blank.
  if (!page || page.sessions.length === 0) {
    // The skeletons are CARD_HEIGHT less SPACE.m because that constant includes the gap below a
    // card, so the layout shifts little when real cards arrive.
    return (
      <ScrollView contentContainerStyle={sheet.page} refreshControl={refreshControl}>
        {failure ??
          (loading ? (
            <>
              <Skeleton width={150} height={26} style={sheet.month} />
              <SkeletonCards count={4} height={CARD_HEIGHT - SPACE.m} />
            </>
          ) : page ? (
            <EmptyState
              icon="route"
              title="Завершённых поездок пока нет."
              text="Запишите поездку, и здесь появятся её трек, скорости и время."
              action={{ title: 'Начать поездку', onPress: () => openTab('/(tabs)/go') }}
            />
          ) : null)}
      </ScrollView>
    );
  }
  // A failure hides the offline note, so at most one message with a retry stands above the rides.
  const note = failure ?? (page.offline ? <OfflineNote onRetry={reload} /> : null);
  // While anything loads, hasMore is passed as false, which removes the button. SessionHistory
  // then shows the footer in its place, and that holds the spinner only for 'more'.
  return (
    <>
      {note && <View style={[sheet.page, sheet.note]}>{note}</View>}
      <SessionHistory
        sessions={page.sessions}
        groupByMonth
        showTitle={false}
        hasMore={page.hasMore && !loading}
        onLoadMore={loadMore}
        scroller={{
          refreshControl,
          lastOpened,
          onOpen: setLastOpened,
          footer:
            loading === 'more' ? (
              <ActivityIndicator color={COLORS.accent} style={sheet.loadingMore} />
            ) : null,
        }}
      />
    </>
  );
}

/**
 * The alert role lets screen readers announce the failure. The button repeats what pulling down
 * does, for those who cannot or do not use the gesture.
 */
function LoadFailure({ onRetry }: { onRetry: () => void }) {
  return (
    <View accessibilityRole="alert" style={sheet.failure}>
      <View style={sheet.reason}>
        <Icon name="alert" size={20} color={COLORS.danger} />
        <Text style={sheet.reasonText}>
          Не удалось загрузить историю поездок. Потяните вниз для повтора.
        </Text>
      </View>
      <Button title="Повторить" icon="refresh" kind="secondary" onPress={onRetry} />
    </View>
  );
}

/**
 * The page entry is applied to the note's wrapper as well as the scroll content, which keeps the
 * two aligned.
 */
const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  signedOut: { ...TYPE.body, padding: SCREEN_EDGE, textAlign: 'center' },
  page: PAGE,
  note: { paddingBottom: SPACE.s },
  month: { marginVertical: SPACE.m },
  failure: {
    gap: SPACE.m,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  reason: { flexDirection: 'row', gap: SPACE.m },
  reasonText: { ...TYPE.body, flex: 1, color: COLORS.danger },
  // As high as the button whose place it takes.
  loadingMore: { height: 52 },
});
