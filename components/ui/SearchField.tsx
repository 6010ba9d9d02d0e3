/*
 * Draws a text input between a leading icon or back button and a clear button that shows only
 * while there is text. The text belongs to the caller and comes back through `onChange`; only the
 * focus is kept here, to colour the border. Submitting just hides the keyboard, as the caller has
 * already had each change.
 */
import { useState, type RefObject } from 'react';
import { Keyboard, StyleSheet, TextInput, View } from 'react-native';
import type { TextInputProps } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Icon } from './Icon';
import { Tap } from './Tap';
import { RADIUS, SPACE, TARGET, TYPE } from './tokens';

/**
 * These four go to the input after the defaults, so a caller can replace the limit of 100 or the
 * return key. The value and the handlers come later still and cannot be replaced this way.
 */
interface SearchFieldProps extends Pick<
  TextInputProps,
  'autoCapitalize' | 'maxLength' | 'editable' | 'returnKeyType'
> {
  /**
   * An object and not a callback, because the clear button reads `current` to focus the input.
   */
  ref: RefObject<TextInput | null>;
  label: string;
  placeholder: string;
  text: string;
  onChange: (text: string) => void;
  clearLabel?: string;
  /** Given where there is no header: a back button stands in place of the magnifier. */
  onBack?: () => void;
}

export function SearchField(props: SearchFieldProps) {
  const {
    ref,
    label,
    placeholder,
    text,
    onChange,
    clearLabel = 'Очистить поиск',
    onBack,
    ...input
  } = props;
  const [focused, setFocused] = useState(false);
  return (
    <View style={[sheet.field, focused && sheet.focused]}>
      {onBack ? (
        <Tap accessibilityLabel="Закрыть поиск" onPress={onBack} style={sheet.button}>
          <Icon name="back" />
        </Tap>
      ) : (
        <View style={sheet.button}>
          <Icon name="search" size={20} color={COLORS.textSecondary} />
        </View>
      )}
      <TextInput
        ref={ref}
        accessibilityLabel={label}
        placeholder={placeholder}
        placeholderTextColor={COLORS.textSecondary}
        selectionColor={COLORS.accent}
        keyboardAppearance="dark"
        autoCorrect={false}
        disableFullscreenUI
        maxLength={100}
        returnKeyType="search"
        {...input}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        onSubmitEditing={() => Keyboard.dismiss()}
        value={text}
        onChangeText={onChange}
        style={sheet.input}
      />
      {text ? (
        <Tap
          accessibilityLabel={clearLabel}
          onPress={() => {
            // The clear button vanishes with the text, so the focus goes to the input, where
            // typing can go on.
            onChange('');
            ref.current?.focus();
          }}
          style={sheet.button}
        >
          <Icon name="close" size={20} color={COLORS.textSecondary} />
        </Tap>
      ) : null}
    </View>
  );
}

/**
 * `minWidth: 0` lets the input shrink in a browser, where it otherwise keeps a width of its own.
 * `lineHeight: undefined` undoes any that `TYPE.title` brings.
 */
const sheet = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 52,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  focused: { borderColor: COLORS.accent },
  button: {
    width: TARGET.least,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
  },
  input: {
    ...TYPE.title,
    flex: 1,
    minWidth: 0,
    minHeight: TARGET.least,
    paddingVertical: 0,
    paddingRight: SPACE.m,
    fontWeight: '400',
    lineHeight: undefined,
  },
});
