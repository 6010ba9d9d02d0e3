import * as TaskManager from 'expo-task-manager';

import { fixOf } from './location';
import type { LocationTaskBatch } from './tasks.types';

export type * from './tasks.types';

/** Must run while the module loads: Android may start the app only to deliver a batch. */
export function defineLocationTask(
  name: string,
  handle: (batch: LocationTaskBatch) => Promise<void>,
): void {
  TaskManager.defineTask<{ locations?: Parameters<typeof fixOf>[0][] }>(
    name,
    async ({ data, error }) => handle({ fixes: (data?.locations ?? []).map(fixOf), error }),
  );
}
