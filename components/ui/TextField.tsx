import { useState, type Ref } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';
import type { TextInputProps } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { ErrorText } from './ErrorText';
import { INPUT, SPACE, TYPE } from './tokens';

export interface TextFieldProps extends Omit<TextInputProps, 'style'> {
  /** To the input itself. */
  ref?: Ref<TextInput>;
  label: string;
  /** A heading beside the input already says it. */
  labelHidden?: boolean;
  /** What is wrong with the text; announced when it appears. */
  error?: string | null;
  hint?: string;
  /** Above the input, for what one needs to know before typing. */
  hintFirst?: boolean;
}

/** A labelled input. Its label stays visible while the rider types. */
export function TextField({
  label,
  labelHidden = false,
  error,
  hint,
  hintFirst = false,
  onFocus,
  onBlur,
  ...input
}: TextFieldProps) {
  const [focused, setFocused] = useState(false);
  const hintText = hint ? <Text style={sheet.hint}>{hint}</Text> : null;
  return (
    <View style={sheet.field}>
      {labelHidden ? null : <Text style={sheet.label}>{label}</Text>}
      {hintFirst ? hintText : null}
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
      {hintFirst ? null : hintText}
      <ErrorText small text={error} />
    </View>
  );
}

const sheet = StyleSheet.create({
  field: { gap: SPACE.xs },
  label: { ...TYPE.caption },
  input: INPUT,
  multiline: { minHeight: 128, textAlignVertical: 'top' },
  focused: { borderColor: COLORS.accent },
  wrong: { borderColor: COLORS.danger },
  locked: { color: COLORS.textSecondary },
  hint: { ...TYPE.caption },
});
