import { every, wallTime } from './clock';
import type { KnownNotification, LocalNotification } from './notifications.types';

export type * from './notifications.types';

/*
 * A page can only notify while it is open, so both lists live as long as the page. Whoever schedules
 * looks at them again after a start.
 */

const CHECK_MS = 30_000;

const waiting = new Map<string, LocalNotification>();
const shown = new Map<string, { data: LocalNotification['data']; close: () => void }>();

export async function hasNotificationPermission(): Promise<boolean> {
  return 'Notification' in window && Notification.permission === 'granted';
}

export async function requestNotificationPermission(): Promise<boolean> {
  return 'Notification' in window && (await Notification.requestPermission()) === 'granted';
}

/** Browsers have no channels. */
export async function saveNotificationChannel(_id: string, _name: string): Promise<void> {}

function show({ id, title, body, data }: LocalNotification): void {
  const notification = new Notification(title, { body, tag: id });
  notification.onclose = () => shown.delete(id);
  shown.set(id, { data, close: () => notification.close() });
}

function showDue(): void {
  for (const notification of [...waiting.values()]) {
    if ((notification.atMs ?? 0) > wallTime()) continue;
    waiting.delete(notification.id);
    show(notification);
  }
}

let isChecking = false;

export async function scheduleNotification(notification: LocalNotification): Promise<void> {
  if (notification.atMs === null) {
    show(notification);
    return;
  }
  waiting.set(notification.id, notification);
  // One timer for all: a browser's timers can't wait for more than 24 days.
  if (!isChecking) every(CHECK_MS, showDue);
  isChecking = true;
}

export async function getScheduledNotifications(): Promise<KnownNotification[]> {
  return [...waiting.values()].map(({ id, data }) => ({ id, data }));
}

export async function getPresentedNotifications(): Promise<KnownNotification[]> {
  return [...shown].map(([id, { data }]) => ({ id, data }));
}

export async function cancelNotification(id: string): Promise<void> {
  waiting.delete(id);
}

export async function dismissNotification(id: string): Promise<void> {
  shown.get(id)?.close();
  shown.delete(id);
}
