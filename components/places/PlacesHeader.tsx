/*
 * Stands above the list with the search, the category filters, the tools, the notices and the line
 * of counts. Search text, category and origin are written to the shared store. The parent passes
 * in the counts, the failed save and the way to load again, while the search for the rider's
 * position is run here through `usePlaceOrigin`.
 */
import { useRef } from 'react';
import { StyleSheet, Text, View, type TextInput } from 'react-native';

import { CatalogUpdateNotice } from '@/components/catalogs/CatalogUpdateNotice';
import { HeaderButton } from '@/components/header/HeaderButton';
import { SearchField } from '@/components/ui/SearchField';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { usePlacesStore } from '@/lib/places/placesStore';

import { PlaceCategoryFilters } from './PlaceCategoryFilters';
import { PlaceNotice } from './PlaceNotice';
import { PlaceTools } from './PlaceTools';
import { usePlaceOrigin } from './usePlaceOrigin';

interface PlacesHeaderProps {
  savedCount: number;
  /** Null while the places load. */
  resultCount: number | null;
  /**
   * Null until the catalog is there. It can be known while `resultCount` is still null, and
   * `countText` tells these two stages apart.
   */
  totalCount: number | null;
  /**
   * Carries the message and its own retry together, so that the button repeats exactly the save
   * that failed.
   */
  saveFailure: { message: string; retry: () => void } | null;
  onHydrate: () => void;
}

/** What stands above the places and scrolls with them: search, filters and what went wrong. */
export function PlacesHeader(props: PlacesHeaderProps) {
  const { savedCount, resultCount, totalCount, saveFailure, onHydrate } = props;
  const { category, query, origin, storageError, syncError, setCategory, setQuery, setOrigin } =
    usePlacesStore();
  // `locate` serves both the tool and the notice about its failure, so trying again takes the same
  // path as the first press.
  const { locating, problem, locate } = usePlaceOrigin();
  const input = useRef<TextInput>(null);
  // A failed save hides a storage error, since both share one notice. The action of that notice is
  // chosen in the same order, the save's `retry` before `onHydrate`, and must stay so to match the
  // message. Location and sync problems have notices of their own, so up to three can stand here
  // at once.
  const storageProblem = saveFailure?.message ?? storageError;
  // A known origin changes the caption to "nearest first" and brings the close button, which sets
  // the origin to null. Without an origin the caption names the size of the catalog as soon as it
  // is known.
  return (
    <View style={sheet.header}>
      <View style={sheet.intro}>
        <Text style={sheet.eyebrow}>ТВОЯ СЛЕДУЮЩАЯ ПОЕЗДКА</Text>
        <Text style={TYPE.screen}>Куда поедем?</Text>
        <Text style={sheet.lead}>
          Трассы, обучение и всё для мотоцикла. Выберите место — остальное по дороге.
        </Text>
      </View>
      <SearchField
        ref={input}
        label="Поиск места по названию, региону или адресу"
        placeholder="Название, регион или адрес"
        autoCapitalize="none"
        text={query}
        onChange={setQuery}
      />
      <CatalogUpdateNotice kind="places" />
      <PlaceCategoryFilters value={category} onChange={setCategory} />
      <PlaceTools savedCount={savedCount} locating={locating} onLocate={locate} />
      {problem ? (
        <PlaceNotice message={problem} actionLabel="Попробовать ещё" onAction={locate} />
      ) : null}
      {storageProblem ? (
        <PlaceNotice
          message={storageProblem}
          actionLabel="Попробовать ещё"
          onAction={saveFailure?.retry ?? onHydrate}
        />
      ) : null}
      {syncError ? (
        <PlaceNotice message={syncError} actionLabel="Повторить загрузку" onAction={onHydrate} />
      ) : null}
      <View style={sheet.counts}>
        <View style={sheet.countTexts}>
          <Text style={TYPE.strong}>{countText(resultCount, totalCount)}</Text>
          <Text style={TYPE.caption}>
            {origin
              ? 'Ближайшие сначала · по прямой'
              : totalCount === null
                ? 'Каталог по России'
                : `Каталог по России · ${totalCount.toLocaleString('ru-RU')} мест`}
          </Text>
        </View>
        {origin ? (
          <HeaderButton
            label="Убрать сортировку по расстоянию"
            icon="close"
            onPress={() => setOrigin(null)}
          />
        ) : null}
      </View>
    </View>
  );
}

/**
 * Compares with null and not for truth, because 0 is a valid result and must read "Мест: 0". With
 * 12 and 340 it gives "Мест: 12", with null and 340 it says that saved places are loading, and
 * with null twice just the name of the catalog.
 */
function countText(results: number | null, total: number | null): string {
  if (results !== null) return `Мест: ${results.toLocaleString('ru-RU')}`;
  return total === null ? 'Каталог мест' : 'Загружаем сохранённые…';
}

/**
 * The counts row is at least one tap target high, also while it has no close button.
 */
const sheet = StyleSheet.create({
  header: { gap: SPACE.m, paddingTop: SPACE.s, paddingBottom: SPACE.m },
  intro: { gap: SPACE.xs, paddingBottom: SPACE.xs },
  eyebrow: { ...TYPE.caption, fontWeight: '600', color: COLORS.accent },
  lead: { ...TYPE.body, color: COLORS.textSecondary },
  counts: { flexDirection: 'row', alignItems: 'center', minHeight: TARGET.least, gap: SPACE.m },
  countTexts: { flex: 1 },
});
