/*
 * Shows a day as a button and unfolds a calendar below it to change it. The value belongs to the
 * parent: a pressed day goes out through `onChange` and comes back as `value`, while only the open
 * state lives here.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { calendarParts } from '@/lib/time/calendar';

import { Button } from './Button';
import { ErrorText } from './ErrorText';
import { EventCalendar } from './EventCalendar';
import { SPACE, TYPE } from './tokens';

interface DateFieldProps {
  label: string;
  /** YYYY-MM-DD, or empty. */
  value: string;
  onChange: (day: string) => void;
  /** Stands in the field while it is empty. */
  placeholder?: string;
  error?: string | null;
  disabled?: boolean;
}

/** Noon in one fixed time zone: the same day everywhere. */
function dayText(day: string): string {
  // Parsing and formatting both use UTC, so 2028-02-29 reads as the 29th whatever zone the device
  // is in.
  return new Date(`${day}T12:00:00Z`).toLocaleDateString('ru-RU', {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    timeZone: 'UTC',
  });
}

/** A day, picked from a month that unfolds below the field. */
export function DateField({
  label,
  value,
  onChange,
  placeholder = 'Выбрать дату',
  error,
  disabled = false,
}: DateFieldProps) {
  const [open, setOpen] = useState(false);
  // Text that gives no calendar parts is treated like an empty field, so neither the formatter nor
  // the calendar gets an invalid date.
  const day = calendarParts(value) ? value : null;
  const shown = day ? dayText(day) : placeholder;
  return (
    <View style={sheet.field}>
      <Text style={TYPE.caption}>{label}</Text>
      <Button
        title={shown}
        accessibilityLabel={label}
        hint={shown}
        icon="calendar"
        kind="secondary"
        expanded={open}
        disabled={disabled}
        onPress={() => setOpen(!open)}
      />
      {open && !disabled ? (
        <EventCalendar
          value={day}
          onChange={(next) => {
            onChange(next);
            // Closing unmounts the calendar, so the next opening starts again on the month of the
            // chosen day.
            setOpen(false);
          }}
        />
      ) : null}
      <ErrorText small text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({ field: { gap: SPACE.xs } });
