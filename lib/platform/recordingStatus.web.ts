import type { RecordingStatus } from './recordingStatus.types';

export type * from './recordingStatus.types';

/** The page itself shows the ride; a browser has no lasting notification for it. */
export const recordingStatus: RecordingStatus | null = null;
