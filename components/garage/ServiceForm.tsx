/*
 * Records finished maintenance work, corrects an earlier record or voids it. The fields start from
 * the record, or from today's date and the motorcycle's current hours, and stay in local state
 * until the rider saves. Saving passes `build` to useSave, which gets the events to store from it;
 * the voiding path has its own useSave and asks for confirmation first. All of these events refer
 * to the same record id, which is fixed when the form opens.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { GarageEventInput } from '@/lib/garage/garageEvents';
import { parseHoursInput } from '@/lib/garage/hours';
import type { GarageProjection, ServiceRecord } from '@/lib/garage/projection';
import { showAlert } from '@/lib/platform/alerts';
import { randomUuid } from '@/lib/platform/crypto';
import { localDate } from '@/lib/time/calendar';
import { useNow } from '@/lib/time/useNow';

import { dateValue, inputText, numberValue, shownHours } from './formValues';
import { GarageButton } from './GarageButton';
import { GarageChip } from './GarageChip';
import { GarageDateField } from './GarageDateField';
import { GarageField } from './GarageField';
import { GarageModal } from './GarageModal';
import { hoursText } from './garageTexts';
import { useSave } from './useSave';

interface ServiceFormProps {
  motorcycleId: string;
  /**
   * Supplies the tasks to choose from and the current hours that the entered value is compared
   * with.
   */
  snapshot: GarageProjection;
  /**
   * Tasks ticked in advance for a new record; a record being corrected brings its own.
   */
  initialTaskIds?: readonly string[];
  /** The record to correct. */
  record?: ServiceRecord;
  onClose: () => void;
  onSaved?: (recordId: string) => void;
}

/** Work that was done on the motorcycle, new or corrected. */
export function ServiceForm({
  motorcycleId,
  snapshot,
  initialTaskIds = [],
  record,
  onClose,
  onSaved,
}: ServiceFormProps) {
  // Stays the same for a second attempt, so that one service never becomes two.
  const [recordId] = useState(() => record?.id ?? randomUuid());
  // The caller gets the id before the form closes, for a new record and a corrected one alike.
  const { busy, save } = useSave(motorcycleId, () => {
    onSaved?.(recordId);
    onClose();
  });
  // Kept apart from the other save, so that voiding closes the form without reporting a saved
  // record.
  const { save: saveVoid } = useSave(motorcycleId, onClose);
  const [taskIds, setTaskIds] = useState(record?.taskIds ?? initialTaskIds);
  // Stays undefined until the rider picks a date. Until then a new record follows today's date,
  // even if the form is open past midnight.
  const [chosenDate, setDate] = useState(record?.date);
  const present = localDate(useNow('day'));
  const date = chosenDate ?? present;
  // A correction starts from the hours of its record, even when those are null; putting in the
  // current hours would quietly change an old service.
  const [hours, setHours] = useState(
    inputText(record ? record.hours : shownHours(snapshot.hours.value)),
  );
  const [note, setNote] = useState(record?.note ?? '');
  const current = shownHours(snapshot.hours.value);
  // With 120 current hours an entry of 135 brings up the warning and 120 doesn't. An entry that
  // can't be parsed counts as 0, and without current hours there is nothing to compare. The
  // warning doesn't block saving.
  const isAhead = current !== null && (parseHoursInput(hours) ?? 0) > current;

  // Adds a task at the end or takes it out, always as a new array, so React notices the change.
  const toggle = (id: string) =>
    setTaskIds(taskIds.includes(id) ? taskIds.filter((one) => one !== id) : [...taskIds, id]);

  // Runs when the rider saves, so it reads the fields as they are then. A bad date throws before
  // any event is made. New and corrected records give the same kind of event, told apart only by
  // whether the id was already in use.
  const build = (): GarageEventInput[] => {
    const done = dateValue(date);
    // Today is accepted; only a later date is refused.
    if (done > present) {
      throw new Error('Дата выполненного обслуживания не может быть в будущем.');
    }
    // Blank hours are stored as null, meaning unknown, and not as 0, which would be a real
    // reading.
    const payload = {
      recordId,
      taskIds: [...taskIds],
      date: done,
      hours: hours.trim() ? numberValue(hours) : null,
      note: note.trim(),
    };
    return [{ kind: 'service', payload }];
  };

  // Voiding adds an event that names the record instead of deleting it, which is why the text can
  // promise that it stays in the history.
  const askToVoid = () =>
    showAlert(
      'Отменить обслуживание?',
      'Сроки вернутся к предыдущей действительной записи. Отмена останется в истории.',
      [
        { text: 'Оставить', style: 'cancel' },
        {
          text: 'Отменить запись',
          style: 'destructive',
          onPress: () => void saveVoid(() => [{ kind: 'service_void', payload: { recordId } }]),
        },
      ],
    );

  // Disabled tasks are hidden unless they are selected, so correcting an old record still shows
  // work that has since been switched off. Saving needs at least one selected task, and the button
  // for voiding appears only when there is a record to void.
  return (
    <GarageModal
      title={record ? 'Исправить обслуживание' : 'Что обслужено?'}
      busy={busy}
      onClose={onClose}
    >
      <Text style={TYPE.caption}>
        Выберите выполненные работы. Новые сроки считаются от фактической даты и моточасов
        обслуживания.
      </Text>
      <View style={sheet.tasks}>
        {snapshot.tasks
          .filter(({ id, enabled }) => enabled || taskIds.includes(id))
          .map(({ id, title }) => {
            const selected = taskIds.includes(id);
            return (
              <GarageChip
                key={id}
                many
                title={selected ? `✓ ${title}` : title}
                selected={selected}
                onPress={() => toggle(id)}
              />
            );
          })}
      </View>
      <GarageDateField label="Дата обслуживания" value={date} onChange={setDate} />
      <GarageField
        numeric
        label="Моточасы при обслуживании (если известны)"
        placeholder="Неизвестно"
        value={hours}
        onChangeText={setHours}
      />
      <ErrorText
        tone="warning"
        text={
          isAhead
            ? `Больше текущих ${hoursText(current)} мч: новый срок отсчитаем от этого значения. Если оно верно, сверьте и счётчик.`
            : ''
        }
      />
      <GarageField multiline label="Заметка (необязательно)" value={note} onChangeText={setNote} />
      <GarageButton
        title={busy ? 'Сохранение…' : record ? 'Сохранить исправление' : 'Обслужено'}
        busy={busy}
        disabled={taskIds.length === 0}
        onPress={() => void save(build)}
      />
      {record ? (
        <GarageButton title="Отменить эту запись" secondary disabled={busy} onPress={askToVoid} />
      ) : null}
    </GarageModal>
  );
}

const sheet = StyleSheet.create({ tasks: { gap: SPACE.s } });
