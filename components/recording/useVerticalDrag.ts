import { useRef } from 'react';
import type { GestureResponderEvent, GestureResponderHandlers } from 'react-native';

import type { Drag } from '@/lib/recording/panelDrag';

interface VerticalDrag {
  /** Whether this move becomes a drag; otherwise it is left to what lies below the finger. */
  takes: (drag: Drag) => boolean;
  onStart: () => void;
  onMove: (dy: number) => void;
  /** `velocity` in points a ms, downwards. */
  onEnd: (release: { dy: number; velocity: number }) => void;
  /** The system took the finger away. */
  onCancel: () => void;
}

/** A finger that rested before it left didn't flick. */
const REST_MS = 100;

interface Finger {
  id: string;
  x: number;
  y: number;
  atMs: number;
}

interface Track {
  from: Finger;
  last: Finger;
  velocity: number;
}

function fingersOf({ nativeEvent }: GestureResponderEvent): Finger[] {
  return nativeEvent.touches.map((touch) => ({
    id: touch.identifier,
    x: touch.pageX,
    y: touch.pageY,
    atMs: touch.timestamp,
  }));
}

/**
 * Follows the finger that came first. Its callbacks may change while it drags, which the pan
 * responder of React Native doesn't allow.
 */
export function useVerticalDrag(drag: VerticalDrag): GestureResponderHandlers {
  const track = useRef<Track | null>(null);

  const follow = (event: GestureResponderEvent): Drag | null => {
    const held = track.current;
    const finger = fingersOf(event).find(({ id }) => id === held?.from.id);
    if (!held || !finger) return null;
    const passedMs = finger.atMs - held.last.atMs;
    if (passedMs > 0) held.velocity = (finger.y - held.last.y) / passedMs;
    held.last = finger;
    return { dx: finger.x - held.from.x, dy: finger.y - held.from.y };
  };

  return {
    onStartShouldSetResponderCapture: (event) => {
      const fingers = fingersOf(event);
      const [finger] = fingers;
      if (finger && fingers.length === 1) {
        track.current = { from: finger, last: finger, velocity: 0 };
      }
      return false;
    },
    onMoveShouldSetResponder: (event) => {
      const moved = follow(event);
      return moved !== null && drag.takes(moved);
    },
    onResponderGrant: drag.onStart,
    onResponderMove: (event) => {
      const moved = follow(event);
      if (moved) drag.onMove(moved.dy);
    },
    onResponderRelease: ({ nativeEvent }) => {
      const held = track.current;
      if (!held) return;
      const rested = nativeEvent.timestamp - held.last.atMs > REST_MS;
      drag.onEnd({ dy: held.last.y - held.from.y, velocity: rested ? 0 : held.velocity });
    },
    onResponderTerminate: drag.onCancel,
    onResponderTerminationRequest: () => false,
  };
}
