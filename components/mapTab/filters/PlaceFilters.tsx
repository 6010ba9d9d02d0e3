import { Text } from 'react-native';

import { Choices } from '@/components/ui/Choices';
import { ui } from '@/components/ui/filterStyles';
import { DISCIPLINE_CHOICES } from '@/lib/events/discoveryFilters';
import { PLACE_CATEGORIES, PLACE_FILTERS, type PlaceFilter } from '@/lib/places/place';

import type { FilterProps } from './filterProps';

const TYPES = Object.fromEntries(
  PLACE_FILTERS.map((key) => [key, key === 'all' ? 'Все типы' : PLACE_CATEGORIES[key].shortLabel]),
) as Record<PlaceFilter, string>;

export function PlaceFilters({ filters, onChange }: FilterProps) {
  return (
    <>
      <Choices
        title="Тип места"
        options={TYPES}
        value={filters.placeType}
        onChange={(placeType) => onChange({ placeType })}
      />
      <Choices
        title="Дисциплина трасс"
        options={DISCIPLINE_CHOICES}
        value={filters.discipline}
        onChange={(discipline) => onChange({ discipline })}
      />
      <Text style={ui.hint}>Школы, сервисы и магазины не разделяются по дисциплине.</Text>
    </>
  );
}
