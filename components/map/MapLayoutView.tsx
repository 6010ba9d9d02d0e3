import type { ComponentProps } from 'react';
import Animated, { Easing, LinearTransition } from 'react-native-reanimated';

import { useReducedMotion } from '@/components/ui/useReducedMotion';

const GLIDE = LinearTransition.duration(250).easing(Easing.linear);

/** A view that glides to each new place and size, or jumps when the system asks for less motion. */
export function MapLayoutView(props: ComponentProps<typeof Animated.View>) {
  const reduced = useReducedMotion();
  return <Animated.View layout={reduced === false ? GLIDE : undefined} {...props} />;
}
