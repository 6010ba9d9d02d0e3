/*
 * A sheet in which search text, kind, category, condition, city and price bounds are edited as a
 * draft. Each control patches the draft through change, and the error is derived from it on every
 * render. The caller hears of the draft only when it is applied; closing the sheet passes nothing
 * on. The city is picked in a search of its own, opened from within the sheet.
 */
import { useState } from 'react';
import { Keyboard, StyleSheet, Text, TextInput, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Choices } from '@/components/ui/Choices';
import { ErrorText } from '@/components/ui/ErrorText';
import { FilterSheet } from '@/components/ui/FilterSheet';
import { ui } from '@/components/ui/filterStyles';
import { Icon } from '@/components/ui/Icon';
import { IconButton } from '@/components/ui/IconButton';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useSpokenValue } from '@/components/ui/useSpokenValue';
import { CATEGORIES, CONDITIONS } from '@/lib/classifieds/listing';
import {
  emptyListingFilters,
  listingFilterError,
  type ListingFilters,
} from '@/lib/classifieds/listingFilters';
import { COLORS } from '@/lib/config/palette';

import { CitySearch } from './CitySearch';
import { textChoices } from './textChoices';

/**
 * The keys are the values that the kind filter takes, and goods and service also index CATEGORIES.
 * "all" has no categories to offer.
 */
const KINDS = { all: 'Все', goods: 'Товары', service: 'Услуги' };

interface ListingFilterSheetProps {
  filters: ListingFilters;
  onApply: (filters: ListingFilters) => void;
  onClose: () => void;
}

/** Search text and filters, which take effect together. */
export function ListingFilterSheet({
  filters: applied,
  onApply,
  onClose,
}: ListingFilterSheetProps) {
  // The applied filters only seed the draft. If the prop changes while the sheet is mounted, the
  // draft stays as it is.
  const [filters, setFilters] = useState(applied);
  const [isSearchingCity, setSearchingCity] = useState(false);
  // Merges into the filters of the current render, so of two calls in one handler the second would
  // undo the first. Fields that change together must share one patch.
  const change = (patch: Partial<ListingFilters>) => setFilters({ ...filters, ...patch });
  const { kind, category, condition, city } = filters;
  // While there is an error the apply button is disabled, so a range such as 5000 to 100 cannot
  // reach onApply.
  const error = listingFilterError(filters);
  const input = {
    placeholderTextColor: COLORS.textSecondary,
    selectionColor: COLORS.accent,
    keyboardAppearance: 'dark',
  } as const;
  // The numeric mode picks a keyboard and does not filter the text. The bounds stay strings, and
  // an empty one stands for no limit.
  const price = { ...input, placeholder: 'Без лимита', inputMode: 'numeric' } as const;
  // Empties the draft alone and leaves the sheet open. The feed keeps its filters until the button
  // is pressed, so a reset can still be abandoned by closing.
  const reset = () => {
    Keyboard.dismiss();
    setFilters(emptyListingFilters);
  };
  const apply = () => {
    Keyboard.dismiss();
    onApply(filters);
  };
  return (
    <FilterSheet
      title="Фильтры объявлений"
      avoidKeyboard
      onClose={onClose}
      footer={
        <>
          <Action title="Сбросить" onPress={reset} />
          <Button
            title="Показать результаты"
            disabled={!!error}
            onPress={apply}
            style={sheet.apply}
          />
        </>
      }
    >
      <Text style={ui.label}>Поиск</Text>
      <TextInput
        {...input}
        accessibilityLabel="Поиск объявлений"
        placeholder="Найти товар или услугу"
        maxLength={120}
        returnKeyType="done"
        value={filters.query}
        onChangeText={(query) => change({ query })}
        style={ui.input}
      />
      <Choices
        title="Вид объявления"
        options={KINDS}
        value={kind}
        onChange={(next) => {
          // A category belongs to one kind, and the condition is offered for goods alone. Left in
          // place, they would go on filtering with no control on show to clear them. Pressing the
          // current kind again must not wipe them, hence the check.
          if (next !== kind) change({ kind: next, category: '', condition: '' });
        }}
      />
      {kind === 'all' ? null : (
        <Choices
          title="Категория"
          options={{ '': 'Все категории', ...textChoices(CATEGORIES[kind]) }}
          value={category}
          onChange={(next) => change({ category: next })}
        />
      )}
      {kind === 'goods' ? (
        <Choices
          title="Состояние товара"
          options={{ '': 'Любое', ...textChoices(CONDITIONS) }}
          value={condition}
          onChange={(next) => change({ condition: next })}
        />
      ) : null}
      <Text style={ui.label}>Город</Text>
      <View style={sheet.row}>
        <CityButton
          city={city}
          onPress={() => {
            // The keyboard may still be open from the query or a price field, and is put away
            // before the city search appears.
            Keyboard.dismiss();
            setSearchingCity(true);
          }}
        />
        {city ? (
          <IconButton icon="close" label="Убрать город" onPress={() => change({ city: '' })} />
        ) : null}
      </View>
      <Text style={ui.label}>Цена, ₽</Text>
      <View style={sheet.row}>
        <View style={sheet.bound}>
          <Text style={TYPE.caption}>От</Text>
          <TextInput
            {...price}
            accessibilityLabel="Минимальная цена в рублях"
            value={filters.minPrice}
            onChangeText={(minPrice) => change({ minPrice })}
            style={ui.input}
          />
        </View>
        <View style={sheet.bound}>
          <Text style={TYPE.caption}>До</Text>
          <TextInput
            {...price}
            accessibilityLabel="Максимальная цена в рублях"
            value={filters.maxPrice}
            onChangeText={(maxPrice) => change({ maxPrice })}
            style={ui.input}
          />
        </View>
      </View>
      <ErrorText text={error} />
      {isSearchingCity ? (
        <CitySearch
          initialQuery={city}
          onChoose={(next) => change({ city: next })}
          onClose={() => setSearchingCity(false)}
        />
      ) : null}
    </FilterSheet>
  );
}

function CityButton({ city, onPress }: { city: string; onPress: () => void }) {
  // The same words are shown and passed on to be spoken, so an empty city is announced as all
  // cities and not as nothing.
  const text = city || 'Все города';
  const spoken = useSpokenValue(text);
  return (
    <Tap
      accessibilityLabel="Выбрать город"
      {...spoken.props}
      onPress={onPress}
      style={[ui.locationButton, sheet.city]}
    >
      <Text numberOfLines={1} style={[TYPE.body, sheet.city]}>
        {text}
      </Text>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
      {spoken.text}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  city: { flex: 1, minWidth: 0 },
  bound: { flex: 1, minWidth: 0, gap: SPACE.xs },
  apply: { flexGrow: 1, flexBasis: 200 },
});
