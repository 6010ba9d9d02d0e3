import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Animated, Easing, Pressable, StyleSheet } from 'react-native';
import type { GestureResponderEvent, StyleProp, ViewStyle } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { MOTION, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useReducedMotion } from '@/components/ui/useReducedMotion';
import { COLORS } from '@/lib/config/palette';
import { showAlert } from '@/lib/platform/alerts';
import { after } from '@/lib/platform/clock';

const HOLD_MS = 1000;
/** A hand in a glove on a running motorcycle doesn't keep still. */
const DRIFT = 40;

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

/** Keyboards and assistive tools press too, but they have no finger on the button. */
function isTouch({ nativeEvent }: GestureResponderEvent): boolean {
  const { detail, pageX } = nativeEvent as { detail?: number; pageX?: number };
  return detail === undefined ? pageX !== undefined : detail > 0;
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
  const [held, setHeld] = useState(false);
  const [progress] = useState(() => new Animated.Value(0));
  /** This press has done its work already; letting go means nothing more. */
  const completed = useRef(false);
  const reducedMotion = useReducedMotion();

  const complete = useEffectEvent(() => {
    setHeld(false);
    if (disabled) return;
    completed.current = true;
    onComplete();
  });
  useEffect(() => (held ? after(HOLD_MS, () => complete()) : undefined), [held]);

  useEffect(() => {
    if (!held || reducedMotion !== false) return;
    const filling = Animated.timing(progress, {
      toValue: 1,
      duration: HOLD_MS,
      easing: Easing.linear,
      useNativeDriver: MOTION.nativeDriver,
    });
    filling.start();
    return () => {
      filling.stop();
      progress.setValue(0);
    };
  }, [held, progress, reducedMotion]);

  const confirm = () => {
    if (disabled) return;
    showAlert(title, 'Подтвердите действие.', [
      { text: 'Отмена', style: 'cancel' },
      { text: 'Подтвердить', onPress: onComplete },
    ]);
  };

  const color = danger ? COLORS.danger : COLORS.accent;
  const textColor = outlined ? color : COLORS.text;
  const hint = held ? 'Держите…' : compact ? 'Держать 1 с' : 'Удерживайте 1 секунду';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={title}
      accessibilityHint="Удерживайте одну секунду"
      accessibilityState={{ disabled }}
      accessibilityActions={[{ name: 'activate', label: title }]}
      onAccessibilityAction={confirm}
      disabled={disabled}
      pressRetentionOffset={DRIFT}
      onPressIn={() => {
        completed.current = false;
        setHeld(true);
      }}
      onPressOut={() => setHeld(false)}
      onPress={(event) => {
        if (!completed.current && !isTouch(event)) confirm();
      }}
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
    </Pressable>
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
