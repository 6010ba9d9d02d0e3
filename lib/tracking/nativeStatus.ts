import { recordingStatus } from '@/lib/platform/recordingStatus';

/** Whether the system shows the running ride outside the app. */
export const hasNativeRecordingStatus = recordingStatus !== null;

let tail = Promise.resolve();

/** Shows the ride's figures, or takes them away when there is no ride. */
export function updateNativeRecording(
  sessionId: string | null,
  paused: boolean,
  elapsedSec: number,
  distanceM: number,
): Promise<void> {
  if (!recordingStatus) return tail;
  const status = recordingStatus;
  tail = tail
    .then(() =>
      sessionId ? status.update(sessionId, paused, elapsedSec, distanceM) : status.stop(),
    )
    .catch((error: unknown) => console.warn('[RecordingStatus]', error));
  return tail;
}
