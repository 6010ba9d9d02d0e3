import { requireOptionalNativeModule } from 'expo';

import type { WatchNative } from './watch.types';

export type * from './watch.types';

/** Null where the app has no watch to talk to, as on Android. */
export const watchNative: WatchNative | null =
  requireOptionalNativeModule<WatchNative>('VelqWatch');
