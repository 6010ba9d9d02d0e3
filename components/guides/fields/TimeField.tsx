/*
 * Lets the user pick a time of day from two scrolling columns in a sheet. `TimeField` shows the
 * value and opens `TimePicker`, which edits a draft of its own in `hour` and `minute`. The draft
 * reaches `onChange` only through the confirming button; cancelling or closing drops it.
 */
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Choice } from '@/components/ui/Choice';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SelectField } from '@/components/ui/SelectField';
import { Sheet } from '@/components/ui/Sheet';
import { SPACE, TYPE } from '@/components/ui/tokens';

interface TimeFieldProps {
  label: string;
  /** HH:MM by the clocks of the trip, or empty. */
  value: string;
  onChange: (time: string) => void;
  disabled?: boolean;
}

/**
 * Counts from zero with two digits, so `numbers(24)` runs from `00` to `23`. The padding has to
 * match the format of the value, because entries are compared with it as strings.
 */
const numbers = (count: number) =>
  Array.from({ length: count }, (_, number) => String(number).padStart(2, '0'));
const HOURS = numbers(24);
const MINUTES = numbers(60);

export function TimeField({ label, value, onChange, disabled = false }: TimeFieldProps) {
  // Opening the picker changes nothing in the form. A value that isn't two digits, a colon and two
  // digits, such as an empty one or `9:30`, makes the picker start at `09:00`, but the field keeps
  // its own value until the user confirms.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <SelectField
        label={label}
        accessibilityLabel={label}
        value={value}
        placeholder="Выбрать время"
        disabled={disabled}
        onPress={() => setOpen(true)}
      />
      <OverlayPresence>
        {isOpen ? (
          <TimePicker
            label={label}
            value={/^\d{2}:\d{2}$/.test(value) ? value : '09:00'}
            onChange={onChange}
            onClose={() => setOpen(false)}
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}

interface TimePickerProps extends Pick<TimeFieldProps, 'label' | 'value' | 'onChange'> {
  onClose: () => void;
}

function TimePicker({ label, value, onChange, onClose }: TimePickerProps) {
  // Both parts are read once, on mount, and rely on the shape that `TimeField` has checked:
  // `07:45` gives `07` and, from index 3 on, `45`. A later change of `value` doesn't touch the
  // draft.
  const [hour, setHour] = useState(value.slice(0, 2));
  const [minute, setMinute] = useState(value.slice(3));
  const time = `${hour}:${minute}`;
  return (
    <Sheet
      title={label}
      subtitle={`Местное время поездки · ${time}`}
      scroll={false}
      onClose={onClose}
      footer={
        <>
          <Action title="Отмена" onPress={onClose} />
          <Button
            title={`Выбрать ${time}`}
            style={sheet.choose}
            onPress={() => {
              // The time goes out before the sheet closes, since `onClose` by itself means
              // cancelling.
              onChange(time);
              onClose();
            }}
          />
        </>
      }
    >
      <View style={sheet.columns}>
        <Column title="Час" entries={HOURS} value={hour} onChange={setHour} />
        <Column title="Минута" entries={MINUTES} value={minute} onChange={setMinute} />
      </View>
    </Sheet>
  );
}

interface ColumnProps {
  title: string;
  entries: readonly string[];
  /**
   * Has to equal one of `entries`, or no row is marked.
   */
  value: string;
  onChange: (entry: string) => void;
}

function Column({ title, entries, value, onChange }: ColumnProps) {
  const list = useRef<ScrollView>(null);
  /** Comes into sight when the column opens. */
  const [first] = useState(value);
  return (
    <View style={sheet.column}>
      <Text style={TYPE.strong}>{title}</Text>
      <ScrollView ref={list} style={sheet.list} contentContainerStyle={sheet.entries}>
        {entries.map((entry) => (
          <View
            key={entry}
            onLayout={({ nativeEvent: { layout } }) => {
              // A row's position is known only after its layout, so the scroll waits for it. Each
              // row reports its layout, but just the one with the opening value scrolls. `first`
              // never changes, so a tap on another entry doesn't make the list jump to it.
              if (entry === first) list.current?.scrollTo({ y: layout.y, animated: false });
            }}
          >
            <Choice
              label={entry}
              accessibilityLabel={`${title}: ${entry}`}
              selected={entry === value}
              onPress={() => onChange(entry)}
            />
          </View>
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * The list has a fixed height because the sheet's own scrolling is switched off and each column
 * scrolls by itself.
 */
const sheet = StyleSheet.create({
  columns: { flexDirection: 'row', gap: SPACE.l, paddingHorizontal: SPACE.l },
  column: { flex: 1, gap: SPACE.s },
  list: { height: 280 },
  entries: { gap: SPACE.s, paddingBottom: SPACE.l },
  choose: { flexGrow: 1, flexBasis: 200 },
});
