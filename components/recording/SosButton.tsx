import { Animated, StyleSheet, Text } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { useHold } from './useHold';

const HOLD_MS = 1500;

interface SosButtonProps {
  disabled: boolean;
  compact: boolean;
  /** Asks for the confirmation; nothing is sent before it. */
  onConfirm: () => void;
}

/** Held for one and a half seconds, so that neither a glove nor a pocket calls for help. */
export function SosButton({ disabled, compact, onConfirm }: SosButtonProps) {
  const { held, progress, props } = useHold({
    ms: HOLD_MS,
    disabled,
    onComplete: onConfirm,
    onAssisted: onConfirm,
  });
  const color = compact ? COLORS.danger : COLORS.background;
  return (
    <Tap
      accessibilityLabel="Отправить SOS"
      accessibilityHint="Удерживайте полторы секунды, затем подтвердите отправку"
      accessibilityActions={[{ name: 'activate', label: 'Подтвердить отправку SOS' }]}
      {...props}
      style={[
        sheet.button,
        compact ? sheet.outlined : sheet.filled,
        held && sheet.held,
        disabled && sheet.disabled,
      ]}
    >
      <Text maxFontSizeMultiplier={1.2} style={[sheet.title, { color }]}>
        SOS
      </Text>
      <Text maxFontSizeMultiplier={1.2} style={[sheet.hint, !compact && { color }]}>
        {compact ? 'Держать\n1,5 с' : 'Держать 1,5 с'}
      </Text>
      <Animated.View
        style={[sheet.progress, { backgroundColor: color, transform: [{ scaleX: progress }] }]}
      />
    </Tap>
  );
}

interface OpenSosButtonProps {
  compact: boolean;
  onPress: () => void;
}

/** In the place of the button, while somebody in the group needs help. */
export function OpenSosButton({ compact, onPress }: OpenSosButtonProps) {
  return (
    <Tap
      accessibilityLabel="Открыть активный SOS"
      onPress={onPress}
      style={[sheet.button, compact ? sheet.outlined : sheet.filled]}
    >
      {compact ? (
        <>
          <Text maxFontSizeMultiplier={1.2} style={[sheet.title, { color: COLORS.danger }]}>
            SOS
          </Text>
          <Text maxFontSizeMultiplier={1.2} style={sheet.hint}>
            Активен
          </Text>
        </>
      ) : (
        <Text maxFontSizeMultiplier={1.2} style={[sheet.title, { color: COLORS.background }]}>
          SOS активен
        </Text>
      )}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  button: {
    minWidth: 76,
    minHeight: TARGET.ride,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.xs,
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    userSelect: 'none',
  },
  // White on this red would be too faint in the sun.
  filled: { alignSelf: 'flex-start', backgroundColor: COLORS.danger },
  outlined: {
    ...MAP_CONTROL_STYLE,
    width: undefined,
    height: undefined,
    minHeight: TARGET.ride,
    borderWidth: 1,
    borderColor: COLORS.danger,
  },
  held: { opacity: OPACITY.pressed },
  disabled: { opacity: OPACITY.disabled },
  title: { ...TYPE.title, fontWeight: '700' },
  hint: { ...TYPE.caption, color: COLORS.text, textAlign: 'center' },
  progress: { position: 'absolute', left: 8, right: 8, bottom: 3, height: 3, borderRadius: 2 },
});
