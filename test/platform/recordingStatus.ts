/*
 * Remembers the last status shown for a recording. Each `update` replaces all of it and `stop`
 * clears it, so `shownRecordingStatus` gives the latest values or null, not a history.
 */
import type { RecordingStatus } from '@/lib/platform/recordingStatus';
import { inProcess } from '@/test/device';

export interface ShownStatus {
  sessionId: string;
  isPaused: boolean;
  elapsedSec: number;
  distanceM: number;
}

const state = inProcess('recordingStatus', () => ({ shown: null as ShownStatus | null }));

export const recordingStatus: RecordingStatus = {
  async update(sessionId, isPaused, elapsedSec, distanceM) {
    state().shown = { sessionId, isPaused, elapsedSec, distanceM };
  },
  async stop() {
    state().shown = null;
  },
};

/** What the notification of the running ride says; null without one. */
export function shownRecordingStatus(): ShownStatus | null {
  return state().shown;
}
