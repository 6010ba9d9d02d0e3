/*
 * Edits a draft of the rider filters in a sheet and gives it back only when the user applies it.
 * The draft has two parts, the filter values and the chosen place with its scope, and the handlers
 * for the place change both together so that the text on the sheet agrees with what is applied.
 * Closing passes nothing on. Resetting changes the draft alone and leaves the sheet open, so it
 * too has to be applied.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { LocationField } from '@/components/search/LocationField';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Choice } from '@/components/ui/Choice';
import { FilterSheet } from '@/components/ui/FilterSheet';
import { ui } from '@/components/ui/filterStyles';
import { TARGET } from '@/components/ui/tokens';
import { DISCIPLINES, EXPERIENCE } from '@/lib/profile/riderLabels';
import type { PickedPlace } from '@/lib/search/pickedPlace';
import {
  directoryPlaceValue,
  EMPTY_RIDER_FILTERS,
  type PlaceScope,
} from '@/lib/social/directoryPages';
import type { RiderFilters } from '@/lib/social/riderApi';

/** A point on the map, and whether it stands for its town or its whole region. */
export interface PlaceChoice {
  /**
   * The filters hold only values derived from the place. The place itself is kept beside them so
   * that the scope can be switched without picking the point again.
   */
  place: PickedPlace;
  scope: PlaceScope;
}

interface RiderFilterSheetProps {
  filters: RiderFilters;
  /**
   * Null when no point is chosen. The filters may still name a region then, which is why the
   * action for all regions looks at the filters and not at this.
   */
  choice: PlaceChoice | null;
  onApply: (filters: RiderFilters, choice: PlaceChoice | null) => void;
  onClose: () => void;
}

export function RiderFilterSheet({ onApply, onClose, ...applied }: RiderFilterSheetProps) {
  // The applied values only seed the draft. If the props change while the sheet is open, the draft
  // stays as it is.
  const [filters, setFilters] = useState(applied.filters);
  const [choice, setChoice] = useState(applied.choice);

  // Sets the place and the filters derived from it in one go. For a point in a town with the scope
  // city, cityRegion becomes the region of that town. For the scope region it becomes undefined,
  // so a switch from town to region leaves no old value behind.
  const choosePlace = (place: PickedPlace, wanted: PlaceScope) => {
    // A point without a town can stand only for its region, so a wanted city turns into region
    // here. The scope wanted is often carried over from the point before, which may have had a
    // town.
    const scope = place.city ? wanted : 'region';
    setChoice({ place, scope });
    setFilters({
      ...filters,
      region: directoryPlaceValue(place, scope),
      cityRegion: scope === 'city' ? place.region : undefined,
    });
  };
  // Clears the place in both parts of the draft and keeps the discipline and the experience,
  // unlike the reset below.
  const forgetPlace = () => {
    setChoice(null);
    setFilters({ ...filters, region: '', cityRegion: undefined });
  };
  const reset = () => {
    setChoice(null);
    setFilters(EMPTY_RIDER_FILTERS);
  };

  // A newly picked point keeps the scope of the one before, or starts with the region if there was
  // none. The choice of the town is offered only where the point has one.
  return (
    <FilterSheet
      title="Фильтры"
      subtitle="Подберите свою компанию"
      closeLabel="Закрыть фильтры без изменений"
      onClose={onClose}
      footer={
        <>
          <Action title="Сбросить фильтры" onPress={reset} />
          <Button
            title="Показать райдеров"
            onPress={() => onApply(filters, choice)}
            style={sheet.apply}
          />
        </>
      }
    >
      <View style={sheet.place}>
        <Text accessibilityRole="header" style={[ui.label, sheet.heading]}>
          Место
        </Text>
        {filters.region ? <Action title="Все регионы" onPress={forgetPlace} /> : null}
      </View>
      <LocationField
        label="Где искать райдеров"
        description="Выберите точку на карте — город и регион определятся автоматически."
        allowArea
        value={choice?.place ?? null}
        region={filters.region}
        onChange={(place) => choosePlace(place, choice?.scope ?? 'region')}
      />
      {choice ? (
        <View accessibilityRole="radiogroup" accessibilityLabel="Место" style={ui.wrap}>
          {choice.place.city ? (
            <Choice
              label="В этом городе"
              selected={choice.scope === 'city'}
              onPress={() => choosePlace(choice.place, 'city')}
            />
          ) : null}
          <Choice
            label="Во всём регионе"
            selected={choice.scope === 'region'}
            onPress={() => choosePlace(choice.place, 'region')}
          />
        </View>
      ) : null}
      {choice ? (
        <Text style={ui.text}>
          {choice.scope === 'city'
            ? `Город: ${choice.place.city}`
            : `Регион: ${choice.place.region}`}
        </Text>
      ) : null}
      <Text style={ui.hint}>
        По месту, указанному в профиле. Точка задаёт город или регион, а не расстояние до райдера.
      </Text>
      <Choices
        title="Дисциплина"
        any="Любая"
        labels={DISCIPLINES}
        value={filters.discipline}
        onChange={(discipline) => setFilters({ ...filters, discipline })}
      />
      <Choices
        title="Опыт райдера"
        any="Любой"
        labels={EXPERIENCE}
        value={filters.experience}
        onChange={(experience) => setFilters({ ...filters, experience })}
      />
    </FilterSheet>
  );
}

interface ChoicesProps {
  title: string;
  /** The choice that filters nothing. */
  any: string;
  /**
   * Codes with their labels. The choices appear in the order of these entries.
   */
  labels: Record<string, string>;
  /**
   * The code of the selected choice, or an empty string when this filter is off.
   */
  value: string;
  onChange: (value: string) => void;
}

/**
 * Puts the choice for any value in front of the labelled ones, under an empty code. Two labels
 * thus make three choices, and an empty value selects the first. A value that is not among the
 * codes selects none of them.
 */
function Choices({ title, any, labels, value, onChange }: ChoicesProps) {
  return (
    <>
      <Text accessibilityRole="header" style={ui.label}>
        {title}
      </Text>
      <View accessibilityRole="radiogroup" accessibilityLabel={title} style={ui.wrap}>
        {[['', any] as const, ...Object.entries(labels)].map(([code, label]) => (
          <Choice
            key={code}
            label={label}
            selected={value === code}
            onPress={() => onChange(code)}
          />
        ))}
      </View>
    </>
  );
}

/**
 * The heading takes the free width and pushes the action to the far end. The least height keeps
 * the row from becoming lower than a touch target when the action is absent.
 */
const sheet = StyleSheet.create({
  place: { flexDirection: 'row', alignItems: 'center', minHeight: TARGET.least },
  heading: { flex: 1, marginTop: 0 },
  // Below the other one where both have no room in a row.
  apply: { flexGrow: 1, flexBasis: 220 },
});
