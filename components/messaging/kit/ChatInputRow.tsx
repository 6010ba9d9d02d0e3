import type { ReactNode } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { forgetTap } from '@/lib/platform/taps';

interface ChatInputRowProps {
  text: string;
  onText: (text: string) => void;
  disabled: boolean;
  /** Without it there is nothing to attach. */
  onAttach?: () => void;
  onSend: () => void;
  sendDisabled: boolean;
  /** Stands in place of the button that sends. */
  action?: ReactNode;
  label?: string;
  sendLabel?: string;
}

export function ChatInputRow({
  text,
  onText,
  disabled,
  onAttach,
  onSend,
  sendDisabled,
  action,
  label = 'Сообщение',
  sendLabel = 'Отправить',
}: ChatInputRowProps) {
  const cannotSend = disabled || sendDisabled;
  return (
    <View style={sheet.row}>
      {onAttach ? (
        <Tap
          accessibilityLabel="Прикрепить"
          disabled={disabled}
          onPress={onAttach}
          style={({ pressed }) => [sheet.button, pressed && { opacity: OPACITY.pressed }]}
        >
          <Icon name="attach" color={disabled ? COLORS.textSecondary : COLORS.accent} />
        </Tap>
      ) : null}
      <TextInput
        nativeID="messenger-composer"
        accessibilityLabel={label}
        multiline
        maxLength={2000}
        editable={!disabled}
        placeholder={disabled ? 'Отправка недоступна' : 'Сообщение'}
        placeholderTextColor={COLORS.textSecondary}
        selectionColor={COLORS.accent}
        keyboardAppearance="dark"
        value={text}
        onChangeText={(next) => {
          // Short messages follow one another faster than a glove taps twice.
          forgetTap();
          onText(next);
        }}
        style={sheet.input}
      />
      {action ?? (
        <Tap
          accessibilityLabel={sendLabel}
          disabled={cannotSend}
          onPress={onSend}
          style={({ pressed }) => [
            sheet.button,
            sheet.send,
            pressed && { opacity: OPACITY.pressed },
            cannotSend && sheet.dimmed,
          ]}
        >
          <Icon name="send" size={22} />
        </Tap>
      )}
    </View>
  );
}

const sheet = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACE.xs },
  button: {
    width: TARGET.least,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
  },
  send: { borderRadius: TARGET.least / 2, backgroundColor: COLORS.accent },
  dimmed: { opacity: 0.4 },
  input: {
    ...TYPE.title,
    fontWeight: '400',
    lineHeight: 22,
    flex: 1,
    minWidth: 0,
    minHeight: TARGET.least,
    maxHeight: 120,
    paddingHorizontal: SPACE.l,
    paddingVertical: 13,
    borderRadius: TARGET.least / 2,
    backgroundColor: COLORS.surface,
    // The browser grows the field with its text, as a phone does by itself.
    fieldSizing: 'content',
  } as object,
});
