/*
 * Turns a failure of group, binding or invitation work into a sentence for the rider. The table is
 * tried first; a failure it doesn't cover goes to ownWords, together with a general text about the
 * connection.
 */
import {
  failureText,
  ownWords,
  WHILE_SUSPENDED,
  type FailureTexts,
} from '@/lib/backend/failureText';

import { WHILE_FULL } from './storageFull';

/**
 * Some of these keys are thrown on the phone, such as pending_command in inviteToRide. Changing
 * such a message there without changing it here would lose its text.
 */
const RIDE_FAILURES: FailureTexts = [
  WHILE_FULL,
  [['group_conflict'], 'Компания изменилась на другом устройстве. Откройте приглашение ещё раз.'],
  [
    ['command_conflict', 'pending_command'],
    'Предыдущая отправка могла выполниться. Повторите её с прежним выбором.',
  ],
  [
    ['recipient_unavailable', 'invalid_recipients'],
    'Состав друзей или клуба изменился. Проверьте выбранных участников.',
  ],
  [['rate_limited'], 'Слишком много приглашений. Попробуйте позже.'],
  [['owner_required'], 'Закрыть компанию может только её организатор.'],
  [['open_sos'], 'Сначала закройте активный сигнал помощи.'],
  [['group_unavailable', 'invitation_unavailable'], 'Компания или приглашение больше недоступны.'],
  [['account_changed', 'Аккаунт'], 'Аккаунт изменился. Откройте экран заново.'],
  [['PGRST202', 'does not exist', 'schema cache'], 'Совместные заезды ещё недоступны на сервере.'],
  WHILE_SUSPENDED,
  [
    ['forbidden', 'event_membership_required'],
    'Нет доступа к этой компании. Для закрытого выезда нужно принять участие.',
  ],
  [['session_changed'], 'Запись уже изменилась. Приглашение можно открыть позже.'],
];

/** What went wrong with a group, a binding or an invitation, in the rider's words. */
export function rideError(failure: unknown): string {
  // The null stands for no match and lets ownWords take over; a default text in its place would
  // make that call unreachable.
  return (
    failureText(failure, RIDE_FAILURES, null) ??
    ownWords(failure, 'Нет ответа сервера. Проверьте соединение и повторите действие.')
  );
}
