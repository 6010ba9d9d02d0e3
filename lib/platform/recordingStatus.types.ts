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
