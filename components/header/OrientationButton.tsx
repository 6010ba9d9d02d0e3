/*
 * Switches the screen between turning freely and staying in one orientation. Mode, progress and
 * the last error live in `useOrientationState`, so they outlast this button. A press reads that
 * store, marks it busy, finds the next mode and writes it back, provided the situation is still
 * the one it began in.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, TARGET } from '@/components/ui/tokens';
import { useSpokenValue } from '@/components/ui/useSpokenValue';
import { COLORS } from '@/lib/config/palette';
import { supportsMapOrientation, useOrientationState } from '@/lib/orientation/orientation';
import { showAlert } from '@/lib/platform/alerts';

const FAILURE = 'Не удалось изменить ориентацию. Попробуйте ещё раз.';

/** Locks the screen as the rider holds the phone now, or lets it turn again. */
export function OrientationButton({ style }: { style?: StyleProp<ViewStyle> }) {
  const { mode, busy, error } = useOrientationState();
  const mounted = useRef(false);
  useEffect(() => {
    // Set in the effect and not just at `useRef`, because React may run an effect's cleanup and
    // then the effect again on the same component.
    mounted.current = true;
    return () => {
      mounted.current = false;
    };
  }, []);
  const locked = mode !== 'auto';
  const spoken = useSpokenValue(locked ? 'Поворот экрана заблокирован' : 'Автоповорот включён');

  const toggle = async () => {
    // Reads the store directly: a second press before the next render would still see the old
    // `busy` in the rendered values.
    const { busy: alreadyBusy, scope, revision } = useOrientationState.getState();
    if (alreadyBusy || !supportsMapOrientation(scope)) return;
    // Must be asked again after each wait. If the button is gone or the revision has moved on, the
    // late result or failure is dropped.
    const isCurrent = () => mounted.current && useOrientationState.getState().revision === revision;
    useOrientationState.setState({ busy: true, error: null });
    try {
      // Loaded on the first press, and inside the `try`, so that a failed load is reported like a
      // failed reading.
      const { currentOrientationMode } = await import('@/lib/orientation/native');
      // Unlocking needs no look at the phone; locking takes the orientation it has now.
      const next = locked ? 'auto' : await currentOrientationMode();
      if (isCurrent()) useOrientationState.setState({ mode: next });
    } catch (failure) {
      if (isCurrent()) {
        useOrientationState.setState({ error: FAILURE });
        showAlert('Ориентация экрана', FAILURE);
        console.warn('[Ориентация]', failure);
      }
    }
    if (isCurrent()) useOrientationState.setState({ busy: false });
  };

  return (
    <Tap
      accessibilityLabel={locked ? 'Включить автоповорот экрана' : 'Закрепить ориентацию экрана'}
      {...spoken.props}
      accessibilityHint={error ?? 'Положение экрана не меняет направление карты'}
      accessibilityState={{ selected: locked, busy }}
      aria-pressed={locked}
      disabled={busy}
      onPress={() => void toggle()}
      style={[sheet.button, busy && sheet.busy, style]}
    >
      <Icon
        name={locked ? 'lock' : 'rotate'}
        color={error ? COLORS.warning : locked ? COLORS.accent : COLORS.text}
      />
      {spoken.text}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  button: {
    minWidth: TARGET.least,
    minHeight: TARGET.least,
    borderRadius: RADIUS.card,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surface,
  },
  busy: { opacity: 0.5 },
});
