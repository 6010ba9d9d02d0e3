import { every, wallTime } from './clock';
import { randomUuid } from './crypto';
import type {
  KnownNotification,
  LocalNotification,
  NotificationPermission,
  NotificationTap,
} from './notifications.types';
import { defaultServiceOrigin } from './serviceOrigin';

export type * from './notifications.types';

/*
 * A page can only notify while it is open, so both lists live as long as the page. Whoever schedules
 * looks at them again after a start.
 */

const CHECK_MS = 30_000;

const waiting = new Map<string, LocalNotification>();
const shown = new Map<string, { data: LocalNotification['data']; close: () => void }>();

export async function getNotificationPermission(): Promise<NotificationPermission> {
  const status = 'Notification' in window ? Notification.permission : 'denied';
  return { status, canAskAgain: status === 'default' };
}

export async function requestNotificationPermission(): Promise<NotificationPermission> {
  if ('Notification' in window) await Notification.requestPermission();
  return getNotificationPermission();
}

/** Browsers have no channels. */
export async function saveNotificationChannel(
  _id: string,
  _name: string,
  _vibrationPattern?: number[],
): Promise<void> {}

let lastTap: NotificationTap | null = null;
const tapListeners = new Set<(tap: NotificationTap) => void>();
const receiptListeners = new Set<() => void>();

function show({ id, title, body, data }: Omit<LocalNotification, 'channelId' | 'atMs'>): void {
  for (const listener of [...receiptListeners]) listener();
  const notification = new Notification(title, { body, tag: id });
  notification.onclick = () => {
    window.focus();
    notification.close();
    lastTap = { id, data };
    for (const listener of [...tapListeners]) listener(lastTap);
  };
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

const TOKEN_KEY = 'velq-browser-token';
let pushes: EventSource | null = null;

/** Ends with the first answer: only the local backend sends pushes to a page. */
function openPushes(token: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const address = `${defaultServiceOrigin()}/dev/pushes/${encodeURIComponent(token)}`;
    const source = new EventSource(address);
    source.onopen = () => {
      pushes = source;
      resolve();
    };
    source.onerror = () => {
      // Once open, it connects again by itself.
      if (pushes === source) return;
      source.close();
      reject(new Error('No pushes for this page'));
    };
    source.addEventListener('push', ({ data }) => show(JSON.parse(data)));
  });
}

export async function getPushToken(_projectId: string): Promise<string> {
  const token = localStorage.getItem(TOKEN_KEY) ?? `browser:${randomUuid()}`;
  localStorage.setItem(TOKEN_KEY, token);
  if (!pushes) await openPushes(token);
  return token;
}

export function subscribeReceivedNotifications(listener: () => void): () => void {
  receiptListeners.add(listener);
  return () => void receiptListeners.delete(listener);
}

export function subscribeNotificationTaps(listener: (tap: NotificationTap) => void): () => void {
  tapListeners.add(listener);
  return () => void tapListeners.delete(listener);
}

export async function getLastNotificationTap(): Promise<NotificationTap | null> {
  return lastTap;
}

export async function forgetLastNotificationTap(): Promise<void> {
  lastTap = null;
}
