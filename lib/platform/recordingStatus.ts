import { requireOptionalNativeModule } from 'expo';

import type { RecordingStatus } from './recordingStatus.types';

export type * from './recordingStatus.types';

/** Null where the app's own notification module is missing. */
export const recordingStatus: RecordingStatus | null =
  requireOptionalNativeModule<RecordingStatus>('RecordingStatus');
