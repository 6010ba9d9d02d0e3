/*
 * Edits a private copy of the catalog filters in a sheet. Every control changes the copy, and the
 * parent hears of it only through the apply button, so closing the sheet drops what was changed.
 * Resetting also touches only the copy and still has to be applied.
 */
import { useState } from 'react';
import { StyleSheet, Text } from 'react-native';

import { SearchAreaField } from '@/components/search/SearchAreaField';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { CheckRow } from '@/components/ui/CheckRow';
import { Choices } from '@/components/ui/Choices';
import { FilterSheet } from '@/components/ui/FilterSheet';
import { ui } from '@/components/ui/filterStyles';
import { CATALOG_LEVELS } from '@/lib/guides/difficulty';

import { EMPTY_GUIDE_FILTERS, type GuideFilters } from './guideFilters';

interface GuideFilterSheetProps {
  filters: GuideFilters;
  onApply: (filters: GuideFilters) => void;
  onClose: () => void;
}

/** The filters of the catalog, which take effect together. */
export function GuideFilterSheet({ filters: applied, onApply, onClose }: GuideFilterSheetProps) {
  // The applied filters are read only on mount. Changes the parent makes while the sheet is
  // mounted do not reach the copy.
  const [filters, setFilters] = useState(applied);
  // Merges into the filters of the current render, so a handler should put everything it changes
  // into one patch: of two calls in a row, the second would undo the first. Clearing the area, for
  // example, passes area as null and leaves level, groups and rental alone.
  const change = (patch: Partial<GuideFilters>) => setFilters({ ...filters, ...patch });
  return (
    <FilterSheet
      title="Фильтры гидов"
      onClose={onClose}
      footer={
        <>
          <Action title="Сбросить" onPress={() => setFilters(EMPTY_GUIDE_FILTERS)} />
          <Button
            title="Показать результаты"
            onPress={() => onApply(filters)}
            style={sheet.apply}
          />
        </>
      }
    >
      <Text style={ui.label}>Где</Text>
      <SearchAreaField value={filters.area} onChange={(area) => change({ area })} />
      {filters.area ? <Action title="Все регионы" onPress={() => change({ area: null })} /> : null}
      <Choices
        title="Подготовка"
        options={CATALOG_LEVELS}
        value={filters.level}
        onChange={(level) => change({ level })}
      />
      <CheckRow
        label="Есть открытый набор в группу"
        checked={filters.groups}
        onChange={(groups) => change({ groups })}
      />
      <CheckRow
        label="Нужна аренда мотоцикла"
        checked={filters.rental}
        onChange={(rental) => change({ rental })}
      />
    </FilterSheet>
  );
}

const sheet = StyleSheet.create({ apply: { flexGrow: 1, flexBasis: 200 } });
