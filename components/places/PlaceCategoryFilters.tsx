import { ScrollView, StyleSheet, Text } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { RADIUS, SCREEN_EDGE, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { PLACE_CATEGORIES, PLACE_FILTERS, type PlaceFilter } from '@/lib/places/place';

interface PlaceCategoryFiltersProps {
  value: PlaceFilter;
  onChange: (filter: PlaceFilter) => void;
}

const ALL = { label: 'Все категории мест', shortLabel: 'Все места', color: COLORS.accent };

/** Reaches from edge to edge of the screen, so that one sees that it can be moved. */
export function PlaceCategoryFilters({ value, onChange }: PlaceCategoryFiltersProps) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="always"
      style={sheet.scroller}
      contentContainerStyle={sheet.chips}
    >
      {PLACE_FILTERS.map((filter) => {
        const { label, shortLabel, color } = filter === 'all' ? ALL : PLACE_CATEGORIES[filter];
        const selected = filter === value;
        return (
          <Tap
            key={filter}
            accessibilityLabel={label}
            accessibilityState={{ selected }}
            aria-pressed={selected}
            onPress={() => onChange(filter)}
            style={({ pressed }) => [
              sheet.chip,
              selected && { borderColor: color, backgroundColor: `${color}20` },
              pressed && sheet.pressed,
            ]}
          >
            <Text style={[sheet.text, selected && { color }]}>{shortLabel}</Text>
          </Tap>
        );
      })}
    </ScrollView>
  );
}

const sheet = StyleSheet.create({
  scroller: { marginHorizontal: -SCREEN_EDGE },
  chips: { gap: SPACE.s, paddingHorizontal: SCREEN_EDGE },
  chip: {
    minHeight: TARGET.least,
    justifyContent: 'center',
    paddingHorizontal: SPACE.l,
    borderRadius: RADIUS.pill,
    borderWidth: 1,
    borderColor: COLORS.surfaceLight,
    backgroundColor: COLORS.surface,
  },
  text: { ...TYPE.strong },
  pressed: { opacity: 0.7 },
});
