import { Text } from 'react-native';

import { ui } from '@/components/ui/filterStyles';
import { PLACE_CATEGORIES, PLACE_FILTERS, type PlaceFilter } from '@/lib/places/place';

import { Choices, DISCIPLINES, type FilterProps } from './Choices';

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
        options={DISCIPLINES}
        value={filters.discipline}
        onChange={(discipline) => onChange({ discipline })}
      />
      <Text style={ui.hint}>Школы, сервисы и магазины не разделяются по дисциплине.</Text>
    </>
  );
}
