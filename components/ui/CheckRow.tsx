import { StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { ui } from './filterStyles';
import { Icon } from './Icon';
import { Tap } from './Tap';
import { TYPE } from './tokens';

interface CheckRowProps {
  label: string;
  detail?: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
  /** Where the text alone doesn't say enough without what stands around it. */
  accessibilityLabel?: string;
}

/** A box to tick, with its words: one wish among others, which takes effect with them. */
export function CheckRow({
  label,
  detail,
  checked,
  onChange,
  disabled = false,
  accessibilityLabel = label,
}: CheckRowProps) {
  return (
    <Tap
      accessibilityRole="checkbox"
      accessibilityLabel={accessibilityLabel}
      accessibilityState={{ checked }}
      aria-checked={checked}
      disabled={disabled}
      onPress={() => onChange(!checked)}
      style={ui.checkRow}
    >
      <View style={[ui.check, checked && sheet.checked]}>
        {checked ? <Icon name="check" size={16} /> : null}
      </View>
      <View style={sheet.texts}>
        <Text style={TYPE.body}>{label}</Text>
        {detail ? <Text style={TYPE.caption}>{detail}</Text> : null}
      </View>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  checked: { borderColor: COLORS.accent, backgroundColor: COLORS.accent },
  texts: { flex: 1, gap: 2 },
});
