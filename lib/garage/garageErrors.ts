import { ACCOUNT_CHANGED } from '@/lib/account/accountGuard';
import { errorMessage } from '@/lib/backend/errorMessage';

/** The first text with a code that the failure carries counts. */
const TEXTS: readonly [text: string, codes: readonly string[]][] = [
  [
    'Гараж сохранён на устройстве. Облачное обслуживание ещё не подключено.',
    ['PGRST202', 'PGRST205', '42P01', '42883'],
  ],
  [
    'Аккаунт изменился или доступ к мотоциклу недоступен. Изменения сохранены на устройстве.',
    [ACCOUNT_CHANGED, 'unauthorized', 'forbidden', '42501'],
  ],
  [
    'Сервер обнаружил другое содержимое записи с тем же ID. Локальные данные сохранены.',
    ['garage_event_id_conflict'],
  ],
  [
    'Сервер не подтвердил запись гаража. Локальные данные сохранены.',
    ['invalid_garage', 'garage_confirmation_invalid'],
  ],
];

function textOf(error: unknown): string | undefined {
  const { code = '' } = (error ?? {}) as { code?: unknown };
  const failure = `${String(code)} ${errorMessage(error)}`;
  return TEXTS.find(([, codes]) => codes.some((one) => failure.includes(one)))?.[0];
}

/** Why the garage could not be brought in line with the backend. */
export function garageSyncText(error: unknown): string {
  return (
    textOf(error) ??
    'Не удалось синхронизировать гараж. Изменения сохранены на устройстве; повтор безопасен.'
  );
}

/** Why work on this device failed. Codes become words; a message in words is shown as it is. */
export function garageFailureText(error: unknown): string {
  const message = error instanceof Error ? error.message : '';
  return textOf(error) ?? (message || 'Не удалось сохранить гараж. Попробуйте ещё раз.');
}
