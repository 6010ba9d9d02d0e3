/*
 * Notes what the app asks the system to open and hands links to the app. A link comes in by two
 * separate ways: `setLaunchUrl` sets what `getLaunchUrl` answers without telling listeners, and
 * `receiveUrl` tells listeners without changing the launch link.
 */
import { inProcess } from '@/test/device';

const state = inProcess('links', () => ({
  opened: [] as string[],
  launchUrl: null as string | null,
  listeners: new Set<(url: string) => void>(),
}));

export async function openUrl(url: string): Promise<void> {
  state().opened.push(url);
}

export async function openAppSettings(): Promise<void> {
  // A marker in the same list as the opened links, so their order can be checked together.
  state().opened.push('settings:');
}

export async function dialNumber(phone: string): Promise<void> {
  state().opened.push(`tel:${phone}`);
}

export async function getLaunchUrl(): Promise<string | null> {
  return state().launchUrl;
}

export function subscribeIncomingUrls(listener: (url: string) => void): () => void {
  const { listeners } = state();
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** What the app asked the system to open, oldest first. */
export function openedUrls(): readonly string[] {
  return state().opened;
}

export function setLaunchUrl(url: string | null): void {
  state().launchUrl = url;
}

/** The rider follows a link while the app runs. */
export function receiveUrl(url: string): void {
  // Goes through a copy, so a listener may unsubscribe or add others while it is called.
  for (const listener of [...state().listeners]) listener(url);
}
