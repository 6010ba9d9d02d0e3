import { useState, type ReactNode } from 'react';
import { Text, View } from 'react-native';

import { EventCalendar } from '@/components/ui/EventCalendar';
import { Button } from '@/components/ui/Button';
import { Choice } from '@/components/ui/Choice';
import { ui } from '@/components/ui/filterStyles';
import { discoveryValidation, periodLabels } from '@/lib/events/discoveryFilters';
import {
  activeIntentFilters,
  defaultIntentFilters,
  intentEventFilters,
  MAP_MODES,
  mapContext,
  patchIntentFilters,
  showsEvents,
  type IntentFilters,
  type MapIntent,
} from '@/lib/map/mapIntent';
import { PLACE_CATEGORIES, PLACE_FILTERS } from '@/lib/places/place';

import { MapSheet } from './MapSheet';

const KINDS = { all: 'Все события', race: 'Гонки', ride: 'Выезды' } as const;
const PERIODS = ['upcoming', 'today', 'tomorrow', 'weekend', 'dates'] as const;
const DISCIPLINES = { all: 'Любая', mx: 'Мотокросс', enduro: 'Эндуро' } as const;
const PLACE_TYPES = Object.fromEntries(
  PLACE_FILTERS.map((key) => [key, key === 'all' ? 'Все типы' : PLACE_CATEGORIES[key].shortLabel]),
) as Record<IntentFilters['placeType'], string>;
const PERIOD_CHOICES = Object.fromEntries(PERIODS.map((key) => [key, periodLabels[key]])) as Record<
  IntentFilters['period'],
  string
>;

interface IntentSheetProps {
  intent: MapIntent;
  onApply: (intent: MapIntent) => void;
  onClose: () => void;
}

/** The filters of what the map shows now. Nothing changes there until the rider applies them. */
export function IntentSheet({ intent, onApply, onClose }: IntentSheetProps) {
  const [draft, setDraft] = useState(intent);
  const [picked, setPicked] = useState<'from' | 'to'>('from');
  const context = mapContext(draft);
  const filters = activeIntentFilters(draft);
  const isOfEvents = showsEvents(context);
  const problem = isOfEvents ? discoveryValidation(intentEventFilters(filters)) : null;
  const change = (patch: Partial<IntentFilters>) => setDraft(patchIntentFilters(draft, patch));

  const reset = () => {
    change({ ...defaultIntentFilters(), query: filters.query, from: undefined, to: undefined });
    setPicked('from');
  };
  const pickDay = (day: string) => {
    change(picked === 'from' ? { from: day, to: undefined } : { to: day });
    setPicked('to');
  };

  return (
    <MapSheet
      title={`Фильтры · ${MAP_MODES.find(({ key }) => key === draft.mode)?.label}`}
      closeLabel="Отменить изменения фильтров"
      backdropLabel="Закрыть панель без изменений"
      onClose={onClose}
      footer={
        <>
          <Button
            kind="secondary"
            title="Сбросить"
            accessibilityLabel="Сбросить фильтры карты"
            onPress={reset}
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
      {isOfEvents ? (
        <>
          <Choices
            title="Тип события"
            options={KINDS}
            value={filters.kind}
            onChange={(kind) => change({ kind })}
          />
          <Choices
            title="Когда"
            options={PERIOD_CHOICES}
            value={filters.period}
            onChange={(period) => change({ period })}
          >
            {filters.period === 'dates' ? (
              <>
                <View accessibilityRole="radiogroup" style={ui.wrap}>
                  <Choice
                    label={`С: ${filters.from ?? 'выбрать'}`}
                    selected={picked === 'from'}
                    onPress={() => setPicked('from')}
                  />
                  <Choice
                    label={`По: ${filters.to ?? filters.from ?? 'выбрать'}`}
                    selected={picked === 'to'}
                    onPress={() => setPicked('to')}
                  />
                </View>
                <EventCalendar value={filters[picked]} onChange={pickDay} />
              </>
            ) : null}
          </Choices>
          <Text style={ui.hint}>На карте — только предстоящие и текущие события.</Text>
        </>
      ) : null}
      {context === 'places' || context === 'savedPlaces' ? (
        <Choices
          title="Тип места"
          options={PLACE_TYPES}
          value={filters.placeType}
          onChange={(placeType) => change({ placeType })}
        />
      ) : null}
      <Choices
        title={isOfEvents ? 'Дисциплина' : 'Дисциплина трасс'}
        options={DISCIPLINES}
        value={filters.discipline}
        onChange={(discipline) => change({ discipline })}
      />
      {isOfEvents ? null : (
        <Text style={ui.hint}>Школы, сервисы и магазины не разделяются по дисциплине.</Text>
      )}
      {problem ? (
        <Text role="alert" accessibilityLiveRegion="polite" style={ui.error}>
          {problem}
        </Text>
      ) : null}
    </MapSheet>
  );
}

interface ChoicesProps<Key extends string> {
  title: string;
  options: Readonly<Record<Key, string>>;
  value: Key;
  onChange: (key: Key) => void;
  children?: ReactNode;
}

function Choices<Key extends string>({
  title,
  options,
  value,
  onChange,
  children,
}: ChoicesProps<Key>) {
  return (
    <>
      <Text style={ui.label}>{title}</Text>
      <View accessibilityRole="radiogroup" accessibilityLabel={title} style={ui.wrap}>
        {(Object.keys(options) as Key[]).map((key) => (
          <Choice
            key={key}
            label={options[key]}
            selected={key === value}
            onPress={() => onChange(key)}
          />
        ))}
      </View>
      {children}
    </>
  );
}
