import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { SwitchRow } from '@/components/ui/SwitchRow';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { GarageEvent, GarageEventInput } from '@/lib/garage/garageEvents';
import { parseHoursInput } from '@/lib/garage/hours';
import type { GarageProjection } from '@/lib/garage/projection';
import { serverTime } from '@/lib/time/serverTime';

import { numberValue, shownHours } from './formValues';
import { GarageButton } from './GarageButton';
import { GarageChip } from './GarageChip';
import { GarageField } from './GarageField';
import { GarageModal } from './GarageModal';
import { garageStyles } from './garageStyles';
import { hoursText } from './garageTexts';
import { useSave } from './useSave';

interface HoursFormProps {
  motorcycleId: string;
  snapshot: GarageProjection;
  /** The motorcycle's own events. */
  events: readonly GarageEvent[];
  onClose: () => void;
}

const READING_HELP =
  'Введите текущее показание физического счётчика. Уже учтённые заезды входят в это показание и не прибавятся повторно.';
const ADDED_HELP =
  'Время работы двигателя без записи заезда: например, прогрев или поездка с выключенным приложением.';

/** Engine hours by hand: what the counter shows, or time that no ride has recorded. */
export function HoursForm({ motorcycleId, snapshot, events, onClose }: HoursFormProps) {
  const { busy, save } = useSave(motorcycleId, onClose);
  const [isReading, setReading] = useState(true);
  const [hours, setHours] = useState('');
  const [note, setNote] = useState('');
  const [confirmed, setConfirmed] = useState(false);

  const current = shownHours(snapshot.hours.value);
  const typed = shownHours(parseHoursInput(hours));
  const isDecrease = isReading && typed !== null && current !== null && typed < current;

  const changeHours = (text: string) => {
    setHours(text);
    setConfirmed(false);
  };
  const changeMode = (reading: boolean) => {
    setReading(reading);
    changeHours('');
  };

  const build = (): GarageEventInput[] => {
    const value = numberValue(hours);
    const now = new Date(serverTime()).toISOString();
    if (!isReading) {
      if (value === 0) throw new Error('Добавляемое время должно быть больше нуля.');
      const payload = { hours: value, endedAt: now, source: 'manual', sessionId: null } as const;
      return [{ kind: 'usage', payload }];
    }
    if (isDecrease && !(confirmed && note.trim())) {
      throw new Error('Укажите причину и подтвердите уменьшение показания.');
    }
    // All engine time that is known by now is inside what the counter shows.
    const coveredUsageIds = events.filter(({ kind }) => kind === 'usage').map(({ id }) => id);
    const payload = { hours: value, observedAt: now, coveredUsageIds, note: note.trim() };
    return [{ kind: 'reading', payload }];
  };

  return (
    <GarageModal title="Моточасы" busy={busy} onClose={onClose}>
      <View accessibilityRole="radiogroup" style={garageStyles.row}>
        <GarageChip title="Сверить счётчик" selected={isReading} onPress={() => changeMode(true)} />
        <GarageChip
          title="Добавить время"
          selected={!isReading}
          onPress={() => changeMode(false)}
        />
      </View>
      <Text style={TYPE.caption}>{isReading ? READING_HELP : ADDED_HELP}</Text>
      <GarageField
        numeric
        label={isReading ? 'На счётчике, мч' : 'Добавить, мч'}
        placeholder={isReading ? hoursText(current) : '0,5'}
        value={hours}
        onChangeText={changeHours}
      />
      {isReading ? (
        <GarageField
          multiline
          label={isDecrease ? 'Причина уменьшения (обязательно)' : 'Заметка (необязательно)'}
          value={note}
          onChangeText={setNote}
        />
      ) : null}
      {isDecrease ? (
        <View style={sheet.decrease}>
          <Text style={TYPE.body}>
            Новое значение меньше текущих {hoursText(current)} мч. Сроки будут пересчитаны.
          </Text>
          <SwitchRow
            title="Подтверждаю уменьшение"
            accessibilityLabel="Подтверждаю уменьшение счётчика"
            value={confirmed}
            onChange={setConfirmed}
          />
        </View>
      ) : null}
      <GarageButton
        title={busy ? 'Сохранение…' : isReading ? 'Сохранить показание' : 'Добавить время'}
        busy={busy}
        onPress={() => void save(build)}
      />
    </GarageModal>
  );
}

const sheet = StyleSheet.create({
  decrease: {
    gap: SPACE.s,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.warning,
  },
});
