import { ACCOUNT_CHANGED, UNAUTHORIZED } from '@/lib/account/accountGuard';
import { failureText, ownWords, type FailureTexts } from '@/lib/backend/failureText';

const TEXTS: FailureTexts = [
  [
    ['PGRST202', 'PGRST205', '42P01', '42883'],
    'Гараж сохранён на устройстве. Облачное обслуживание ещё не подключено.',
  ],
  [
    [ACCOUNT_CHANGED, UNAUTHORIZED, 'forbidden', '42501'],
    'Аккаунт изменился или доступ к мотоциклу недоступен. Изменения сохранены на устройстве.',
  ],
  [
    ['garage_event_id_conflict'],
    'Сервер обнаружил другое содержимое записи с тем же ID. Локальные данные сохранены.',
  ],
  [
    ['invalid_garage', 'garage_confirmation_invalid', 'invalid_list'],
    'Сервер не подтвердил запись гаража. Локальные данные сохранены.',
  ],
];

/** Why the garage could not be brought in line with the backend. */
export function garageSyncText(error: unknown): string {
  return failureText(
    error,
    TEXTS,
    'Не удалось синхронизировать гараж. Изменения сохранены на устройстве; повтор безопасен.',
  );
}

/** Why work on this device failed. Codes become words; a message in words is shown as it is. */
export function garageFailureText(error: unknown): string {
  return failureText(
    error,
    TEXTS,
    ownWords(error, 'Не удалось сохранить гараж. Попробуйте ещё раз.'),
  );
}
