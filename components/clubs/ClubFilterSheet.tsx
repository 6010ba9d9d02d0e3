/*
 * Edits a draft of the club filters in a sheet and passes it on only when the results are asked
 * for. Every control, including the reset, changes just the draft, so closing the sheet drops it.
 * Place and discipline are changed independently, each update copying the other value over.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';

import { LocationField } from '@/components/search/LocationField';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Choice } from '@/components/ui/Choice';
import { FilterSheet } from '@/components/ui/FilterSheet';
import { ui } from '@/components/ui/filterStyles';
import { EMPTY_CLUB_FILTERS, type ClubFilters } from '@/lib/clubs/clubDirectory';

interface ClubFilterSheetProps {
  filters: ClubFilters;
  onClose: () => void;
  onApply: (filters: ClubFilters) => void;
}

/**
 * An empty string stands for any discipline, the same value the chip outside the sheet sets when
 * it clears this filter.
 */
const DISCIPLINES = [
  ['', 'Любая'],
  ['enduro', 'Эндуро'],
  ['mx', 'Мотокросс'],
] as const;

/** Changes the filters of the list only when the rider says so. */
export function ClubFilterSheet({ filters: applied, onClose, onApply }: ClubFilterSheetProps) {
  // The applied filters are read only on mount; later changes of the prop don't reach the draft.
  // ClubDirectoryControls renders the sheet only while it is open, so a new opening starts from
  // the filters then in force.
  const [filters, setFilters] = useState(applied);
  return (
    <FilterSheet
      title="Фильтры клубов"
      onClose={onClose}
      footer={
        <>
          <Action title="Сбросить" onPress={() => setFilters(EMPTY_CLUB_FILTERS)} />
          <Button
            title="Показать результаты"
            onPress={() => onApply(filters)}
            style={{ flex: 1 }}
          />
        </>
      }
    >
      <LocationField
        label="Город клуба"
        description="Поиск по выбранному городу, региону и стране. Клубы без уточнённого места доступны без этого фильтра."
        value={filters.place}
        onChange={(place) => setFilters({ ...filters, place })}
      />
      {filters.place ? (
        <Action title="Все города" onPress={() => setFilters({ ...filters, place: null })} />
      ) : null}
      <Text accessibilityRole="header" style={ui.label}>
        Дисциплина
      </Text>
      <View accessibilityRole="radiogroup" accessibilityLabel="Дисциплина" style={ui.wrap}>
        {DISCIPLINES.map(([discipline, label]) => (
          <Choice
            key={discipline}
            label={label}
            selected={filters.discipline === discipline}
            onPress={() => setFilters({ ...filters, discipline })}
          />
        ))}
      </View>
    </FilterSheet>
  );
}
