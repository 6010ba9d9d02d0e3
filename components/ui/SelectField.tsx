/*
 * Draws a caption, a pressable row with the value or the placeholder, and the error below. It
 * holds no value and opens nothing by itself: `onPress` does that, and the choice comes back as a
 * new `value`.
 */
import { StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { ErrorText } from './ErrorText';
import { Icon } from './Icon';
import { Tap } from './Tap';
import { RADIUS, SPACE, TYPE } from './tokens';

interface SelectFieldProps {
  label: string;
  /**
   * An empty string counts as no value and brings the placeholder in its muted colour.
   */
  value: string;
  /** Stands in the row while there is no value. */
  placeholder: string;
  /**
   * Read out in place of the texts inside the row, so the value is heard only if the caller puts
   * it in here.
   */
  accessibilityLabel: string;
  /**
   * Any text here also turns the border red; null and an empty string leave it.
   */
  error?: string | null;
  disabled?: boolean;
  onPress: () => void;
}

/** A labelled row that opens a picker; it looks like the text fields around it. */
export function SelectField({
  label,
  value,
  placeholder,
  accessibilityLabel,
  error,
  disabled = false,
  onPress,
}: SelectFieldProps) {
  return (
    <View style={sheet.field}>
      <Text style={TYPE.caption}>{label}</Text>
      <Tap
        accessibilityLabel={accessibilityLabel}
        disabled={disabled}
        onPress={onPress}
        style={[sheet.row, !!error && sheet.wrong]}
      >
        <Text numberOfLines={2} style={[sheet.value, !value && sheet.placeholder]}>
          {value || placeholder}
        </Text>
        <Icon name="chevron" size={20} color={COLORS.textSecondary} />
      </Tap>
      <ErrorText small text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({
  field: { gap: SPACE.xs },
  row: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.s,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  wrong: { borderColor: COLORS.danger },
  value: { ...TYPE.title, fontWeight: '400', flex: 1 },
  placeholder: { color: COLORS.textSecondary },
});
