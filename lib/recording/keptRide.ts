import {
  notificationPermissionAllowed,
  sendLocalNotification,
} from '@/lib/notifications/phoneNotifications';
import { getAppActivity } from '@/lib/platform/appState';
import { getNotificationPermission } from '@/lib/platform/notifications';

/*
 * The server can end a rider's session in the middle of a ride. The ride stays on the phone for its
 * rider, who has to learn that nothing is recorded until the next sign-in.
 */

export const KEPT_RIDE = 'Заезд сохранён на телефоне. Войдите, чтобы продолжить запись.';

/** With the app in front the sign-in screen says the same. */
export async function announceKeptRide(): Promise<void> {
  if (getAppActivity() === 'active') return;
  if (!notificationPermissionAllowed(await getNotificationPermission())) return;
  await sendLocalNotification('Запись заезда остановлена', KEPT_RIDE);
}
