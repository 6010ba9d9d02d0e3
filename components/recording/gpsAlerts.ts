import { showAlert } from '@/lib/platform/alerts';
import { openAppSettings } from '@/lib/platform/links';

export function openGpsSettings(): void {
  openAppSettings().catch(() =>
    showAlert('Настройки недоступны', 'Откройте настройки приложения на телефоне.'),
  );
}

/** For a start, or with `paused` a resume, that GPS has not followed. */
export function showGpsStartFailure(paused = false): void {
  showAlert(
    paused ? 'Запись осталась на паузе' : 'Запись не началась',
    'Не удалось запустить GPS. Проверьте разрешение на геопозицию и повторите попытку.',
    [
      { text: 'Понятно', style: 'cancel' },
      { text: 'Настройки', onPress: openGpsSettings },
    ],
  );
}
