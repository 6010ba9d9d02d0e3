import { memo } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, Text, View } from 'react-native';

import { AbsentCategory } from '@/components/places/AbsentCategory';
import { Icon, type IconName } from '@/components/ui/Icon';
import { EmptyState, ErrorState } from '@/components/ui/StateMessage';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MapItem } from '@/lib/map/mapItems';
import type { PlaceFilter } from '@/lib/places/place';

import { ItemIcon, itemLabel } from './ItemIcon';
import type { ListState } from './MapListButton';

interface MapItemListProps {
  items: readonly MapItem[];
  heading: string;
  onSelect: (item: MapItem) => void;
  /** Given where the list is one of places. */
  onOpenPlaces?: () => void;
  state: ListState;
  /** What the rider asks for, where the list is one of places. */
  placeType: PlaceFilter;
  onRetry: () => void;
  onFilters: () => void;
}

/** The markers as a list: of the visible area, or of one group. */
export function MapItemList({
  items,
  heading,
  onSelect,
  onOpenPlaces,
  state,
  placeType,
  onRetry,
  onFilters,
}: MapItemListProps) {
  return (
    <FlatList
      data={items}
      keyExtractor={({ key }) => key}
      renderItem={({ item }) => <ItemRow item={item} onSelect={onSelect} />}
      initialNumToRender={10}
      maxToRenderPerBatch={10}
      windowSize={7}
      keyboardShouldPersistTaps="handled"
      style={sheet.list}
      contentContainerStyle={sheet.content}
      ListHeaderComponent={
        <View style={sheet.head}>
          <Text style={TYPE.caption}>{heading}</Text>
          {onOpenPlaces ? (
            <Row
              icon="place"
              title="Каталог мест"
              text="Сохранённые места и поиск рядом"
              label="Открыть каталог мест"
              onPress={onOpenPlaces}
            />
          ) : null}
        </View>
      }
      ListEmptyComponent={<NothingHere {...{ state, placeType, onRetry, onFilters }} />}
    />
  );
}

interface ItemRowProps {
  item: MapItem;
  onSelect: (item: MapItem) => void;
}

const ItemRow = memo(function ItemRow({ item, onSelect }: ItemRowProps) {
  return (
    <Tap
      accessibilityLabel={`Показать на карте: ${item.title}`}
      onPress={() => onSelect(item)}
      style={sheet.row}
    >
      <ItemIcon item={item} />
      <View style={sheet.texts}>
        <Text style={sheet.label}>{itemLabel(item)}</Text>
        <Text style={TYPE.title}>{item.title}</Text>
        {item.subtitle ? <Text style={TYPE.caption}>{item.subtitle}</Text> : null}
        {item.meta ? <Text style={TYPE.caption}>{item.meta}</Text> : null}
      </View>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
    </Tap>
  );
});

interface RowProps {
  icon: IconName;
  title: string;
  text: string;
  label: string;
  onPress: () => void;
}

function Row({ icon, title, text, label, onPress }: RowProps) {
  return (
    <Tap accessibilityLabel={label} onPress={onPress} style={sheet.link}>
      <Icon name={icon} color={COLORS.accent} />
      <View style={sheet.texts}>
        <Text maxFontSizeMultiplier={1.6} style={TYPE.strong}>
          {title}
        </Text>
        <Text maxFontSizeMultiplier={1.6} style={TYPE.caption}>
          {text}
        </Text>
      </View>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
    </Tap>
  );
}

function emptyText({ allMatchingCount, mode }: ListState): string {
  if (allMatchingCount > 0) return 'Вернитесь на карту и посмотрите другую область.';
  return mode === 'saved'
    ? 'Здесь появятся сохранённые вами объекты. Завершённые события на карте не показываются.'
    : 'Измените фильтры или поисковый запрос.';
}

function NothingHere({
  state,
  placeType,
  onRetry,
  onFilters,
}: Pick<MapItemListProps, 'state' | 'placeType' | 'onRetry' | 'onFilters'>) {
  if (state.loading) {
    return (
      <View style={sheet.loading}>
        <ActivityIndicator color={COLORS.accent} />
        <Text style={TYPE.body}>Загружаем объекты…</Text>
      </View>
    );
  }
  if (state.error) {
    return (
      <ErrorState
        text={state.error}
        retryLabel="Повторить загрузку списка карты"
        onRetry={onRetry}
      />
    );
  }
  return (
    <EmptyState
      icon="map"
      title="В этой области ничего нет"
      text={emptyText(state)}
      action={{
        title: 'Изменить фильтры',
        accessibilityLabel: 'Изменить фильтры пустой карты',
        onPress: onFilters,
      }}
    >
      <AbsentCategory category={placeType} />
    </EmptyState>
  );
}

const sheet = StyleSheet.create({
  list: { flexGrow: 0, flexShrink: 1 },
  content: { paddingHorizontal: SPACE.l, paddingBottom: SPACE.m },
  head: { gap: SPACE.m, paddingBottom: SPACE.s },
  row: {
    minHeight: TARGET.ride,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingVertical: SPACE.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  link: {
    minHeight: TARGET.ride,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.background,
  },
  texts: { flex: 1, minWidth: 0 },
  label: { ...TYPE.caption, fontWeight: '600' },
  loading: { alignItems: 'center', gap: SPACE.m, paddingVertical: SPACE.xxl },
});
