import type { RecordingStatus } from './recordingStatus';

export type * from './recordingStatus';

/** The page itself shows the ride; a browser has no lasting notification for it. */
export const recordingStatus: RecordingStatus | null = null;
