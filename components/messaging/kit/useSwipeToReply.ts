import { useEffect, useState } from 'react';
import { Animated, PanResponder } from 'react-native';

import { MOTION } from '@/components/ui/tokens';

const FAR = 56;
const STARTS_AT = 12;

/** Lets a finger pull a message to the left to answer it. */
export function useSwipeToReply(onReply: (() => void) | undefined) {
  const [swipe] = useState(createSwipe);
  useEffect(() => swipe.replyWith(onReply), [swipe, onReply]);
  return swipe;
}

/** Made once: a drawing in the middle of a gesture must not begin it anew. */
function createSwipe() {
  let reply: (() => void) | undefined;
  const offset = new Animated.Value(0);
  const giveBack = () =>
    Animated.timing(offset, {
      toValue: 0,
      duration: MOTION.leaveMs,
      useNativeDriver: MOTION.nativeDriver,
    }).start();

  const { panHandlers } = PanResponder.create({
    // Mostly sideways: up and down belong to the list.
    onMoveShouldSetPanResponder: (_event, { dx, dy }) =>
      !!reply && dx < -STARTS_AT && -dx > 2 * Math.abs(dy),
    onPanResponderTerminationRequest: () => false,
    onPanResponderMove: (_event, { dx }) => offset.setValue(Math.max(-FAR * 1.3, Math.min(0, dx))),
    onPanResponderRelease: (_event, { dx }) => {
      if (dx < -FAR) reply?.();
      giveBack();
    },
    onPanResponderTerminate: giveBack,
  });
  return {
    offset,
    /** 0 to 1 while the arrow behind the message appears. */
    progress: offset.interpolate({
      inputRange: [-FAR, 0],
      outputRange: [1, 0],
      extrapolate: 'clamp',
    }),
    handlers: panHandlers,
    replyWith(onReply: (() => void) | undefined) {
      reply = onReply;
    },
  };
}
