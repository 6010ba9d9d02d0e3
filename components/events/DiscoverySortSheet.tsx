import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { FilterSheet } from '@/components/ui/FilterSheet';
import { ui } from '@/components/ui/filterStyles';
import { Icon } from '@/components/ui/Icon';
import { ListPanel } from '@/components/ui/ListRow';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { sortLabels } from '@/lib/events/discoveryFilters';
import type { DiscoveryFilters, DiscoverySort, LabelledPoint } from '@/lib/events/discoveryItem';
import { useMapLocation } from '@/lib/map/useMapLocation';

interface DiscoverySortSheetProps {
  filters: Pick<DiscoveryFilters, 'sort' | 'period'>;
  /** By distance there is a point to measure from. */
  onChange: (sort: DiscoverySort, origin?: LabelledPoint) => void;
  onClose: () => void;
}

/** In which order events come. A choice counts at once. */
export function DiscoverySortSheet({ filters, onChange, onClose }: DiscoverySortSheetProps) {
  const location = useMapLocation(({ latitude, longitude }) =>
    onChange('distance', { latitude, longitude, label: 'Моя позиция' }),
  );
  const choose = (sort: DiscoverySort) => {
    location.cancel();
    if (sort === 'distance') void location.locate();
    else onChange(sort);
  };
  const close = () => {
    location.cancel();
    onClose();
  };
  return (
    <FilterSheet title="Порядок событий" onClose={close}>
      <View accessibilityRole="radiogroup" accessibilityLabel="Порядок событий">
        <ListPanel>
          {(Object.keys(sortLabels) as DiscoverySort[]).map((sort) => {
            const isLatest = sort === 'date' && filters.period === 'past';
            const isDistance = sort === 'distance';
            return (
              <SortRow
                key={sort}
                label={isLatest ? 'Недавние по дате' : sortLabels[sort]}
                hint={isDistance ? 'От моей текущей позиции, по прямой' : undefined}
                selected={sort === filters.sort}
                locating={isDistance && location.locating}
                onPress={() => choose(sort)}
              />
            );
          })}
        </ListPanel>
      </View>
      <ErrorText small text={location.error && `${location.error} Сортировка не изменена.`} />
    </FilterSheet>
  );
}

interface SortRowProps {
  label: string;
  hint?: string;
  selected: boolean;
  locating: boolean;
  onPress: () => void;
}

function SortRow({ label, hint, selected, locating, onPress }: SortRowProps) {
  return (
    <Tap
      accessibilityRole="radio"
      accessibilityLabel={label}
      accessibilityState={{ checked: selected, busy: locating }}
      aria-checked={selected}
      disabled={locating}
      onPress={onPress}
      style={({ pressed }) => [sheet.row, pressed && sheet.pressed]}
    >
      <View style={sheet.texts}>
        <Text style={[TYPE.title, sheet.label, selected && ui.selectedText]}>{label}</Text>
        {hint ? <Text style={ui.hint}>{locating ? 'Определяем позицию…' : hint}</Text> : null}
      </View>
      {locating ? (
        <ActivityIndicator size="small" color={COLORS.accent} />
      ) : selected ? (
        <Icon name="check" size={22} color={COLORS.accent} />
      ) : null}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
    backgroundColor: COLORS.background,
  },
  pressed: { opacity: OPACITY.pressed },
  texts: { flex: 1, gap: 2 },
  label: { fontWeight: '400' },
});
