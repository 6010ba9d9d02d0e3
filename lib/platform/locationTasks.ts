import type { Fix } from './location.types';
import type { LocationTaskBatch } from './tasks.types';

type LocationTask = (batch: LocationTaskBatch) => Promise<void>;

const tasks = new Map<string, LocationTask>();

/** The background tasks of the web build, which the page runs itself. */
export function setLocationTask(name: string, task: LocationTask): void {
  tasks.set(name, task);
}

export function runLocationTask(name: string, fixes: Fix[]): void {
  tasks
    .get(name)?.({ fixes, error: null })
    .catch((error) => console.error(`The task "${name}" failed:`, error));
}
