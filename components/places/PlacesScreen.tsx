import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { HeaderButton } from '@/components/header/HeaderButton';
import { backOr } from '@/components/header/safeBack';
import { openTab } from '@/components/header/tabVisit';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState, ErrorState } from '@/components/ui/StateMessage';
import { StillList } from '@/components/ui/StillList';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { COLORS } from '@/lib/config/palette';
import type { PlaceFilter } from '@/lib/places/place';
import { canonicalPlaceId, usePlaces } from '@/lib/places/placeCatalog';
import { searchPlaces } from '@/lib/places/placeSearch';
import { NO_FILTERS, usePlacesStore } from '@/lib/places/placesStore';

import { AbsentCategory } from './AbsentCategory';
import { PlaceCard } from './PlaceCard';
import { PlacesHeader } from './PlacesHeader';
import { useSavedPlaces } from './useSavedPlaces';

const openPlace = (id: string) => router.push({ pathname: '/place/[id]', params: { id } });
const clearFilters = () => usePlacesStore.setState(NO_FILTERS);

/** Tracks, schools, services and shops: searched, filtered, near the rider, saved. */
export function PlacesScreen() {
  const insets = useSafeAreaInsets();
  const pageEnd = usePageEnd();
  const { places, failed, reload } = usePlaces();
  const { category, query, savedOnly, origin, favorites, hydrated } = usePlacesStore();
  const { save, saving, failure, hydrate } = useSavedPlaces();

  const loading = !places || (savedOnly && !hydrated);
  const options = { query, category, savedOnly, favoriteIds: favorites, origin };
  const results = loading ? [] : searchPlaces(options, places);
  const saved = new Set(favorites.map((id) => canonicalPlaceId(id, places ?? [])));

  return (
    <View style={[sheet.screen, { paddingTop: insets.top }]}>
      <View style={sheet.bar}>
        <HeaderButton label="Назад" icon="back" onPress={() => backOr('/(tabs)/map')} />
        <Text accessibilityRole="header" style={TYPE.title}>
          МЕСТА
        </Text>
        <HeaderButton
          label="Открыть карту мест"
          icon="map"
          onPress={() => openTab('/(tabs)/map')}
        />
      </View>
      <StillList
        choice={JSON.stringify([query, category, savedOnly, origin])}
        data={results}
        keyExtractor={({ place }) => place.id}
        renderItem={({ item: { place, distanceM } }) => (
          <View style={[sheet.page, sheet.card]}>
            <PlaceCard
              place={place}
              distanceM={distanceM}
              activeCategory={category}
              saved={saved.has(place.id)}
              saving={saving.has(place.id)}
              saveDisabled={!hydrated}
              onPress={openPlace}
              onSave={save}
            />
          </View>
        )}
        extraData={{ saved, saving, hydrated, category }}
        initialNumToRender={8}
        maxToRenderPerBatch={10}
        windowSize={7}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        ListHeaderComponent={
          <View style={sheet.page}>
            <PlacesHeader
              savedCount={saved.size}
              resultCount={loading ? null : results.length}
              totalCount={places?.length ?? null}
              saveFailure={failure}
              onHydrate={hydrate}
            />
          </View>
        }
        ListEmptyComponent={
          <View style={sheet.page}>
            {failed ? (
              <ErrorState text="Каталог мест не загрузился. Проверьте сеть." onRetry={reload} />
            ) : loading ? (
              <SkeletonCards count={3} height={220} />
            ) : (
              <NothingFound
                savedOnly={savedOnly}
                hasSaved={favorites.length > 0}
                category={category}
              />
            )}
          </View>
        }
        ListFooterComponent={
          results.length > 0 ? (
            <View style={[sheet.page, sheet.footer, pageEnd]}>
              <Text style={sheet.remark}>
                Не проверено на месте. Перед поездкой уточните условия у площадки.
              </Text>
              <Text style={sheet.remark}>© участники OpenStreetMap · GeoNames</Text>
            </View>
          ) : null
        }
      />
    </View>
  );
}

interface NothingFoundProps {
  savedOnly: boolean;
  hasSaved: boolean;
  category: PlaceFilter;
}

function NothingFound({ savedOnly, hasSaved, category }: NothingFoundProps) {
  if (savedOnly && !hasSaved) {
    return (
      <EmptyState
        icon="bookmark"
        title="Соберите свои места"
        text="Нажмите на закладку у места, чтобы быстро вернуться к нему перед поездкой."
        action={{ title: 'Посмотреть все места', onPress: clearFilters }}
      />
    );
  }
  return (
    <EmptyState
      icon={savedOnly ? 'bookmark' : 'search'}
      title="Здесь пока пусто"
      text="Попробуйте другое название или регион. Можно также убрать выбранные фильтры."
      action={{ title: 'Сбросить фильтры', onPress: clearFilters }}
    >
      <AbsentCategory category={category} />
    </EmptyState>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  bar: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: SPACE.s,
  },
  page: PAGE,
  card: { paddingBottom: SPACE.m },
  footer: { gap: SPACE.xs, paddingTop: SPACE.s },
  remark: { ...TYPE.caption, textAlign: 'center' },
});
