/*
 * Finds the place for the id in the route and shows its page, or else says why there is none.
 * `usePlaces` delivers the catalog and its loading state, so a changed catalog can turn the page
 * into the absent state and back while the screen is open. The absent state also asks for a newer
 * catalog by itself.
 */
import { router, useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { HeaderButton } from '@/components/header/HeaderButton';
import { backOr } from '@/components/header/safeBack';
import { Skeleton } from '@/components/ui/Skeleton';
import { EmptyState, ErrorState } from '@/components/ui/StateMessage';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { refreshCatalogs } from '@/lib/catalogs/refreshCatalogs';
import { getPlace, usePlaces } from '@/lib/places/placeCatalog';

import { PlacePage } from './PlacePage';
import { useRefreshOnVisit } from './useSavedPlaces';

/** One place, by its id of today or an earlier one. */
export function PlaceScreen() {
  const insets = useSafeAreaInsets();
  // A route parameter can arrive as an array when it is repeated. Such an id is not looked up, and
  // ends in the absent state once the catalog is there.
  const { id } = useLocalSearchParams<{ id: string | string[] }>();
  const { places, failed, reload } = usePlaces();
  const place = places && typeof id === 'string' ? getPlace(id, places) : undefined;
  // Comes before the check of `failed`, so a place that was found stays in view even if loading
  // fails. The key is the current id and not the one in the route: an earlier id leads to the same
  // page, while another place starts with fresh state, such as its chosen drawing.
  if (place) return <PlacePage key={place.id} place={place} />;
  // From here on there is no place. A failure is checked first, a loaded catalog then means that
  // the id is unknown, and neither means that loading still goes on.
  return (
    <View style={[sheet.screen, { paddingTop: insets.top }]}>
      <View style={sheet.bar}>
        <HeaderButton label="Назад" icon="back" onPress={() => backOr('/places')} />
      </View>
      <ScrollView contentContainerStyle={sheet.page}>
        {failed ? (
          <ErrorState text="Каталог мест не загрузился. Проверьте сеть." onRetry={reload} />
        ) : places ? (
          <AbsentPlace />
        ) : (
          <View accessible accessibilityLabel="Загрузка…" style={sheet.loading}>
            <Skeleton width={120} height={26} />
            <Skeleton width="80%" height={34} />
            <Skeleton height={52} />
          </View>
        )}
      </ScrollView>
    </View>
  );
}

/**
 * Mounted only after the catalog has loaded without this id. That makes it the right spot for the
 * refresh, which runs once per mount because its dependency list is empty. `dismissTo` goes back
 * to a catalog screen already in the stack instead of putting a second one on top.
 */
function AbsentPlace() {
  useRefreshOnVisit();
  // A link may lead to a place that is newer than this device's catalog.
  useEffect(() => void refreshCatalogs(false, ['places']), []);
  return (
    <EmptyState
      icon="place"
      title="Место не найдено"
      text="Этой карточки нет в текущем каталоге. Попробуйте найти место по названию или региону."
      action={{ title: 'Открыть каталог', onPress: () => router.dismissTo('/places') }}
    />
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  bar: { minHeight: 56, justifyContent: 'center', paddingHorizontal: SPACE.s },
  page: PAGE,
  loading: { gap: SPACE.l, paddingTop: SPACE.l },
});
