/*
 * Holds the search by name, the filter button and the chips that show what narrows the riders. The
 * filters belong to the parent: each edit here builds a complete new set and hands it up through
 * `onChange`, together with the chosen place. The only state kept here is whether the filter sheet
 * is open. Typing and the removable chips change one field at a time, while the sheet returns a
 * whole set when applied.
 */
import { useRef, useState } from 'react';
import { Keyboard, StyleSheet, View, type TextInput } from 'react-native';

import { FilterButton, FilterChip } from '@/components/ui/FilterButton';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SearchField } from '@/components/ui/SearchField';
import { SPACE } from '@/components/ui/tokens';
import { DISCIPLINES, EXPERIENCE } from '@/lib/profile/riderLabels';
import { countRiderFilters } from '@/lib/social/directoryPages';
import type { RiderFilters } from '@/lib/social/riderApi';

import { RiderFilterSheet, type PlaceChoice } from './RiderFilterSheet';

interface DirectoryHeaderProps {
  filters: RiderFilters;
  /**
   * The place picked in the sheet; it travels beside the filters and is not part of them.
   */
  choice: PlaceChoice | null;
  /**
   * While false, the name can't be edited and the sheet can't be opened.
   */
  ready: boolean;
  /**
   * Takes the full filters and the place in one call, so the parent can replace both without
   * merging.
   */
  onChange: (filters: RiderFilters, choice: PlaceChoice | null) => void;
}

/** The search by name, and what narrows the list. */
export function DirectoryHeader({ filters, choice, ready, onChange }: DirectoryHeaderProps) {
  const input = useRef<TextInput>(null);
  const [open, setOpen] = useState(false);
  const count = countRiderFilters(filters);
  // The place chip joins region and city region through a `Set`, so equal names appear once:
  // "Москва" and "Москва" give "Москва", two different names are joined by a dot, and two empty
  // ones give "Все регионы".
  const { region, cityRegion, discipline, experience } = filters;
  // Lays the changes over the current filters and repeats the current place. Removing the
  // discipline, for example, leaves name, region and experience untouched.
  const change = (changes: Partial<RiderFilters>) => onChange({ ...filters, ...changes }, choice);
  const openSheet = () => {
    // The keyboard would otherwise stay up from the search field and take room from the sheet.
    Keyboard.dismiss();
    setOpen(true);
  };
  return (
    <View style={sheet.header}>
      <View style={sheet.search}>
        <View style={sheet.field}>
          <SearchField
            ref={input}
            label="Поиск райдера по имени"
            clearLabel="Очистить имя"
            placeholder="Найти райдера"
            text={filters.search}
            editable={ready}
            onChange={(search) => change({ search })}
          />
        </View>
        <FilterButton
          label={count ? `Фильтры, выбрано ${count}` : 'Фильтры'}
          count={count}
          disabled={!ready}
          onPress={openSheet}
        />
      </View>
      <View style={sheet.chips}>
        <FilterChip
          icon="place"
          label={`Место поиска: ${region || 'все регионы'}. Изменить фильтры`}
          text={[...new Set([region, cityRegion])].filter(Boolean).join(' · ') || 'Все регионы'}
          disabled={!ready}
          onPress={openSheet}
        />
        <FilterChip
          label="Убрать фильтр дисциплины"
          text={(DISCIPLINES as Record<string, string>)[discipline]}
          onPress={() => change({ discipline: '' })}
        />
        <FilterChip
          label="Убрать фильтр опыта"
          text={(EXPERIENCE as Record<string, string>)[experience]}
          onPress={() => change({ experience: '' })}
        />
      </View>
      <OverlayPresence>
        {open ? (
          <RiderFilterSheet
            filters={filters}
            choice={choice}
            onClose={() => setOpen(false)}
            onApply={(next, place) => {
              // Closes first, so the sheet is on its way out when the parent renders the new
              // filters.
              setOpen(false);
              // The name is edited outside the sheet, so the current one overrides whatever the
              // sheet returns: with "Анна" typed, applying new filters or empty ones still
              // searches for "Анна".
              onChange({ ...next, search: filters.search }, place);
            }}
          />
        ) : null}
      </OverlayPresence>
    </View>
  );
}

const sheet = StyleSheet.create({
  header: { gap: SPACE.m, paddingTop: SPACE.s, paddingBottom: SPACE.s },
  search: { flexDirection: 'row', gap: SPACE.s },
  field: { flex: 1 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
});
