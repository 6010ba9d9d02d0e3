import { useState, type ComponentType } from 'react';
import { Text } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ui } from '@/components/ui/filterStyles';
import { discoveryValidation } from '@/lib/events/discoveryFilters';
import {
  activeIntentFilters,
  defaultIntentFilters,
  intentEventFilters,
  MAP_MODES,
  mapContext,
  patchIntentFilters,
  showsEvents,
  type IntentFilters,
  type MapContext,
  type MapIntent,
} from '@/lib/map/mapIntent';

import type { FilterProps } from './filters/filterProps';
import { EventFilters } from './filters/EventFilters';
import { PeopleFilters } from './filters/PeopleFilters';
import { PlaceFilters } from './filters/PlaceFilters';
import { MapSheet } from './MapSheet';

const FILTERS: Readonly<Record<MapContext, ComponentType<FilterProps>>> = {
  events: EventFilters,
  savedEvents: EventFilters,
  places: PlaceFilters,
  savedPlaces: PlaceFilters,
  people: PeopleFilters,
};

interface IntentSheetProps {
  intent: MapIntent;
  onApply: (intent: MapIntent) => void;
  onClose: () => void;
}

/** The filters of what the map shows now. Nothing changes there until the rider applies them. */
export function IntentSheet({ intent, onApply, onClose }: IntentSheetProps) {
  const [draft, setDraft] = useState(intent);
  const [resets, setResets] = useState(0);
  const context = mapContext(draft);
  const filters = activeIntentFilters(draft);
  const Filters = FILTERS[context];
  const problem = showsEvents(context) ? discoveryValidation(intentEventFilters(filters)) : null;
  const change = (patch: Partial<IntentFilters>) => setDraft(patchIntentFilters(draft, patch));

  return (
    <MapSheet
      title={`Фильтры · ${MAP_MODES.find(({ key }) => key === draft.mode)?.label}`}
      closeLabel="Отменить изменения фильтров"
      backdropLabel="Закрыть панель без изменений"
      maxHeight={100}
      onClose={onClose}
      footer={
        <>
          <Button
            kind="secondary"
            title="Сбросить"
            accessibilityLabel="Сбросить фильтры карты"
            onPress={() => {
              const { query } = filters;
              change({ ...defaultIntentFilters(), query, from: undefined, to: undefined });
              setResets(resets + 1);
            }}
            style={{ flexGrow: 1 }}
          />
          <Button
            title="Показать на карте"
            accessibilityLabel="Применить фильтры карты"
            disabled={problem !== null}
            onPress={() => onApply(draft)}
            style={{ flexGrow: 1 }}
          />
        </>
      }
    >
      <Filters key={resets} filters={filters} onChange={change} />
      {problem ? (
        <Text role="alert" accessibilityLiveRegion="polite" style={ui.error}>
          {problem}
        </Text>
      ) : null}
    </MapSheet>
  );
}
