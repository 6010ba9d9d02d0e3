import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';

import { AppHeader } from '@/components/header/AppHeader';
import { ListEnd } from '@/components/ui/ListEnd';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { SkeletonRows } from '@/components/ui/Skeleton';
import { EmptyState, ErrorState } from '@/components/ui/StateMessage';
import { PAGE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { countRiderFilters, EMPTY_RIDER_FILTERS } from '@/lib/social/directoryPages';
import { createRiderDirectory, type RiderDirectory } from '@/lib/social/riderDirectory';

import { DirectoryHeader } from './DirectoryHeader';
import type { PlaceChoice } from './RiderFilterSheet';
import { RiderIdentity } from './RiderIdentity';

/** Where riders find each other. */
export function PeopleScreen() {
  const identity = useSocialAuthIdentity();
  return (
    <View style={sheet.screen}>
      <AppHeader title="Райдеры" showProfile />
      {identity ? <Directory key={identity} ownerId={identity} /> : null}
    </View>
  );
}

function Directory({ ownerId }: { ownerId: string }) {
  const router = useRouter();
  const [directory] = useState(() => createRiderDirectory(ownerId));
  const [choice, setChoice] = useState<PlaceChoice | null>(null);
  const { filters, rows, loading, error, ready } = useStore(directory.store);
  useEffect(() => directory.start(), [directory]);

  const isFiltered = !!filters.search.trim() || countRiderFilters(filters) > 0;
  const showAll = () => {
    setChoice(null);
    directory.setFilters(EMPTY_RIDER_FILTERS);
  };
  return (
    <FlatList
      data={rows}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => (
        <View style={sheet.page}>
          <RiderIdentity
            rider={item}
            onOpen={() => router.push({ pathname: '/rider/[id]', params: { id: item.id } })}
          />
        </View>
      )}
      initialNumToRender={12}
      maxToRenderPerBatch={12}
      windowSize={7}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      onEndReachedThreshold={0.5}
      onEndReached={directory.loadMore}
      refreshControl={
        <PullToRefresh refreshing={loading === 'refresh'} onRefresh={directory.refresh} />
      }
      ListHeaderComponent={
        <View style={sheet.page}>
          <DirectoryHeader
            filters={filters}
            choice={choice}
            ready={ready}
            onChange={(next, place) => {
              setChoice(place);
              directory.setFilters(next);
            }}
          />
          {error?.offset === 0 ? (
            <ErrorState
              text={error.message}
              onRetry={directory.retry}
              retrying={loading === 'refresh'}
            />
          ) : null}
        </View>
      }
      ListEmptyComponent={
        error ? null : loading === 'idle' ? (
          <EmptyState
            icon="riders"
            title="Никого не нашли"
            text="Попробуйте другое имя или расширьте место поиска."
            action={
              isFiltered ? { title: 'Сбросить поиск и фильтры', onPress: showAll } : undefined
            }
          />
        ) : (
          <View style={sheet.page}>
            <SkeletonRows count={6} picture={50} />
          </View>
        )
      }
      ListFooterComponent={<DirectoryEnd directory={directory} />}
    />
  );
}

/** The way on to further riders, also for those who don't scroll. */
function DirectoryEnd({ directory }: { directory: RiderDirectory }) {
  const { more, error, loading } = useStore(directory.store);
  const failed = !!error && error.offset > 0;
  return (
    <ListEnd
      more={more}
      loading={loading === 'more'}
      disabled={loading !== 'idle'}
      error={failed ? error.message : null}
      accessibilityLabel="Показать ещё райдеров"
      onMore={failed ? directory.retry : directory.loadMore}
    />
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  page: PAGE,
});
