import { requireOptionalNativeModule } from 'expo';

/** The notification that shows the running ride. */
export interface RecordingStatus {
  update(
    sessionId: string,
    isPaused: boolean,
    elapsedSec: number,
    distanceM: number,
  ): Promise<void>;
  stop(): Promise<void>;
}

/** Null where the app's own notification module is missing. */
export const recordingStatus: RecordingStatus | null =
  requireOptionalNativeModule<RecordingStatus>('RecordingStatus');
