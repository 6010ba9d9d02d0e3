import { Platform, Pressable, StyleSheet, Switch, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';
import { OPACITY, SPACE, TARGET, TYPE } from './tokens';

export interface SwitchRowProps {
  title: string;
  detail?: string;
  /** Where the title alone doesn't say what is switched. */
  accessibilityLabel?: string;
  value: boolean;
  onChange: (value: boolean) => void;
  disabled?: boolean;
}

/** In the browser the thumb has a colour of its own while the switch is on. */
const WEB_THUMB = Platform.select({ web: { activeThumbColor: COLORS.text } });

/** Something that is on or off. The whole row switches it: the switch itself is small for a glove. */
export function SwitchRow({
  title,
  detail,
  accessibilityLabel = title,
  value,
  onChange,
  disabled = false,
}: SwitchRowProps) {
  return (
    <Pressable
      accessible={false}
      focusable={false}
      tabIndex={-1}
      disabled={disabled}
      onPress={() => onChange(!value)}
      style={[sheet.row, disabled && sheet.disabled]}
    >
      <View style={sheet.texts}>
        <Text style={TYPE.body}>{title}</Text>
        {detail ? <Text style={TYPE.caption}>{detail}</Text> : null}
      </View>
      <Switch
        accessibilityLabel={accessibilityLabel}
        value={value}
        disabled={disabled}
        onValueChange={onChange}
        trackColor={{ false: COLORS.border, true: COLORS.accent }}
        thumbColor={COLORS.text}
        {...WEB_THUMB}
      />
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  row: { minHeight: TARGET.least, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1, gap: 2 },
  disabled: { opacity: OPACITY.disabled },
});
