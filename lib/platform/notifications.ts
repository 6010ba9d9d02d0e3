import {
  AndroidImportance,
  cancelScheduledNotificationAsync,
  dismissNotificationAsync,
  getAllScheduledNotificationsAsync,
  getPermissionsAsync,
  getPresentedNotificationsAsync,
  type NotificationRequest,
  requestPermissionsAsync,
  SchedulableTriggerInputTypes,
  scheduleNotificationAsync,
  setNotificationChannelAsync,
} from 'expo-notifications';

import type { KnownNotification, LocalNotification } from './notifications.types';

export type * from './notifications.types';

/** False as well when the rider has switched the app's notifications off in the settings. */
export async function hasNotificationPermission(): Promise<boolean> {
  return (await getPermissionsAsync()).status === 'granted';
}

export async function requestNotificationPermission(): Promise<boolean> {
  return (await requestPermissionsAsync()).status === 'granted';
}

/** Channels are what riders see in the phone's settings; a known one gets the new name. */
export async function saveNotificationChannel(id: string, name: string): Promise<void> {
  await setNotificationChannelAsync(id, { name, importance: AndroidImportance.DEFAULT });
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
