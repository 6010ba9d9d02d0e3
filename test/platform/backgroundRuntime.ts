import { startNodeRuntime } from '@/backend/exploration/nodeRuntime';

export type * from '@/lib/platform/backgroundRuntime.types';

export const startBackgroundRuntime = startNodeRuntime;
