import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { ReactNode } from 'react';
import { Animated, Easing, StyleSheet, useWindowDimensions } from 'react-native';
import type { ModalProps } from 'react-native';

import { LastContent, useOverlayPresence } from './OverlayPresence';
import { PageModal } from './PageModal';
import { MOTION } from './tokens';
import { useCloseOnBack } from './useCloseOnBack';
import { useReducedMotion } from './useReducedMotion';

interface OverlayModalProps {
  /** The name of the window, as its heading has it. */
  label?: string;
  visible?: boolean;
  onRequestClose: () => void;
  /** The window is there; its content only begins to appear. */
  onShow?: () => void;
  /** After the overlay has played its exit and its window is gone. */
  onDismiss?: () => void;
  children: ReactNode;
  backdropColor?: string;
  motion?: 'slide' | 'fade';
  supportedOrientations?: ModalProps['supportedOrientations'];
}

/**
 * The window of every sheet and dialog. It stays open until its exit has been played, also when
 * the screen stops rendering it inside an `OverlayPresence`.
 */
export function OverlayModal({
  label,
  visible = true,
  onRequestClose,
  onShow,
  onDismiss,
  children,
  backdropColor = '#0008',
  motion = 'slide',
  supportedOrientations,
}: OverlayModalProps) {
  const presence = useOverlayPresence();
  const shown = visible && presence.visible;
  const [windowOpen, setWindowOpen] = useState(shown);
  const [ready, setReady] = useState(false);
  const [progress] = useState(() => new Animated.Value(0));
  const exitPlayed = useRef(false);
  const reducedMotion = useReducedMotion();
  const { height } = useWindowDimensions();

  useCloseOnBack(shown, onRequestClose);

  if (shown && !windowOpen) setWindowOpen(true);

  const closeUnseen = useEffectEvent(() => {
    setWindowOpen(false);
    presence.onExited();
  });

  const duration = useEffectEvent(() =>
    reducedMotion ? 0 : shown ? MOTION.enterMs : MOTION.leaveMs,
  );

  /** Called for the closed window and for its dismissal: only the first of the two counts. */
  const finishExit = () => {
    if (!exitPlayed.current || shown) return;
    exitPlayed.current = false;
    presence.onExited();
    onDismiss?.();
  };
  const finishClosedWindow = useEffectEvent(finishExit);

  useEffect(() => {
    if (shown) exitPlayed.current = false;
    if (!ready) {
      if (!shown && windowOpen && !exitPlayed.current) closeUnseen();
      return;
    }
    const animation = Animated.timing(progress, {
      toValue: shown ? 1 : 0,
      duration: duration(),
      easing: shown ? Easing.out(Easing.cubic) : Easing.in(Easing.cubic),
      useNativeDriver: MOTION.nativeDriver,
    });
    animation.start(({ finished }) => {
      if (!finished || shown) return;
      exitPlayed.current = true;
      setWindowOpen(false);
      setReady(false);
    });
    return () => animation.stop();
  }, [shown, ready, windowOpen, progress]);

  useEffect(() => {
    if (!windowOpen) finishClosedWindow();
  }, [windowOpen]);

  const content =
    motion === 'fade'
      ? { opacity: progress }
      : {
          transform: [
            { translateY: progress.interpolate({ inputRange: [0, 1], outputRange: [height, 0] }) },
          ],
        };
  return (
    <PageModal
      label={label}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="none"
      visible={shown || windowOpen}
      supportedOrientations={supportedOrientations}
      onShow={() => {
        setReady(shown);
        onShow?.();
      }}
      onRequestClose={() => {
        if (shown) onRequestClose();
      }}
      onDismiss={finishExit}
    >
      <Animated.View
        pointerEvents="none"
        style={[StyleSheet.absoluteFill, { backgroundColor: backdropColor, opacity: progress }]}
      />
      <Animated.View
        pointerEvents={shown ? 'auto' : 'none'}
        aria-hidden={!shown}
        importantForAccessibility={shown ? 'auto' : 'no-hide-descendants'}
        // The browser puts the focus on the first thing that takes it: on nothing that could be
        // pressed by mistake.
        tabIndex={-1}
        style={[StyleSheet.absoluteFill, content]}
      >
        <LastContent live={shown}>{children}</LastContent>
      </Animated.View>
    </PageModal>
  );
}
