import { useState } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';
import type { TextInputProps } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { ErrorText } from './ErrorText';
import { INPUT, SPACE, TYPE } from './tokens';

export interface TextFieldProps extends Omit<TextInputProps, 'style'> {
  label: string;
  /** A heading beside the input already says it. */
  labelHidden?: boolean;
  /** What is wrong with the text; announced when it appears. */
  error?: string | null;
  hint?: string;
}

/** A labelled input. Its label stays visible while the rider types. */
export function TextField({
  label,
  labelHidden = false,
  error,
  hint,
  onFocus,
  onBlur,
  ...input
}: TextFieldProps) {
  const [focused, setFocused] = useState(false);
  return (
    <View style={sheet.field}>
      {labelHidden ? null : <Text style={sheet.label}>{label}</Text>}
      <TextInput
        accessibilityLabel={label}
        placeholderTextColor={COLORS.textSecondary}
        selectionColor={COLORS.accent}
        keyboardAppearance="dark"
        {...input}
        onFocus={(event) => {
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
        style={[
          sheet.input,
          input.multiline && sheet.multiline,
          focused && sheet.focused,
          !!error && sheet.wrong,
          input.editable === false && sheet.locked,
        ]}
      />
      {hint ? <Text style={sheet.hint}>{hint}</Text> : null}
      <ErrorText small text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({
  field: { gap: SPACE.xs },
  label: { ...TYPE.caption },
  input: INPUT,
  multiline: { minHeight: 112, textAlignVertical: 'top' },
  focused: { borderColor: COLORS.accent },
  wrong: { borderColor: COLORS.danger },
  locked: { color: COLORS.textSecondary },
  hint: { ...TYPE.caption },
});
