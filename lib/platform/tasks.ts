import * as TaskManager from 'expo-task-manager';

import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after } from '@/lib/platform/clock';

import { fixOf } from './location';
import type { LocationTaskBatch } from './tasks.types';

export type * from './tasks.types';

/** Android waits 15 s for an answer, in which the first delivery also has to start the app. */
const LONGEST_HOLD_MS = 10_000;

let hasBeenSeen = getAppActivity() === 'active';
subscribeAppActivity((activity) => {
  hasBeenSeen ||= activity === 'active';
});

let endHold = () => {};

function untilNextBatch(): Promise<void> {
  return new Promise((resolve) => {
    const cancel = after(LONGEST_HOLD_MS, resolve);
    endHold = () => {
      cancel();
      resolve();
    };
  });
}

/**
 * Must run while the module loads: Android may start the app only to deliver a batch. It ends such an
 * app two seconds after the last answer, and would start it anew for each fix of a ride. So the answer
 * to one batch waits there for the next.
 */
export function defineLocationTask(
  name: string,
  handle: (batch: LocationTaskBatch) => Promise<void>,
): void {
  TaskManager.defineTask<{ locations?: Parameters<typeof fixOf>[0][] }>(
    name,
    async ({ data, error }) => {
      endHold();
      await handle({ fixes: (data?.locations ?? []).map(fixOf), error });
      if (!hasBeenSeen) await untilNextBatch();
    },
  );
}
