import type {
  KnownNotification,
  LocalNotification,
  NotificationPermission,
  NotificationTap,
} from '@/lib/platform/notifications';
import { inProcess, onDevice } from '@/test/device';

export type * from '@/lib/platform/notifications.types';

const state = onDevice('notifications', () => ({
  isAllowed: true,
  hasPushService: true,
  wasAsked: false,
  channels: new Map<string, string>(),
  scheduled: new Map<string, LocalNotification>(),
  presented: new Map<string, LocalNotification>(),
  lastTap: null as NotificationTap | null,
}));
const listeners = inProcess('notifications', () => ({
  receipts: new Set<() => void>(),
  taps: new Set<(tap: NotificationTap) => void>(),
}));

export const PUSH_TOKEN = 'ExponentPushToken[phone]';
export const getPushToken = (): Promise<string> =>
  state().hasPushService ? Promise.resolve(PUSH_TOKEN) : new Promise(() => {});

/** Without an answer the phone waits for ever. */
export function setPushServiceAnswers(hasPushService: boolean): void {
  state().hasPushService = hasPushService;
}

export async function getNotificationPermission(): Promise<NotificationPermission> {
  const { isAllowed, wasAsked } = state();
  return { status: isAllowed ? 'granted' : 'denied', canAskAgain: !wasAsked };
}
export async function requestNotificationPermission(): Promise<NotificationPermission> {
  state().wasAsked = true;
  return getNotificationPermission();
}

export async function saveNotificationChannel(id: string, name: string): Promise<void> {
  state().channels.set(id, name);
}

export async function scheduleNotification(notification: LocalNotification): Promise<void> {
  const { channels, scheduled, presented } = state();
  if (!channels.has(notification.channelId)) throw new Error('No such notification channel');
  (notification.atMs === null ? presented : scheduled).set(notification.id, notification);
}

const known = (notifications: Map<string, LocalNotification>): KnownNotification[] =>
  [...notifications.values()].map(({ id, data }) => ({ id, data }));

export const getScheduledNotifications = async () => known(state().scheduled);
export const getPresentedNotifications = async () => known(state().presented);
export const cancelNotification = async (id: string) => void state().scheduled.delete(id);
export const dismissNotification = async (id: string) => void state().presented.delete(id);

export function setNotificationsAllowed(isAllowed: boolean): void {
  state().isAllowed = isAllowed;
}

export function wasNotificationPermissionAsked(): boolean {
  return state().wasAsked;
}

/** What waits for its time, and what the rider sees in the tray. */
export function notificationTray(): Record<'scheduled' | 'presented', LocalNotification[]> {
  const { scheduled, presented } = state();
  return { scheduled: [...scheduled.values()], presented: [...presented.values()] };
}

/** The time of every scheduled notification up to `ms` has come. */
export function deliverNotifications(ms: number): void {
  const { scheduled, presented } = state();
  for (const notification of [...scheduled.values()]) {
    if (notification.atMs! > ms) continue;
    scheduled.delete(notification.id);
    presented.set(notification.id, notification);
  }
}

export function subscribeReceivedNotifications(listener: () => void): () => void {
  const { receipts } = listeners();
  receipts.add(listener);
  return () => void receipts.delete(listener);
}

export function subscribeNotificationTaps(listener: (tap: NotificationTap) => void): () => void {
  const { taps } = listeners();
  taps.add(listener);
  return () => void taps.delete(listener);
}

export const getLastNotificationTap = async () => state().lastTap;
export const forgetLastNotificationTap = async () => void (state().lastTap = null);

/** A push arrives while the app runs. */
export function receiveNotification(): void {
  for (const listener of [...listeners().receipts]) listener();
}

/** The rider taps a notification; without a running app this is what starts it. */
export function tapNotification(tap: NotificationTap): void {
  state().lastTap = tap;
  for (const listener of [...listeners().taps]) listener(tap);
}
