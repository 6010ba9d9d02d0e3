import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { Choice } from '@/components/ui/Choice';
import { ui } from '@/components/ui/filterStyles';
import { SPACE } from '@/components/ui/tokens';
import { MAP_MODES, type MapIntent } from '@/lib/map/mapIntent';

import { MapSheet } from './MapSheet';

const SAVED_KINDS = [
  { key: 'events', label: 'События', name: 'Сохранённые события' },
  { key: 'places', label: 'Места', name: 'Сохранённые места' },
] as const;

interface ModeSheetProps {
  intent: MapIntent;
  onChoose: (intent: MapIntent) => void;
  onClose: () => void;
}

/** What the map is to show. */
export function ModeSheet({ intent, onChoose, onClose }: ModeSheetProps) {
  const [choosesSaved, setChoosesSaved] = useState(intent.mode === 'saved');
  return (
    <MapSheet
      title="Что ищем?"
      closeLabel="Закрыть выбор режима"
      backdropLabel="Закрыть панель без изменений"
      maxHeight={100}
      onClose={onClose}
    >
      <View accessibilityRole="radiogroup" style={ui.wrap}>
        {MAP_MODES.map(({ key, label }) => (
          <Choice
            key={key}
            label={label}
            selected={key === 'saved' ? choosesSaved : !choosesSaved && key === intent.mode}
            onPress={() =>
              key === 'saved' ? setChoosesSaved(true) : onChoose({ ...intent, mode: key })
            }
          />
        ))}
      </View>
      {choosesSaved ? (
        <View accessibilityRole="radiogroup" style={[ui.wrap, sheet.saved]}>
          {SAVED_KINDS.map(({ key, label, name }) => (
            <Choice
              key={key}
              label={label}
              accessibilityLabel={name}
              selected={intent.mode === 'saved' && key === intent.savedKind}
              onPress={() => onChoose({ ...intent, mode: 'saved', savedKind: key })}
            />
          ))}
        </View>
      ) : null}
    </MapSheet>
  );
}

const sheet = StyleSheet.create({ saved: { paddingLeft: SPACE.l } });
