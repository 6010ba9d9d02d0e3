import { create } from 'zustand';

import { useSessionStore, type SessionState } from '@/lib/stores/sessionStore';
import type { TrackPoint } from '@/lib/track/trackPoint';

interface ShownTime {
  sessionId: string | null;
  /** Whole seconds. */
  seconds: number;
  /** The last point before a pause, until GPS has returned from it; null for a ride without any. */
  restingAt?: TrackPoint | null;
}

function follow(shown: ShownTime, ride: SessionState): ShownTime {
  const { sessionId, isRecording, isPaused, elapsed } = ride;
  const last = ride.points.at(-1) ?? null;
  const restingAt = isPaused ? last : undefined;
  if (!isRecording || sessionId !== shown.sessionId) {
    return { sessionId, seconds: elapsed, restingAt };
  }
  if (last === shown.restingAt) return shown;
  return { sessionId, seconds: Math.max(shown.seconds, elapsed), restingAt };
}

/**
 * The time of the ride as riders read it: a clock that never runs back. What passes between the end
 * of a pause and the first fix counts neither as time nor as way, so until then the clock stands
 * where it stood in the pause.
 */
export const useShownTime = create<ShownTime>()(() =>
  follow({ sessionId: null, seconds: 0 }, useSessionStore.getState()),
);

useSessionStore.subscribe((ride) => {
  const shown = useShownTime.getState();
  const next = follow(shown, ride);
  if (next !== shown) useShownTime.setState(next, true);
});
