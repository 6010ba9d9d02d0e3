import { recordingStatus } from '@/lib/platform/recordingStatus';
import { takeTurns } from '@/lib/platform/turns';

/** Whether the system shows the running ride outside the app. */
export const hasNativeRecordingStatus = recordingStatus !== null;

const inTurn = takeTurns();

/** Shows the ride's figures, or takes them away when there is no ride. */
export async function updateNativeRecording(
  sessionId: string | null,
  paused: boolean,
  elapsedSec: number,
  distanceM: number,
): Promise<void> {
  const status = recordingStatus;
  if (!status) return;
  try {
    await inTurn(() =>
      sessionId ? status.update(sessionId, paused, elapsedSec, distanceM) : status.stop(),
    );
  } catch (error) {
    console.warn('[RecordingStatus]', error);
  }
}
