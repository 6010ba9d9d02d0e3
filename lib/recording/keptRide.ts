import { getAppActivity } from '@/lib/platform/appState';
import {
  hasNotificationPermission,
  saveNotificationChannel,
  scheduleNotification,
} from '@/lib/platform/notifications';

/*
 * The server can end a rider's session in the middle of a ride. The ride stays on the phone for its
 * rider, who has to learn that nothing is recorded until the next sign-in.
 */

export const KEPT_RIDE = 'Заезд сохранён на телефоне. Войдите, чтобы продолжить запись.';

const CHANNEL = { id: 'ride', name: 'Заезд' };

/** With the app in front the sign-in screen says the same. */
export async function announceKeptRide(): Promise<void> {
  if (getAppActivity() === 'active' || !(await hasNotificationPermission())) return;
  await saveNotificationChannel(CHANNEL.id, CHANNEL.name);
  await scheduleNotification({
    id: 'kept-ride',
    title: 'Запись заезда остановлена',
    body: KEPT_RIDE,
    data: {},
    channelId: CHANNEL.id,
    atMs: null,
  });
}
