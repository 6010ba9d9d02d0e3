import type { AppActivity } from '@/lib/platform/appState';
import { inProcess } from '@/test/device';

const state = inProcess('appState', () => ({
  activity: 'active' as AppActivity,
  listeners: new Set<(activity: AppActivity) => void>(),
}));

export function getAppActivity(): AppActivity {
  return state().activity;
}

export function subscribeAppActivity(listener: (activity: AppActivity) => void): () => void {
  const { listeners } = state();
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** The rider leaves the app or comes back to it. */
export function setAppActivity(activity: AppActivity): void {
  const current = state();
  if (current.activity === activity) return;
  current.activity = activity;
  for (const listener of [...current.listeners]) listener(activity);
}

/** While the phone asks the rider something, its question is in front, not the app. */
export async function openPhoneQuestion(): Promise<void> {
  const before = getAppActivity();
  setAppActivity('background');
  await new Promise(setImmediate);
  setAppActivity(before);
}
