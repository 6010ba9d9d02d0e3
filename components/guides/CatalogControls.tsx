/*
 * Puts the search area, the filter button and the removable chips above the catalog. The filters
 * belong to the parent: each control builds a complete new set and hands it to onChange, and only
 * whether the sheet is open is kept here. The area can be changed directly in the row or within
 * the sheet, where it waits for the apply button.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { SearchAreaField } from '@/components/search/SearchAreaField';
import { FilterButton } from '@/components/ui/FilterButton';
import { FilterChips } from '@/components/ui/FilterChips';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SPACE } from '@/components/ui/tokens';
import { CATALOG_LEVELS } from '@/lib/guides/difficulty';

import { EMPTY_GUIDE_FILTERS, type GuideFilters } from './guideFilters';
import { GuideFilterSheet } from './GuideFilterSheet';

interface CatalogControlsProps {
  filters: GuideFilters;
  onChange: (filters: GuideFilters) => void;
}

/** Where to look for guides, and the filters that are set. */
export function CatalogControls({ filters, onChange }: CatalogControlsProps) {
  const [isOpen, setOpen] = useState(false);
  const { area, level, rental, groups } = filters;
  // A filter that is off has a falsy label and drops out, so the length is also the count on the
  // button. Each chip carries the patch that clears it: with a level and rental set there are two
  // chips, and clearing the second merges only the empty rental value over the current filters.
  const chips = (
    [
      ['area', area?.label],
      ['level', level && CATALOG_LEVELS[level]],
      ['rental', rental && 'Аренда мотоцикла'],
      ['groups', groups && 'Открытый набор'],
    ] as const
  ).flatMap(([name, label]) =>
    label ? [{ label, clear: { [name]: EMPTY_GUIDE_FILTERS[name] } }] : [],
  );
  return (
    <View style={sheet.controls}>
      <View style={sheet.row}>
        <View style={sheet.search}>
          <SearchAreaField value={area} onChange={(next) => onChange({ ...filters, area: next })} />
        </View>
        <FilterButton
          label={`Фильтры гидов, выбрано ${chips.length}`}
          count={chips.length}
          onPress={() => setOpen(true)}
        />
      </View>
      <FilterChips chips={chips} onClear={(clear) => onChange({ ...filters, ...clear })} />
      <OverlayPresence>
        {isOpen ? (
          <GuideFilterSheet
            filters={filters}
            onClose={() => setOpen(false)}
            onApply={(next) => {
              onChange(next);
              setOpen(false);
            }}
          />
        ) : null}
      </OverlayPresence>
    </View>
  );
}

const sheet = StyleSheet.create({
  controls: { gap: SPACE.m },
  row: { flexDirection: 'row', alignItems: 'stretch', gap: SPACE.s },
  search: { flex: 1, minWidth: 0 },
});
