import { showAlert } from '@/lib/platform/alerts';
import { openAppSettings } from '@/lib/platform/links';
import { STORAGE_FULL } from '@/lib/recording/storageFull';
import { useSessionStore } from '@/lib/stores/sessionStore';

export function openGpsSettings(): void {
  openAppSettings().catch(() =>
    showAlert('Настройки недоступны', 'Откройте настройки приложения на телефоне.'),
  );
}

/** For a start, or with `paused` a resume, that has not led to a recording. */
export function showGpsStartFailure(paused = false): void {
  const title = paused ? 'Запись осталась на паузе' : 'Запись не началась';
  if (useSessionStore.getState().isStorageFull) {
    showAlert(title, STORAGE_FULL);
    return;
  }
  showAlert(
    title,
    'Не удалось запустить GPS. Проверьте разрешение на геопозицию и повторите попытку.',
    [
      { text: 'Понятно', style: 'cancel' },
      { text: 'Настройки', onPress: openGpsSettings },
    ],
  );
}
