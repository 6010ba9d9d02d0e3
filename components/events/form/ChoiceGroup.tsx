import { StyleSheet, Text, View } from 'react-native';

import { Choice } from '@/components/ui/Choice';
import { SPACE, TYPE } from '@/components/ui/tokens';

interface ChoiceGroupProps<Value extends string> {
  label?: string;
  hint?: string;
  options: Readonly<Record<Value, string>>;
  isSelected: (value: Value) => boolean;
  onPress: (value: Value) => void;
  disabled: boolean;
  many?: boolean;
}

/** A question with a few answers side by side. */
export function ChoiceGroup<Value extends string>({
  label,
  hint,
  options,
  isSelected,
  onPress,
  disabled,
  many,
}: ChoiceGroupProps<Value>) {
  return (
    <View style={sheet.group}>
      {label ? <Text style={TYPE.strong}>{label}</Text> : null}
      {hint ? <Text style={TYPE.caption}>{hint}</Text> : null}
      <View style={sheet.choices}>
        {(Object.entries(options) as [Value, string][]).map(([value, title]) => (
          <Choice
            key={value}
            label={title}
            selected={isSelected(value)}
            many={many}
            disabled={disabled}
            onPress={() => onPress(value)}
          />
        ))}
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  group: { gap: SPACE.s },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
});
