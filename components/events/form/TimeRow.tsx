/*
 * Shows a date button that unfolds a calendar, and a text input for the time. Date, time and the
 * open state come from the parent, and changes go out through callbacks. Typed time passes two
 * stages, a filter on each change and padding on blur.
 */
import { useState } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { EventCalendar } from '@/components/ui/EventCalendar';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { INPUT, OPACITY, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { unbroken } from '@/components/ui/unbroken';
import { COLORS } from '@/lib/config/palette';

interface TimeRowProps {
  label: string;
  dateLabel: string;
  timeLabel: string;
  /** YYYY-MM-DD and HH:MM. */
  date: string;
  /**
   * May be unfinished while the rider types, such as '7:' or an empty string.
   */
  time: string;
  error?: string;
  disabled: boolean;
  /**
   * Held by the parent, which lets it keep one calendar open among several rows.
   */
  isOpen: boolean;
  onToggle: () => void;
  onDate: (date: string) => void;
  onTime: (time: string) => void;
}

/**
 * Noon without an offset is read as local time, so the day stays the same when formatted. A bare
 * '2026-05-09' would be parsed as midnight UTC and show as 8 May west of Greenwich.
 */
const dayText = (date: string) =>
  new Date(`${date}T12:00:00`).toLocaleDateString('ru-RU', {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
  });

/** 7:5 becomes 07:05; what has no colon is left to the rider. */
function tidyTime(text: string): string {
  // Without a colon `minutes` is undefined and the text returns as typed, '930' for instance. An
  // empty part is padded too: '9:' becomes '09:00' and ':5' becomes '00:05'.
  const [hours = '', minutes] = text.split(':');
  return minutes === undefined ? text : `${hours.padStart(2, '0')}:${minutes.padStart(2, '0')}`;
}

/** A day from the calendar, and the hour beside it. */
export function TimeRow(props: TimeRowProps) {
  const { label, date, time, error, disabled, isOpen, onToggle, onDate, onTime } = props;
  // Affects the border alone. The error style comes later in the list, so a wrong time stays
  // marked even while focused.
  const [isTyping, setIsTyping] = useState(false);
  return (
    <View style={sheet.field}>
      <Text style={TYPE.caption}>{label}</Text>
      <View style={sheet.row}>
        <Tap
          accessibilityLabel={props.dateLabel}
          accessibilityState={{ expanded: isOpen }}
          aria-expanded={isOpen}
          disabled={disabled}
          onPress={onToggle}
          style={[sheet.date, isOpen && sheet.focused, !!error && sheet.wrong]}
        >
          <Icon name="calendar" size={20} color={COLORS.accent} />
          <Text style={sheet.dateText}>{unbroken(dayText(date))}</Text>
          <Text style={sheet.mark}>⌄</Text>
        </Tap>
        <TextInput
          accessibilityLabel={props.timeLabel}
          placeholder="ЧЧ:ММ"
          placeholderTextColor={COLORS.textSecondary}
          selectionColor={COLORS.accent}
          keyboardAppearance="dark"
          // Android's keyboards for numbers have no colon; this one has digits above the letters.
          keyboardType="visible-password"
          maxLength={5}
          maxFontSizeMultiplier={1.4}
          selectTextOnFocus
          editable={!disabled}
          value={time}
          onChangeText={(text) => onTime(text.replace(/[^\d:]/g, ''))}
          onFocus={() => setIsTyping(true)}
          onBlur={() => {
            setIsTyping(false);
            // Padding waits for blur, since on each change it would turn '7:' into '07:00' before
            // the minutes are typed. onTime is skipped when the text is already tidy, so merely
            // leaving the field reports no edit.
            if (tidyTime(time) !== time) onTime(tidyTime(time));
          }}
          style={[
            sheet.time,
            isTyping && sheet.focused,
            !!error && sheet.wrong,
            disabled && sheet.disabled,
          ]}
        />
      </View>
      {isOpen ? <EventCalendar value={date} onChange={onDate} disabled={disabled} /> : null}
      <ErrorText small text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({
  field: { gap: SPACE.xs },
  row: { flexDirection: 'row', gap: SPACE.s },
  date: {
    flex: 1,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    paddingHorizontal: SPACE.m,
    borderRadius: INPUT.borderRadius,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.background,
  },
  dateText: { ...TYPE.body, flex: 1 },
  mark: { ...TYPE.title, color: COLORS.textSecondary, marginTop: -6 },
  time: {
    ...INPUT,
    ...TABULAR,
    width: 84,
    paddingHorizontal: SPACE.s,
    textAlign: 'center',
    backgroundColor: COLORS.background,
  },
  focused: { borderColor: COLORS.accent },
  wrong: { borderColor: COLORS.danger },
  disabled: { opacity: OPACITY.disabled },
});
