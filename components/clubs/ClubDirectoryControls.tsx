/*
 * Lets a rider search the clubs by name and narrow them by place and discipline. The query and the
 * filters belong to the parent and come back to it through onQueryChange and onApply, while the
 * only state kept here is whether the filter sheet is open. Filters change in two ways: a chip
 * clears one of them at once and keeps the other, and the sheet hands over a whole new set.
 */
import { useRef, useState } from 'react';
import { Keyboard, StyleSheet, View, type TextInput } from 'react-native';

import { FilterButton, FilterChip } from '@/components/ui/FilterButton';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SearchField } from '@/components/ui/SearchField';
import { SPACE } from '@/components/ui/tokens';
import type { ClubFilters } from '@/lib/clubs/clubDirectory';
import { CLUB_DISCIPLINES } from '@/lib/clubs/clubLabels';

import { ClubFilterSheet } from './ClubFilterSheet';

interface ClubDirectoryControlsProps {
  query: string;
  onQueryChange: (query: string) => void;
  filters: ClubFilters;
  onApply: (filters: ClubFilters) => void;
}

/** The search by name, and what narrows the list of clubs. */
export function ClubDirectoryControls({
  query,
  onQueryChange,
  filters: { place, discipline },
  onApply,
}: ClubDirectoryControlsProps) {
  const input = useRef<TextInput>(null);
  const [isOpen, setIsOpen] = useState(false);
  // An unset place is null and an unset discipline is '', both falsy, so a place with discipline
  // '' counts as 1. At 0 the row of chips isn't rendered.
  const count = [place, discipline].filter(Boolean).length;
  return (
    <>
      <View style={sheet.search}>
        <View style={sheet.field}>
          <SearchField
            ref={input}
            label="Поиск клуба по названию"
            clearLabel="Очистить поиск клубов"
            placeholder="Найти клуб"
            text={query}
            onChange={onQueryChange}
          />
        </View>
        <FilterButton
          label={`Фильтры клубов, выбрано ${count}`}
          count={count}
          onPress={() => {
            // The keyboard may still be up from the search field and would cover part of the
            // sheet.
            Keyboard.dismiss();
            setIsOpen(true);
          }}
        />
      </View>
      {count > 0 ? (
        <View style={sheet.chips}>
          <FilterChip
            text={place?.label}
            label={`Убрать фильтр места: ${place?.label}`}
            onPress={() => onApply({ place: null, discipline })}
          />
          <FilterChip
            text={discipline && CLUB_DISCIPLINES[discipline]}
            label="Убрать фильтр дисциплины"
            onPress={() => onApply({ place, discipline: '' })}
          />
        </View>
      ) : null}
      <OverlayPresence>
        {isOpen ? (
          <ClubFilterSheet
            filters={{ place, discipline }}
            onClose={() => setIsOpen(false)}
            onApply={(next) => {
              // Applying also closes the sheet; closing through onClose leaves the applied filters
              // as they were.
              setIsOpen(false);
              onApply(next);
            }}
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}

const sheet = StyleSheet.create({
  search: { flexDirection: 'row', gap: SPACE.s },
  field: { flex: 1 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
});
