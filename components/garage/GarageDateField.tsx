import { View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { DateField } from '@/components/ui/DateField';

interface GarageDateFieldProps {
  label: string;
  /** YYYY-MM-DD, or empty. */
  value: string;
  onChange: (date: string) => void;
  /** Without a date the deadline follows from the history. */
  optional?: boolean;
}

const FROM_HISTORY = 'Рассчитать по истории';

export function GarageDateField({ optional = false, ...field }: GarageDateFieldProps) {
  return (
    <View>
      {/* Anew after the date is taken back: the open month folds, too. */}
      <DateField
        key={String(!field.value)}
        placeholder={optional ? FROM_HISTORY : undefined}
        {...field}
      />
      {optional && field.value ? (
        <Action title={FROM_HISTORY} onPress={() => field.onChange('')} />
      ) : null}
    </View>
  );
}
