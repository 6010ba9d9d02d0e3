import {
  failureText,
  hasCode,
  ownWords,
  TOO_OFTEN,
  WHILE_SUSPENDED,
  type FailureTexts,
} from '@/lib/backend/failureText';
import { publicTextServerError } from '@/lib/publicText/publicTextPolicy';

const CLUB_FAILURES: FailureTexts = [
  [['invalid_location'], 'Выберите город на карте. Город и регион должны быть определены.'],
  [['invite_contacts_only'], 'Можно позвать своих друзей или участников своих клубов.'],
  WHILE_SUSPENDED,
  [['forbidden'], 'Это действие вам недоступно.'],
  [['club_not_found'], 'Клуб закрыт или не найден.'],
  [['account_changed'], 'Аккаунт изменился. Откройте экран заново.'],
  [['phone_verification_required'], 'Подтвердите номер телефона.'],
  [['club_conflict'], 'Данные клуба изменились. Обновите карточку.'],
  [['request_conflict'], 'Заявка уже изменилась. Обновите карточку.'],
  [['club_members_changed'], 'Состав клуба изменился. Выберите участников заново.'],
  [
    ['friends_only'],
    'В режиме «Только друзья» можно пригласить только друзей. Для одноклубников выберите «По приглашению».',
  ],
  [['blocked'], 'Действие недоступно из-за блокировки.'],
  [['rider_unavailable'], 'Выбранных райдеров сейчас нельзя пригласить.'],
  [['already_member'], 'Райдер уже состоит в клубе.'],
  [['request_pending'], 'Заявка или приглашение уже ожидает ответа.'],
  [['transfer_owner_first'], 'Передайте владение другому участнику. Пустой клуб можно закрыть.'],
  [['invitation_limit'], 'Можно пригласить до 100 человек.'],
  [['command_conflict'], 'Данные повторной команды отличаются. Обновите экран.'],
  // Of the outing to which the club is invited.
  [['event_closed'], 'Событие отменено или уже началось. Обновите карточку.'],
  [['invitation_unavailable'], 'Приглашение больше недоступно.'],
  [['event_limit'], 'У вас уже 50 предстоящих событий. Отмените ненужные, чтобы добавить новое.'],
  TOO_OFTEN,
  [['club_limit'], 'Один райдер может владеть не более чем 20 клубами.'],
  [['PGRST202', 'does not exist'], 'Клубы ещё не включены на сервере.'],
];

/** What went wrong with a club or an invitation, in the rider's words. A plain code will do. */
export function clubError(failure: unknown): string {
  const error = typeof failure === 'string' ? { message: failure } : failure;
  return (
    publicTextServerError(error) ??
    failureText(error, CLUB_FAILURES, null) ??
    ownWords(error, 'Не удалось выполнить действие. Проверьте сеть и повторите.')
  );
}

/** Somebody else has changed the club, or the command has been sent with other data. */
export function isClubConflict(error: unknown): boolean {
  return hasCode(error, 'club_conflict') || hasCode(error, 'command_conflict');
}
