import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect } from 'react';

import type { AutoFollow } from '@/lib/recordingMap/autoFollow';
import type { TrackPoint } from '@/lib/track/trackPoint';

/** Calls `resume` once when the camera may return to the rider, for as long as `enabled` is on. */
export function useAutoFollow(
  autoFollow: AutoFollow,
  enabled: boolean,
  point: TrackPoint | null,
  resume: () => void,
): void {
  const isFocused = useIsFocused();
  useEffect(() => autoFollow.update(point, resume));
  const waits = enabled && isFocused;
  useEffect(() => (waits ? autoFollow.start() : undefined), [autoFollow, waits]);
}
