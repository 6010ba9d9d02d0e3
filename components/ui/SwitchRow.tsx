import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Tap } from './Tap';
import { Toggle } from './Toggle';
import { OPACITY, SPACE, TARGET, TYPE } from './tokens';

interface SwitchRowProps {
  title: string;
  detail?: string;
  /** Where the title alone doesn't say what is switched. */
  accessibilityLabel?: string;
  value: boolean;
  onChange: (value: boolean) => void;
  disabled?: boolean;
  /** The change is being saved. */
  busy?: boolean;
}

/** Something that is on or off. The whole row switches it: the switch itself is small for a glove. */
export function SwitchRow({
  title,
  detail,
  accessibilityLabel = title,
  value,
  onChange,
  disabled = false,
  busy = false,
}: SwitchRowProps) {
  return (
    <Tap
      accessible={false}
      accessibilityRole={undefined}
      focusable={false}
      tabIndex={-1}
      disabled={disabled || busy}
      onPress={() => onChange(!value)}
      style={() => [sheet.row, disabled && sheet.disabled]}
    >
      <View style={sheet.texts}>
        <Text style={TYPE.body}>{title}</Text>
        {detail ? <Text style={TYPE.caption}>{detail}</Text> : null}
      </View>
      {busy ? (
        <ActivityIndicator color={COLORS.accent} />
      ) : (
        <Toggle
          accessibilityLabel={accessibilityLabel}
          value={value}
          disabled={disabled}
          onValueChange={onChange}
        />
      )}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  row: { minHeight: TARGET.least, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1, gap: 2 },
  disabled: { opacity: OPACITY.disabled },
});
