import { StyleSheet, View } from 'react-native';

import { DateField } from '@/components/ui/DateField';
import { SPACE } from '@/components/ui/tokens';

import { GarageButton } from './GarageButton';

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
    <View style={sheet.field}>
      {/* Anew after the date is taken back: the open month folds, too. */}
      <DateField
        key={String(!field.value)}
        placeholder={optional ? FROM_HISTORY : undefined}
        {...field}
      />
      {optional && field.value ? (
        <GarageButton title={FROM_HISTORY} secondary onPress={() => field.onChange('')} />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({ field: { gap: SPACE.s } });
