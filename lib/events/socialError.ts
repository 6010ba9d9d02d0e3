/*
 * Translates failures of social actions into Russian sentences for the rider. Changes, plain reads
 * and deletions differ in what may be said when no answer came: after a change it may have been
 * saved, after a read there is nothing to save. The read and deletion variants therefore deal with
 * their own cases first and leave the rest to the general translation.
 */
import { errorMessage } from '@/lib/backend/errorMessage';
import { ownWords, TOO_OFTEN, WHILE_SUSPENDED } from '@/lib/backend/failureText';
import { publicTextServerError } from '@/lib/publicText/publicTextPolicy';

/**
 * Matches anywhere in the message and in any case, so 'TypeError: Failed to fetch' counts. There
 * is no g flag, so the shared pattern keeps no position between calls.
 */
const NO_ANSWER = /network|fetch|abort|timeout/i;

/** Nobody knows what became of the request. */
export const hasNoAnswer = (error: unknown) => NO_ANSWER.test(errorMessage(error));

/** The first one that fits the message counts. */
const SOCIAL_FAILURES: readonly (readonly [RegExp, string])[] = [
  [
    /User interaction is not allowed|errSecInteractionNotAllowed/i,
    'Защищённое хранилище временно недоступно. Разблокируйте телефон и повторите загрузку.',
  ],
  [
    /event_membership_required/,
    'Для совместной записи отметьтесь «Поеду» и примите приглашение в закрытый выезд.',
  ],
  [/open_sos/, 'Сначала закройте активный сигнал помощи.'],
  [/group_unavailable|invitation_unavailable/, 'Группа или приглашение больше недоступны.'],
  [/search_expired/, 'Поиск уже завершён. Обновите состояние и начните новый.'],
  [/audience_immutable/, 'Приватность опубликованного выезда изменить нельзя.'],
  [/friends_only/, 'В этот выезд можно приглашать только подтверждённых друзей.'],
  [/invite_contacts_only/, 'Можно позвать своих друзей или участников своих клубов.'],
  [/rider_unavailable/, 'Выбранных райдеров сейчас нельзя пригласить.'],
  [/blocked/, 'Действие недоступно из-за блокировки.'],
  [/invitees_required/, 'Выберите хотя бы одного человека для приглашения.'],
  // Of characters that nobody sees.
  [/social_events_title_check/, 'Введите название: хотя бы 3 символа.'],
  [/event_limit/, 'У вас уже 50 предстоящих событий. Отмените ненужные, чтобы добавить новое.'],
  [/limit_exceeded/, TOO_OFTEN[1]],
  [
    /PGRST202|function.*does not exist|schema cache/i,
    'Функция ещё недоступна на сервере. Требуется обновление серверной части.',
  ],
  [/conflict/i, 'Анонс уже изменился. Обновите карточку и внесите правки в актуальную версию.'],
  [/suspended/, WHILE_SUSPENDED[1]],
  [/forbidden|permission|42501/i, 'Недостаточно прав. Обновите карточку или войдите снова.'],
  [/event_not_cancelled/, 'Выезд уже восстановлен или изменён. Обновите карточку.'],
  [/account_changed/, 'Аккаунт изменился. Откройте форму заново.'],
  [
    /cancelled|past|event_closed|not_upcoming/i,
    'Событие отменено или срок этого действия уже истёк. Обновите карточку.',
  ],
  [
    NO_ANSWER,
    'Нет ответа сервера. Изменение могло сохраниться. Обновите карточку; при повторе публикации используйте этот же черновик.',
  ],
];

/** What went wrong with an event, a group ride or a search for riders, in the rider's words. */
export function socialError(
  error: unknown,
  otherwise = 'Не удалось выполнить действие. Попробуйте ещё раз.',
): string {
  const message = errorMessage(error);
  // A rejected public text goes first, then the table from top to bottom, then the fallback.
  // Narrow patterns must stand above broad ones: 'event_not_cancelled' would otherwise be caught
  // by the later /cancelled|past/. A new code belongs above any pattern that it happens to
  // contain.
  return (
    publicTextServerError(error) ??
    SOCIAL_FAILURES.find(([pattern]) => pattern.test(message))?.[1] ??
    ownWords(error, otherwise)
  );
}

/** The same for what was only read: there is no change that may have been saved. */
export function socialReadError(error: unknown): string {
  // Has to come before socialError, whose own text for a missing answer says that the change may
  // have been saved.
  return hasNoAnswer(error)
    ? 'Нет ответа сервера. Проверьте соединение и повторите загрузку.'
    : socialError(error);
}

/** The same for the deletion of a cancelled event. */
export function eventDeletionError(error: unknown): string {
  const message = errorMessage(error);
  // The general table answers this code by saying that the outing was already restored or changed;
  // for a deletion the rider needs to hear which step comes first.
  if (message.includes('event_not_cancelled')) {
    return 'Сначала отмените выезд и обновите карточку.';
  }
  if (message.includes('event_media_busy')) {
    return 'В чате ещё обрабатывается вложение. Повторите удаление немного позже.';
  }
  // Without an answer the deletion may have gone through, so the text sends the rider to refresh
  // the card instead of simply trying again.
  return hasNoAnswer(error)
    ? 'Нет ответа сервера. Обновите карточку: выезд уже мог быть удалён.'
    : socialError(error);
}
