import { Animated, StyleSheet, type StyleProp, type ViewStyle } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { showAlert } from '@/lib/platform/alerts';

import { useHold } from './useHold';

const HOLD_MS = 1000;

interface HoldButtonProps {
  title: string;
  /** In place of the title while the button is disabled. */
  pendingTitle?: string;
  onComplete: () => void;
  disabled?: boolean;
  danger?: boolean;
  /** Takes an equal share of its row. */
  fill?: boolean;
  compact?: boolean;
  outlined?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** Acts when it has been held for a second. Who can't hold it is asked to confirm instead. */
export function HoldButton({
  title,
  pendingTitle,
  onComplete,
  disabled = false,
  danger = false,
  fill = false,
  compact = false,
  outlined = false,
  style,
}: HoldButtonProps) {
  const confirm = () => {
    if (disabled) return;
    showAlert(title, 'Подтвердите действие.', [
      { text: 'Отмена', style: 'cancel' },
      { text: 'Подтвердить', onPress: onComplete },
    ]);
  };

  const hold = useHold({ ms: HOLD_MS, disabled, onComplete, onAssisted: confirm });
  const { held, progress } = hold;

  const color = danger ? COLORS.danger : COLORS.accent;
  const textColor = outlined ? color : COLORS.text;
  const hint = held ? 'Держите…' : compact ? 'Держать 1 с' : 'Удерживайте 1 секунду';
  return (
    <Tap
      accessibilityLabel={title}
      accessibilityHint="Удерживайте одну секунду"
      accessibilityActions={[{ name: 'activate', label: title }]}
      {...hold.props}
      style={[
        sheet.button,
        compact && sheet.compact,
        fill && sheet.fill,
        outlined ? [sheet.outlined, { borderColor: color }] : { backgroundColor: color },
        { opacity: disabled ? 0.5 : held ? 0.75 : 1 },
        style,
      ]}
    >
      <FitText maxFontSizeMultiplier={1.2} style={[sheet.title, { color: textColor }]}>
        {disabled ? (pendingTitle ?? title) : title}
      </FitText>
      {disabled ? null : (
        <FitText
          maxFontSizeMultiplier={1.2}
          style={[sheet.hint, !outlined && { color: textColor }]}
        >
          {hint}
        </FitText>
      )}
      <Animated.View style={[sheet.progress, { transform: [{ scaleX: progress }] }]} />
    </Tap>
  );
}

const sheet = StyleSheet.create({
  button: {
    minHeight: TARGET.ride,
    paddingHorizontal: SPACE.s,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    userSelect: 'none',
  },
  compact: { minHeight: 56, paddingVertical: SPACE.xs },
  fill: { flex: 1 },
  outlined: { borderWidth: 1, backgroundColor: COLORS.surfaceLight },
  title: { ...TYPE.title, maxWidth: '100%', textAlign: 'center' },
  hint: { ...TYPE.caption, maxWidth: '100%', color: COLORS.text, textAlign: 'center' },
  progress: {
    position: 'absolute',
    left: SPACE.s,
    right: SPACE.s,
    bottom: 4,
    height: 4,
    borderRadius: 2,
    backgroundColor: COLORS.text,
  },
});
