/*
 * Collects the title, start, end and time zone of the event. The answers live in the form's draft;
 * what is kept here is which calendar is open and whether the zone list is unfolded. Picking a
 * date or zone writes it to the draft and folds the picker away, while times are passed on as they
 * are typed.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { EVENT_TIMEZONES } from '@/lib/events/eventZone';

import { ChoiceGroup } from './ChoiceGroup';
import { FormField } from './FormField';
import { TimeRow } from './TimeRow';
import type { EventFormState } from './useEventForm';

/**
 * Zone id to label, used both as the options and to look up the current label. A draft whose zone
 * isn't in the list shows its raw id instead.
 */
const ZONES = Object.fromEntries(EVENT_TIMEZONES.map(({ zone, label }) => [zone, label]));

/** What it is called, and when it begins and ends. */
export function TimeSection({ form }: { form: EventFormState }) {
  // Some messages come under names other than the draft fields edited here: starts_at covers the
  // date and time of the start together, and duration_minutes those of the end.
  const { draft, errors, disabled, field } = form;
  // One value for both rows, so opening one calendar closes the other.
  const [calendar, setCalendar] = useState<'start' | 'end' | null>(null);
  const [isZoneOpen, setIsZoneOpen] = useState(false);
  // With 'start' open, toggle('end') switches to 'end', and toggle('start') gives null, which
  // closes it.
  const toggle = (which: 'start' | 'end') => setCalendar(calendar === which ? null : which);
  return (
    <>
      <FormField
        form={form}
        name="title"
        label="Название выезда"
        hint="Например, «Эндуро по лесу в субботу»"
        maxLength={120}
      />
      <TimeRow
        label="Начало"
        dateLabel="Выбрать дату выезда"
        timeLabel="Время начала"
        date={draft.date}
        time={draft.time}
        error={errors.starts_at}
        disabled={disabled}
        isOpen={calendar === 'start'}
        onToggle={() => toggle('start')}
        onDate={(date) => {
          field('date', date);
          // A picked day finishes the choice; without this the calendar would stay open until a
          // date button is pressed.
          setCalendar(null);
        }}
        onTime={(time) => field('time', time)}
      />
      <TimeRow
        label="Окончание"
        dateLabel="Выбрать дату окончания"
        timeLabel="Время окончания"
        date={draft.endDate}
        time={draft.endTime}
        error={errors.duration_minutes}
        disabled={disabled}
        isOpen={calendar === 'end'}
        onToggle={() => toggle('end')}
        onDate={(date) => {
          field('endDate', date);
          setCalendar(null);
        }}
        onTime={(time) => field('endTime', time)}
      />
      <View>
        <Tap
          accessibilityState={{ expanded: isZoneOpen }}
          aria-expanded={isZoneOpen}
          disabled={disabled}
          onPress={() => setIsZoneOpen(!isZoneOpen)}
          style={sheet.zone}
        >
          <Text style={sheet.zoneText}>
            Местное время · {ZONES[draft.timezone] ?? draft.timezone}
          </Text>
          <Text style={sheet.link}>Изменить</Text>
        </Tap>
        {isZoneOpen ? (
          <ChoiceGroup
            options={ZONES}
            isSelected={(zone) => zone === draft.timezone}
            disabled={disabled}
            onPress={(zone) => {
              field('timezone', zone);
              setIsZoneOpen(false);
            }}
          />
        ) : null}
        <ErrorText small text={errors.timezone} />
      </View>
    </>
  );
}

const sheet = StyleSheet.create({
  zone: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: SPACE.m,
  },
  zoneText: { ...TYPE.body, color: COLORS.textSecondary, flexShrink: 1 },
  link: { ...TYPE.strong, color: COLORS.accent },
});
