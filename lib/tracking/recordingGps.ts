import { create } from 'zustand';

import type { TrackPoint } from '@/lib/track/trackPoint';

/** Of the channel that keeps recording while the screen is off. */
type BackgroundGpsState = 'stopped' | 'starting' | 'running' | 'unavailable';

interface RecordingGps {
  /** The ride that GPS was last started for. */
  sessionId: string | null;
  /** The newest valid fix of that ride. */
  point: TrackPoint | null;
  background: BackgroundGpsState;
}

export const useRecordingGps = create<RecordingGps>()(() => ({
  sessionId: null,
  point: null,
  background: 'stopped',
}));

/** Fixes of another ride, and those that arrive late, leave the newest one in place. */
export function observeRecordingGps(sessionId: string | null, point: TrackPoint): void {
  const held = useRecordingGps.getState();
  if (!sessionId || sessionId !== held.sessionId) return;
  if (held.point && held.point.timestamp >= point.timestamp) return;
  useRecordingGps.setState({ point });
}
