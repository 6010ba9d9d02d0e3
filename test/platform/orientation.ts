/*
 * Holds the screen's orientation and passes each turn on to the watchers.
 */
import type { ScreenOrientation } from '@/lib/platform/orientation';
import { inProcess } from '@/test/device';

const state = inProcess('orientation', () => ({
  now: 'portrait' as ScreenOrientation,
  listeners: new Set<(orientation: ScreenOrientation) => void>(),
}));

export async function getScreenOrientation(): Promise<ScreenOrientation> {
  return state().now;
}

export function watchScreenOrientation(
  listener: (orientation: ScreenOrientation) => void,
): () => void {
  const { now, listeners } = state();
  listeners.add(listener);
  // A new watcher hears the present orientation at once, before it has received the function that
  // ends the watch.
  listener(now);
  return () => void listeners.delete(listener);
}

export function turnScreen(orientation: ScreenOrientation): void {
  // Stored before the listeners are called, so one that asks gets the new orientation.
  state().now = orientation;
  for (const listener of [...state().listeners]) listener(orientation);
}
