import type { Fix } from '@/lib/platform/location.types';
import type { LocationTaskBatch } from '@/lib/platform/tasks';
import { inProcess } from '@/test/device';

import { fixAt } from './location';

type Handler = (batch: LocationTaskBatch) => Promise<void>;
const handlers = inProcess('tasks', () => new Map<string, Handler>());

export function defineLocationTask(name: string, handle: Handler): void {
  handlers().set(name, handle);
}

/**
 * The system hands fixes, or an error, to a background task, as it does while location updates
 * run for it. Resolves when the task has finished.
 */
export async function runLocationTask(
  name: string,
  batch: Partial<Fix>[] | { error: NonNullable<LocationTaskBatch['error']> },
): Promise<void> {
  const handle = handlers().get(name);
  if (!handle) throw new Error(`No task "${name}" is defined`);
  await handle(
    Array.isArray(batch) ? { fixes: batch.map(fixAt), error: null } : { fixes: [], ...batch },
  );
}
