import { Text } from 'react-native';

import { Choices } from '@/components/ui/Choices';
import { ui } from '@/components/ui/filterStyles';

import type { FilterProps } from './filterProps';

const PEOPLE = { all: 'Все люди', search: 'Хотят кататься', rider: 'На карте сейчас' } as const;

export function PeopleFilters({ filters, onChange }: FilterProps) {
  return (
    <>
      <Choices
        title="Кого показать"
        options={PEOPLE}
        value={filters.people}
        onChange={(people) => onChange({ people })}
      />
      <Text style={ui.hint}>
        «Хотят кататься» — выбранное место встречи. «На карте сейчас» — позиция, которой райдер
        поделился.
      </Text>
    </>
  );
}
