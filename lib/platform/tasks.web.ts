import { setLocationTask } from './locationTasks';
import type { LocationTaskBatch } from './tasks.types';

export type * from './tasks.types';

export function defineLocationTask(
  name: string,
  handle: (batch: LocationTaskBatch) => Promise<void>,
): void {
  setLocationTask(name, handle);
}
