import { useEffect, useState } from 'react';
import { Animated, PanResponder } from 'react-native';

import { MOTION } from './tokens';

/** How far, or how fast in points per millisecond, a finger means it. */
const FAR = 80;
const FAST = 0.6;
const STARTS_AT = 6;

/** Lets a finger pull something down to close it. It returns by itself when it stays open. */
export function useSwipeDown(onClose: () => void) {
  const [swipe] = useState(createSwipe);
  useEffect(() => swipe.closeWith(onClose));
  return swipe;
}

/** Made once: a drawing in the middle of a gesture must not begin it anew. */
function createSwipe() {
  let close = () => {};
  const offset = new Animated.Value(0);

  const giveBack = (delay: number) =>
    Animated.timing(offset, {
      toValue: 0,
      delay,
      duration: MOTION.leaveMs,
      useNativeDriver: MOTION.nativeDriver,
    }).start();

  const { panHandlers } = PanResponder.create({
    onMoveShouldSetPanResponder: (_event, { dx, dy }) => dy > STARTS_AT && dy > Math.abs(dx),
    onPanResponderMove: (_event, { dy }) => offset.setValue(Math.max(0, dy)),
    onPanResponderRelease: (_event, { dy, vy }) => {
      const closes = dy > FAR || (dy > STARTS_AT && vy > FAST);
      if (closes) close();
      // While it leaves, it goes on from where the finger let go of it.
      giveBack(closes ? MOTION.leaveMs : 0);
    },
    onPanResponderTerminate: () => giveBack(0),
  });
  return {
    offset,
    handlers: panHandlers,
    closeWith(onClose: () => void) {
      close = onClose;
    },
  };
}
