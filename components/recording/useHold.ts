import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Animated, Easing, type GestureResponderEvent } from 'react-native';

import { MOTION } from '@/components/ui/tokens';
import { useReducedMotion } from '@/components/ui/useReducedMotion';
import { after } from '@/lib/platform/clock';
import { isTouch } from '@/lib/platform/taps';

/** A hand in a glove on a running motorcycle doesn't keep still. */
const DRIFT = 40;

interface HoldOptions {
  ms: number;
  disabled: boolean;
  onComplete: () => void;
  /** For whoever can't hold: the way there must ask for a confirmation. */
  onAssisted: () => void;
}

/** What a button needs that acts only after it has been held. */
export function useHold({ ms, disabled, onComplete, onAssisted }: HoldOptions) {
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
  useEffect(() => (held ? after(ms, () => complete()) : undefined), [held, ms]);

  useEffect(() => {
    if (!held || reducedMotion !== false) return;
    const filling = Animated.timing(progress, {
      toValue: 1,
      duration: ms,
      easing: Easing.linear,
      useNativeDriver: MOTION.nativeDriver,
    });
    filling.start();
    return () => {
      filling.stop();
      progress.setValue(0);
    };
  }, [held, ms, progress, reducedMotion]);

  return {
    held,
    progress,
    props: {
      disabled,
      pressRetentionOffset: DRIFT,
      onAccessibilityAction: onAssisted,
      onPressIn: () => {
        completed.current = false;
        setHeld(true);
      },
      onPressOut: () => setHeld(false),
      onPress: (event: GestureResponderEvent) => {
        if (!completed.current && !isTouch(event)) onAssisted();
      },
    },
  };
}
