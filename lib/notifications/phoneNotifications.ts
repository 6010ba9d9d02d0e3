import { randomUuid } from '@/lib/platform/crypto';
import {
  dismissNotification,
  getPresentedNotifications,
  type NotificationPermission,
  saveNotificationChannel,
  scheduleNotification,
} from '@/lib/platform/notifications';

const CHANNEL_ID = 'default';

/** Apple's full, quiet and temporary permission. */
const ALLOWED_BY_IOS: readonly unknown[] = [2, 3, 4];

export function notificationPermissionAllowed({
  status,
  ios,
}: Pick<NotificationPermission, 'status' | 'ios'>): boolean {
  return status === 'granted' || ALLOWED_BY_IOS.includes(ios?.status);
}

/** What all notifications come through but those of the garage. */
export function saveDefaultChannel(): Promise<void> {
  return saveNotificationChannel(CHANNEL_ID, 'VELQ', [0, 250, 250, 250]);
}

/** Tells the rider something at once, without the server. A tap only opens the app. */
export async function sendLocalNotification(title: string, body: string): Promise<void> {
  await saveDefaultChannel();
  await scheduleNotification({
    id: randomUuid(),
    title,
    body,
    data: {},
    channelId: CHANNEL_ID,
    atMs: null,
  });
}

/** After a sign-out: what others wrote to the rider is not for whoever has the phone next. */
export async function clearTray(): Promise<void> {
  for (const { id } of await getPresentedNotifications()) await dismissNotification(id);
}
