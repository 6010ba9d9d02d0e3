/*
 * Lays out one month as a grid of pressable days, Monday first, with arrows to turn the month. The
 * shown month is state of its own, while the chosen day comes from the parent and changes only
 * through `onChange`. For each day a local date is turned into a day string, and that string
 * serves for the comparison with `value`, the lookup of the count and the reported choice. Counts
 * are optional and change both the label and the layout of a day.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { IconButton } from '@/components/ui/IconButton';
import { RADIUS, SPACE, TABULAR, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { eventDay } from '@/lib/events/eventDate';
import { serverTime } from '@/lib/time/serverTime';

import { Tap } from './Tap';

export interface EventCalendarProps {
  /** The chosen day, YYYY-MM-DD. */
  value?: string | null;
  onChange: (day: string) => void;
  /** How many events there are on a day. */
  counts?: ReadonlyMap<string, number>;
  /** Takes the place of `counts`. */
  countDay?: (day: string) => number;
  disabled?: boolean;
}

const COUNT_HEIGHT = 14;
const WEEKDAYS = ['Пн', 'Вт', 'Ср', 'Чт', 'Пт', 'Сб', 'Вс'];

/** The days of a month at noon, so that no change to summer time moves one of them. */
function daysOfMonth(month: Date): Date[] {
  // Day 0 of the next month is the last day of this one: for February 2028 it gives the 29th, so
  // leap years need no case of their own.
  const length = new Date(month.getFullYear(), month.getMonth() + 1, 0).getDate();
  return Array.from(
    { length },
    (_, day) => new Date(month.getFullYear(), month.getMonth(), day + 1, 12),
  );
}

/** A month to pick a day from. It opens on the month of `value` and then keeps its own. */
export function EventCalendar({
  value,
  onChange,
  counts,
  countDay = counts && ((day: string) => counts.get(day) ?? 0),
  disabled = false,
}: EventCalendarProps) {
  const [month, setMonth] = useState(() => {
    // Without a zone the text is read as local time. A bare date would be read as midnight UTC,
    // and west of Greenwich the first of a month would then open the month before.
    const start = value ? new Date(`${value}T12:00:00`) : new Date(serverTime());
    return new Date(start.getFullYear(), start.getMonth(), 1);
  });
  // `Date` carries the month over the year: January minus one becomes December of the year before.
  // Starting from day 1 matters, as a 31st could spill past a shorter month.
  const turn = (months: number) =>
    setMonth(new Date(month.getFullYear(), month.getMonth() + months, 1));
  // Turns Sunday-first numbering into empty cells before a Monday-first week. January 2027 starts
  // on a Friday, so (5 + 6) % 7 leaves 4 blanks; a Sunday start leaves 6. It has to agree with the
  // order of `WEEKDAYS`.
  const blanks = (month.getDay() + 6) % 7;
  return (
    <View>
      <View style={sheet.head}>
        <IconButton
          icon="back"
          label="Предыдущий месяц"
          quick
          disabled={disabled}
          onPress={() => turn(-1)}
        />
        <Text accessibilityLiveRegion="polite" style={sheet.month}>
          {month.toLocaleDateString('ru-RU', { month: 'long', year: 'numeric' })}
        </Text>
        <IconButton
          icon="forward"
          label="Следующий месяц"
          quick
          disabled={disabled}
          onPress={() => turn(1)}
        />
      </View>
      <View style={sheet.grid}>
        {WEEKDAYS.map((weekday) => (
          <Text key={weekday} style={[sheet.column, sheet.weekday]}>
            {weekday}
          </Text>
        ))}
        {Array.from({ length: blanks }, (_, blank) => (
          <View key={blank} style={sheet.column} />
        ))}
        {daysOfMonth(month).map((date) => {
          const day = eventDay(date);
          const chosen = day === value;
          // Stays undefined when neither `counts` nor `countDay` is given, and the label then
          // mentions no events. A day missing from `counts` gives 0, which is spoken in the label
          // but drawn as a space, so the line keeps its height.
          const count = countDay?.(day);
          const label = date.toLocaleDateString('ru-RU');
          return (
            <Tap
              key={day}
              accessibilityLabel={count === undefined ? label : `${label}, событий ${count}`}
              accessibilityState={{ selected: chosen }}
              aria-pressed={chosen}
              disabled={disabled}
              onPress={() => onChange(day)}
              style={[sheet.column, sheet.day, countDay && sheet.counted, chosen && sheet.chosen]}
            >
              <Text style={[sheet.number, chosen && sheet.chosenText]}>{date.getDate()}</Text>
              {countDay ? (
                <Text style={[sheet.count, chosen && sheet.chosenText]}>
                  {count ? `• ${count}` : ' '}
                </Text>
              ) : null}
            </Tap>
          );
        })}
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center' },
  month: { ...TYPE.title, flex: 1, textAlign: 'center' },
  grid: { flexDirection: 'row', flexWrap: 'wrap' },
  // A hair less than a seventh: rounded up, Sunday would go to the next line.
  column: { width: '14.28%' },
  weekday: { ...TYPE.caption, paddingVertical: SPACE.xs, textAlign: 'center' },
  day: {
    minHeight: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.card,
  },
  // As much above the number as the count takes below it.
  counted: { paddingTop: COUNT_HEIGHT },
  number: { ...TYPE.title, ...TABULAR, fontWeight: '400' },
  count: { ...TYPE.caption, ...TABULAR, lineHeight: COUNT_HEIGHT },
  chosen: { backgroundColor: COLORS.accent },
  chosenText: { color: COLORS.text, fontWeight: '600' },
});
