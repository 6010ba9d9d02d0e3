import { useState } from 'react';
import { Text, View } from 'react-native';

import { SwitchRow } from '@/components/ui/SwitchRow';
import { TYPE } from '@/components/ui/tokens';
import type { GarageEventInput, MaintenanceTask } from '@/lib/garage/garageEvents';
import { randomUuid } from '@/lib/platform/crypto';

import { dateValue, inputText, numberValue } from './formValues';
import { GarageButton } from './GarageButton';
import { GarageChip } from './GarageChip';
import { GarageDateField } from './GarageDateField';
import { GarageField } from './GarageField';
import { GarageModal } from './GarageModal';
import { garageStyles } from './garageStyles';
import { useSave } from './useSave';

interface TaskFormProps {
  motorcycleId: string;
  /** The task to change; without one the rider adds an own task. */
  task?: MaintenanceTask;
  onClose: () => void;
}

const MOST_MONTHS = 1200;

const NEW_TASK: MaintenanceTask = {
  id: '',
  title: '',
  interval: 10,
  unit: 'hours',
  enabled: true,
  source: 'custom',
  customInterval: true,
  baselineHours: null,
  baselineDate: null,
  dueHoursOverride: null,
  dueDateOverride: null,
};

/** How often one task comes round, and when next. */
export function TaskForm({ motorcycleId, task, onClose }: TaskFormProps) {
  const { busy, save } = useSave(motorcycleId, onClose);
  const [before] = useState(() => task ?? { ...NEW_TASK, id: randomUuid() });
  const [title, setTitle] = useState(before.title);
  const [intervalText, setIntervalText] = useState(inputText(before.interval));
  const [unit, setUnit] = useState(before.unit);
  const [enabled, setEnabled] = useState(before.enabled);
  const [next, setNext] = useState(
    before.unit === 'months' ? (before.dueDateOverride ?? '') : inputText(before.dueHoursOverride),
  );
  const byHours = unit === 'hours';

  const changeUnit = (chosen: MaintenanceTask['unit']) => {
    setUnit(chosen);
    setNext('');
  };

  const build = (): GarageEventInput[] => {
    const every = numberValue(intervalText, 'Интервал');
    const isPossible = every > 0 && (byHours || (Number.isInteger(every) && every <= MOST_MONTHS));
    if (!title.trim() || !isPossible) {
      throw new Error('Укажите название и положительный интервал. Месяцы — целое число до 1200.');
    }
    const hasNext = next.trim() !== '';
    const payload: MaintenanceTask = {
      ...before,
      title: title.trim(),
      interval: every,
      unit,
      enabled,
      customInterval: before.customInterval || every !== before.interval || unit !== before.unit,
      dueHoursOverride: byHours && hasNext ? numberValue(next) : null,
      dueDateOverride: !byHours && hasNext ? dateValue(next) : null,
    };
    return [{ kind: 'task', payload }];
  };

  return (
    <GarageModal title={task ? 'Настроить работу' : 'Своя работа'} busy={busy} onClose={onClose}>
      <GarageField label="Название работы" value={title} onChangeText={setTitle} />
      <View accessibilityRole="radiogroup" style={garageStyles.row}>
        <GarageChip title="Моточасы" selected={byHours} onPress={() => changeUnit('hours')} />
        <GarageChip title="Месяцы" selected={!byHours} onPress={() => changeUnit('months')} />
      </View>
      <GarageField
        numeric
        label={byHours ? 'Повторять каждые, мч' : 'Повторять каждые, месяцев'}
        value={intervalText}
        onChangeText={setIntervalText}
      />
      {byHours ? (
        <GarageField
          numeric
          label="Ближайший срок, мч (необязательно)"
          placeholder="Рассчитать по истории"
          value={next}
          onChangeText={setNext}
        />
      ) : (
        <GarageDateField
          optional
          label="Ближайшая дата (необязательно)"
          value={next}
          onChange={setNext}
        />
      )}
      <Text style={TYPE.caption}>
        Ручной срок действует до следующего обслуживания. Если история неизвестна, задайте срок сами
        или отметьте последнее обслуживание.
      </Text>
      <SwitchRow title="Работа включена" value={enabled} onChange={setEnabled} />
      <GarageButton
        title={busy ? 'Сохранение…' : 'Сохранить работу'}
        busy={busy}
        onPress={() => void save(build)}
      />
    </GarageModal>
  );
}
