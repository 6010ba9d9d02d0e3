import { router } from 'expo-router';
import { useState } from 'react';
import { FlatList, StyleSheet } from 'react-native';

import { CatalogUpdateNotice } from '@/components/catalogs/CatalogUpdateNotice';
import { RaceCard } from '@/components/races/RaceCard';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, SCREEN_EDGE, SPACE } from '@/components/ui/tokens';
import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import { refreshCatalogs } from '@/lib/catalogs/refreshCatalogs';
import { COLORS } from '@/lib/config/palette';
import { filterRaces } from '@/lib/races/filterRaces';
import { RACES } from '@/lib/races/raceCatalog';

/** The coming races. */
export function EventsScreen() {
  const races = filterRaces(useCatalogs(() => RACES));
  // A calendar that has arrived has races; one that can't has a reason.
  const loading = useCatalogs(({ errors }) => RACES.length === 0 && !errors.races);
  const [refreshing, setRefreshing] = useState(false);
  const reload = async () => {
    setRefreshing(true);
    await refreshCatalogs(true, ['races', 'race_locations']);
    setRefreshing(false);
  };
  return (
    <FlatList
      data={races}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => (
        <RaceCard race={item} onPress={() => router.push(`/race/${item.id}`)} />
      )}
      ListHeaderComponent={<CatalogUpdateNotice kind="races" inline />}
      ListEmptyComponent={
        loading ? (
          <SkeletonCards count={3} height={280} />
        ) : (
          <EmptyState
            icon="flag"
            title="Гонок пока нет"
            text="Здесь появятся анонсы мотокросса и эндуро с датами, местом и программой."
          />
        )
      }
      refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={() => void reload()} />}
      style={sheet.screen}
      contentContainerStyle={sheet.page}
    />
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  page: {
    ...PAGE,
    gap: SPACE.m,
    // The header takes a gap even while it has nothing to say.
    paddingTop: SCREEN_EDGE - SPACE.m,
    paddingBottom: SPACE.xxl,
  },
});
