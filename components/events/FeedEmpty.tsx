/*
 * Fills the list's place when there is nothing to show. It first decides whether the feed is still
 * loading, then whether a home place is missing, a load failed or the filters simply match
 * nothing, and words the message accordingly. Under the message it offers ways out: a wider search
 * through the filter store, or the home and filter sheets through onOpen. The wider-search buttons
 * depend on where the feed looks now.
 */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { useDiscoveryFilters } from '@/lib/events/discoveryView';
import { areaLabel } from '@/lib/events/feedLabels';
import { isOnEarth } from '@/lib/geo/coordinate';

import type { FeedSheet } from './feedSheets';
import type { DiscoveryFeed } from './useDiscoveryFeed';

interface FeedEmptyProps {
  feed: DiscoveryFeed;
  onOpen: (sheet: FeedSheet) => void;
}

/** In place of events: why there are none, and what may bring some. */
export function FeedEmpty({ feed, onOpen }: FeedEmptyProps) {
  const { isReady, needsHome, isLoading, friendsPending, error, filters } = feed;
  // A missing home place outranks loading: once the feed is ready, the rider is asked to choose
  // one even if events or friends' plans are still on their way.
  if (!isReady || (!needsHome && (isLoading || friendsPending))) {
    return (
      <View style={sheet.loading}>
        <View style={sheet.line}>
          <ActivityIndicator size="small" color={COLORS.accent} />
          <Text style={TYPE.body}>
            {isReady ? 'Загружаем события…' : 'Загружаем место катания…'}
          </Text>
        </View>
        <SkeletonCards count={3} height={220} />
      </View>
    );
  }
  const area = areaLabel(filters);
  // With an area label the message names it, as in 'Пока нет событий: Казань'; an empty label
  // gives the general wording.
  const nothing = area ? `Пока нет событий: ${area}` : 'Подходящих событий пока нет';
  // The order counts: a missing place comes before an error, and an error before an empty result.
  // The icon below follows the same order.
  const title = needsHome
    ? 'Выберите место для локальной подборки'
    : error
      ? 'Не удалось загрузить все события'
      : nothing;
  return (
    <EmptyState
      icon={needsHome ? 'place' : error ? 'offline' : 'flag'}
      title={title}
      text={
        error
          ? 'Проверьте подключение и повторите. Сохранённое место не изменилось.'
          : 'Попробуйте другой период или расширьте территорию поиска.'
      }
      action={
        needsHome
          ? {
              title: 'Выбрать место катания',
              accessibilityLabel: 'Выбрать место для подборки',
              onPress: () => onOpen('home'),
            }
          : undefined
      }
    >
      <View style={sheet.ways}>
        <WiderSearch feed={feed} />
        <Button
          title="Изменить фильтры"
          kind="secondary"
          icon="filters"
          onPress={() => onOpen('filters')}
        />
      </View>
    </EmptyState>
  );
}

/**
 * Both the radius that is set and the limit for offering it: at 50 km the button appears, at 100
 * or more it doesn't. Its title and label spell out 100, so they must change along with this.
 */
const WIDER_KM = 100;
/**
 * Also written out in the title and label of the button that uses it.
 */
const AROUND_TOWN_KM = 50;

/**
 * The steps follow one another. A town search offers 50 km around the town; once that is applied,
 * the location is 'nearby' with 50 < 100, so the next offer is 100 km. The whole country is
 * offered in every case.
 */
function WiderSearch({ feed: { filters } }: { feed: DiscoveryFeed }) {
  const { setFilters, showNationalEvents } = useDiscoveryFilters.getState();
  const { location, area, areaScope, radiusKm } = filters;
  // Only a city-scoped area with a city name counts as a town. A region yields null, and a town
  // without valid coordinates gets no button either, as there is no point to measure from.
  const town = location === 'area' && areaScope === 'city' && area?.city ? area : null;
  return (
    <>
      {town && isOnEarth(town) ? (
        <Button
          title="Искать рядом · 50 км"
          accessibilityLabel="Искать события в радиусе 50 км"
          kind="secondary"
          icon="target"
          onPress={() => {
            // The town's point becomes the centre of the search, and its name is kept as the label
            // of that centre.
            const { latitude, longitude, city: label } = town;
            const origin = { latitude, longitude, label };
            setFilters({ location: 'nearby', origin, radiusKm: AROUND_TOWN_KM });
          }}
        />
      ) : null}
      {location === 'nearby' && radiusKm < WIDER_KM ? (
        <Button
          title="Расширить до 100 км"
          accessibilityLabel="Расширить поиск до 100 км"
          kind="secondary"
          icon="target"
          onPress={() => setFilters({ radiusKm: WIDER_KM })}
        />
      ) : null}
      <Button
        title="Посмотреть всю Россию"
        accessibilityLabel="Искать события по всей России"
        kind="secondary"
        icon="map"
        onPress={showNationalEvents}
      />
    </>
  );
}

/**
 * The buttons stretch over the full width whatever alignment their container uses.
 */
const sheet = StyleSheet.create({
  loading: { gap: SPACE.m },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: SPACE.s },
  ways: { alignSelf: 'stretch', gap: SPACE.s, marginTop: SPACE.xs },
});
