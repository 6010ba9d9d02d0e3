import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { EventCalendar } from '@/components/ui/EventCalendar';
import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { calendarParts } from '@/lib/time/calendar';

interface GarageDateFieldProps {
  label: string;
  /** YYYY-MM-DD, or empty. */
  value: string;
  onChange: (date: string) => void;
  /** Without a date the deadline follows from the history. */
  optional?: boolean;
}

const FROM_HISTORY = 'Рассчитать по истории';

/** Noon in one fixed time zone: the same day everywhere. */
function dayText(date: string): string {
  return new Date(`${date}T12:00:00Z`).toLocaleDateString('ru-RU', {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    timeZone: 'UTC',
  });
}

export function GarageDateField({
  label,
  value,
  onChange,
  optional = false,
}: GarageDateFieldProps) {
  const [open, setOpen] = useState(false);
  const date = calendarParts(value) ? value : null;
  const shown = date ? dayText(date) : optional ? FROM_HISTORY : 'Выбрать дату';
  const change = (next: string) => {
    onChange(next);
    setOpen(false);
  };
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
        onPress={() => setOpen(!open)}
      />
      {open ? <EventCalendar value={date} onChange={change} /> : null}
      {optional && value ? <Action title={FROM_HISTORY} onPress={() => change('')} /> : null}
    </View>
  );
}

const sheet = StyleSheet.create({ field: { gap: SPACE.xs } });
