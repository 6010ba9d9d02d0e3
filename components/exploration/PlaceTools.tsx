import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View, type TextInput } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Choice } from '@/components/ui/Choice';
import { SearchField } from '@/components/ui/SearchField';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { PlaceFilters, VisitFilter } from '@/lib/exploration/passportPlaces';
import type { ExplorationPlace } from '@/lib/exploration/records';

export const NO_FILTERS: PlaceFilters = { visit: 'visited', search: '', regionId: '' };

const HEADINGS: Record<VisitFilter, string> = {
  visited: 'Посещённые места',
  new: 'Непосещённые места',
  all: 'Все места',
};
const VISITS: [VisitFilter, string][] = [
  ['visited', 'Посещённые'],
  ['new', 'Новые'],
  ['all', 'Все'],
];

interface PlaceToolsProps {
  filters: PlaceFilters;
  onChange: (filters: PlaceFilters) => void;
  regions: readonly ExplorationPlace[];
  /** Null while nothing is known of the rider's places. */
  count: number | null;
}

/** Above the passport's places: what is listed, and how to find one. */
export function PlaceTools({ filters, onChange, regions, count }: PlaceToolsProps) {
  const [isOpen, setOpen] = useState(false);
  const region = regions.find(({ id }) => id === filters.regionId);
  const isFiltered = filters.search !== '' || !!filters.regionId || filters.visit !== 'visited';
  return (
    <View style={sheet.tools}>
      <View style={sheet.head}>
        <Text accessibilityRole="header" style={sheet.heading}>
          {HEADINGS[filters.visit]}
          {count === null ? '' : ` · ${count}`}
        </Text>
        <Button
          title="Найти"
          accessibilityLabel="Поиск и фильтры мест"
          icon="search"
          kind="secondary"
          expanded={isOpen}
          onPress={() => setOpen(!isOpen)}
        />
      </View>
      {isFiltered ? (
        <View>
          {filters.search ? <Text style={TYPE.body}>Поиск: «{filters.search}»</Text> : null}
          {region ? <Text style={TYPE.body}>Регион: {region.name}</Text> : null}
          <Action title="Сбросить поиск и фильтры" onPress={() => onChange(NO_FILTERS)} />
        </View>
      ) : null}
      {isOpen ? <Search filters={filters} onChange={onChange} regions={regions} /> : null}
    </View>
  );
}

function Search({ filters, onChange, regions }: Omit<PlaceToolsProps, 'count'>) {
  const field = useRef<TextInput>(null);
  const [areRegionsOpen, setRegionsOpen] = useState(false);

  const search = (text: string) => {
    const begins = !filters.search.trim() && !!text.trim();
    onChange({ ...filters, search: text, visit: begins ? 'all' : filters.visit });
  };
  const chooseRegion = (regionId: string) => {
    onChange({ ...filters, regionId });
    setRegionsOpen(false);
  };
  const region = regions.find(({ id }) => id === filters.regionId);
  return (
    <>
      <View accessibilityRole="radiogroup" style={sheet.choices}>
        {VISITS.map(([visit, label]) => (
          <Choice
            key={visit}
            label={label}
            selected={filters.visit === visit}
            onPress={() => onChange({ ...filters, visit })}
          />
        ))}
      </View>
      <SearchField
        ref={field}
        label="Поиск города или населённого пункта"
        placeholder="Найти место"
        text={filters.search}
        onChange={search}
      />
      {regions.length ? (
        <Button
          title={region?.name ?? 'Все регионы'}
          accessibilityLabel="Выбрать регион"
          kind="secondary"
          endIcon={areRegionsOpen ? 'collapse' : 'expand'}
          expanded={areRegionsOpen}
          onPress={() => setRegionsOpen(!areRegionsOpen)}
        />
      ) : null}
      {areRegionsOpen ? (
        <ScrollView
          horizontal
          keyboardShouldPersistTaps="handled"
          showsHorizontalScrollIndicator={false}
          contentContainerStyle={sheet.regions}
        >
          {[{ id: '', name: 'Все регионы' }, ...regions].map(({ id, name }) => (
            <Choice
              key={id}
              label={name}
              selected={filters.regionId === id}
              onPress={() => chooseRegion(id)}
            />
          ))}
        </ScrollView>
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  tools: { gap: SPACE.m },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  heading: { ...TYPE.title, flex: 1 },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  regions: { gap: SPACE.s },
});
