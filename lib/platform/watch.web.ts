import type { WatchNative } from './watch.types';

export type * from './watch.types';

export const watchNative: WatchNative | null = null;
