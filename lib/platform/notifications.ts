import {
  addNotificationReceivedListener,
  addNotificationResponseReceivedListener,
  AndroidImportance,
  cancelScheduledNotificationAsync,
  clearLastNotificationResponse,
  dismissNotificationAsync,
  getAllScheduledNotificationsAsync,
  getExpoPushTokenAsync,
  getLastNotificationResponse,
  getPermissionsAsync,
  getPresentedNotificationsAsync,
  type NotificationRequest,
  type NotificationResponse,
  requestPermissionsAsync,
  SchedulableTriggerInputTypes,
  scheduleNotificationAsync,
  setNotificationChannelAsync,
} from 'expo-notifications';

import { askPermission } from './askPermission';
import type {
  KnownNotification,
  LocalNotification,
  NotificationPermission,
  NotificationTap,
} from './notifications.types';

export type * from './notifications.types';

/** Also tells when the rider has switched the app's notifications off in the settings. */
export const getNotificationPermission: () => Promise<NotificationPermission> = getPermissionsAsync;
export const requestNotificationPermission = (): Promise<NotificationPermission> =>
  askPermission(getPermissionsAsync, requestPermissionsAsync);

/**
 * Channels are what riders see in the phone's settings; a known one gets the new name. The pattern
 * is in milliseconds, beginning with a pause.
 */
export async function saveNotificationChannel(
  id: string,
  name: string,
  vibrationPattern?: number[],
): Promise<void> {
  const importance = AndroidImportance.DEFAULT;
  await setNotificationChannelAsync(id, { name, importance, vibrationPattern });
}

export async function scheduleNotification(notification: LocalNotification): Promise<void> {
  const { id, title, body, data, channelId, atMs } = notification;
  await scheduleNotificationAsync({
    identifier: id,
    content: { title, body, data },
    trigger:
      atMs === null
        ? { channelId }
        : { type: SchedulableTriggerInputTypes.DATE, date: atMs, channelId },
  });
}

function known({ identifier, content }: NotificationRequest): KnownNotification {
  return { id: identifier, data: content.data ?? {} };
}

export async function getScheduledNotifications(): Promise<KnownNotification[]> {
  return (await getAllScheduledNotificationsAsync()).map(known);
}

/** Those that the rider can still see in the tray. */
export async function getPresentedNotifications(): Promise<KnownNotification[]> {
  return (await getPresentedNotificationsAsync()).map(({ request }) => known(request));
}

export const cancelNotification: (id: string) => Promise<void> = cancelScheduledNotificationAsync;
export const dismissNotification: (id: string) => Promise<void> = dismissNotificationAsync;

/** Where the server can reach this installation. Fails without a network or Google's services. */
export async function getPushToken(projectId: string): Promise<string> {
  return (await getExpoPushTokenAsync({ projectId })).data;
}

/** A push or local notification has arrived while the app runs. */
export function subscribeReceivedNotifications(listener: () => void): () => void {
  const subscription = addNotificationReceivedListener(listener);
  return () => subscription.remove();
}

function tapOf({ notification }: NotificationResponse): NotificationTap {
  const { identifier, content } = notification.request;
  return { id: identifier, data: content.data };
}

export function subscribeNotificationTaps(listener: (tap: NotificationTap) => void): () => void {
  const subscription = addNotificationResponseReceivedListener((response) =>
    listener(tapOf(response)),
  );
  return () => subscription.remove();
}

/** Also the one that started the app. Android may give it again in a later run. */
export async function getLastNotificationTap(): Promise<NotificationTap | null> {
  const response = getLastNotificationResponse();
  return response && tapOf(response);
}

export async function forgetLastNotificationTap(): Promise<void> {
  clearLastNotificationResponse();
}
