/*
 * Edits a short list of possible start days that its parent owns. Each change builds a new array
 * for `onChange`, and the fields show it once the parent passes the new `dates` back.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { DateField } from '@/components/ui/DateField';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE, TYPE } from '@/components/ui/tokens';

/**
 * At this length the action that adds a day disappears; a longer list would still be drawn whole.
 */
const MOST_DATES = 3;

interface RequestedDatesProps {
  /** One to three days; an empty one isn't chosen yet. */
  dates: readonly string[];
  /**
   * Gets the whole list, not the changed day. From A and B, picking C in the second field gives A
   * and C, and removing the second gives A. The first field has no remove action, so removing
   * can't empty the list.
   */
  onChange: (dates: string[]) => void;
  error?: string;
  disabled?: boolean;
}

/** Days on which the same trip could start. */
export function RequestedDates({ dates, onChange, error, disabled = false }: RequestedDatesProps) {
  return (
    <View style={sheet.dates}>
      {dates.map((date, index) => (
        <View key={index}>
          <DateField
            label={index === 0 ? 'Желаемая дата' : `Или другая дата · ${index + 1}`}
            value={date}
            disabled={disabled}
            onChange={(day) => onChange(dates.map((old, place) => (place === index ? day : old)))}
          />
          {index > 0 ? (
            <Action
              title={`Убрать дату ${index + 1}`}
              disabled={disabled}
              onPress={() => onChange(dates.filter((_, place) => place !== index))}
            />
          ) : null}
        </View>
      ))}
      {dates.length < MOST_DATES ? (
        <Action
          title="Мне подойдёт ещё одна дата"
          disabled={disabled}
          onPress={() => onChange([...dates, ''])}
        />
      ) : null}
      <Text style={TYPE.caption}>
        Выберите подходящие даты начала одной поездки. Доступность подтвердит гид.
      </Text>
      <ErrorText text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({ dates: { gap: SPACE.m } });
