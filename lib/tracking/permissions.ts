/*
 * Decides whether a ride may read the location, and asks the rider where needed. The steps run in
 * a fixed order: location services, the app's own disclosure, the foreground permission, then the
 * background one. A refusal gives false, while switched-off location services throw a
 * `TrackingError`, so a caller has to handle both.
 */
import { showAlert } from '@/lib/platform/alerts';
import {
  getBackgroundPermission,
  getForegroundPermission,
  hasServicesEnabled,
  requestBackgroundPermission,
  requestForegroundPermission,
} from '@/lib/platform/location';

import { TrackingError } from './trackingError';

const DISCLOSURE =
  'VELQ собирает точное местоположение для записи маршрута, расстояния и скорости даже в фоне — ' +
  'когда приложение закрыто или экран заблокирован. Маршрут сохраняется на устройстве и ' +
  'синхронизируется с вашим аккаунтом VELQ. Если вы включаете совместный заезд, текущая позиция ' +
  'также передаётся его участникам. Запись начинается по вашему нажатию и останавливается кнопкой ' +
  '«Завершить». Для записи с заблокированным экраном предоставьте доступ к геолокации «Разрешить в ' +
  'любом режиме» в настройках Android.';

export async function assertLocationServices(): Promise<void> {
  if (await hasServicesEnabled()) return;
  throw new TrackingError(
    'LOCATION_SERVICES_DISABLED',
    'Геолокация выключена на телефоне. Включите её в настройках и повторите запись.',
  );
}

/** App stores demand the rider's consent to background location before the system asks. */
async function confirmBackgroundLocationDisclosure(): Promise<boolean> {
  // A background permission already held skips the dialog, so a ride started later isn't
  // interrupted by it.
  if ((await getBackgroundPermission()).granted) return true;
  // Both buttons and a dismissal settle the promise; without `onDismiss` a touch beside the dialog
  // would leave the caller waiting forever.
  return new Promise((resolve) => {
    showAlert(
      'Геолокация во время заезда',
      DISCLOSURE,
      [
        { text: 'Не сейчас', style: 'cancel', onPress: () => resolve(false) },
        { text: 'Продолжить', onPress: () => resolve(true) },
      ],
      { cancelable: true, onDismiss: () => resolve(false) },
    );
  });
}

/**
 * Whether a ride may use the location. Without `interactive` nothing is asked. The background
 * permission is wanted, not needed: the recording service works without it.
 */
export async function requestPermissions(interactive = true): Promise<boolean> {
  // Runs before the `interactive` check, so even a silent call can throw.
  await assertLocationServices();
  if (!interactive) return (await getForegroundPermission()).granted;
  if (!(await confirmBackgroundLocationDisclosure())) return false;
  if (!(await requestForegroundPermission()).granted) return false;
  // Neither a refusal nor an error counts here: the foreground permission is enough for true.
  await requestBackgroundPermission().catch(() => undefined);
  return true;
}
