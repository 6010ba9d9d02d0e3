import { ScrollView, StyleSheet } from 'react-native';

import { FilterChip } from './FilterButton';
import { SCREEN_EDGE, SPACE } from './tokens';

interface FilterChipsProps<Clear> {
  /** The filters that are set, each with what takes it away. */
  chips: readonly { label: string; clear: Clear }[];
  onClear: (clear: Clear) => void;
}

/** One line for the column of a page, which scrolls from edge to edge of the screen. */
export function FilterChips<Clear>({ chips, onClear }: FilterChipsProps<Clear>) {
  if (chips.length === 0) return null;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={sheet.line}
      contentContainerStyle={sheet.chips}
    >
      {chips.map(({ label, clear }) => (
        <FilterChip
          key={label}
          text={label}
          label={`Убрать фильтр: ${label}`}
          onPress={() => onClear(clear)}
        />
      ))}
    </ScrollView>
  );
}

const sheet = StyleSheet.create({
  line: { flexGrow: 0, marginHorizontal: -SCREEN_EDGE },
  chips: { gap: SPACE.s, paddingHorizontal: SCREEN_EDGE },
});
