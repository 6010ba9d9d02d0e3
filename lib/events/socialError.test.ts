/*
 * Feeds raw failure messages to the three translators and looks for a telling piece of each
 * Russian text.
 */
import { eventDeletionError, socialError, socialReadError } from './socialError';

// Some rows guard the order of the patterns: 'event_not_cancelled' also contains 'cancelled' and
// must not get the text for a closed event. The last two cover what no pattern fits: a message
// already in the rider's words is kept, and an unknown code gets the general text.
test.each([
  ['event_not_cancelled', /уже восстановлен/],
  ['event_closed', /срок этого действия/],
  ['revision_conflict', /Анонс уже изменился/],
  ['public_text_rejected', /недопустимое выражение/],
  ['permission denied for table social_events', /Недостаточно прав/],
  ['function public.social_x(uuid) does not exist', /обновление серверной части/],
  ['TypeError: Failed to fetch', /этот же черновик/],
  ['Загрузка отменена.', /^Загрузка отменена\.$/],
  ['unauthorized', /^Не удалось выполнить/],
])('%s', (message, text) => {
  expect(socialError({ message })).toMatch(text);
});

test('a failed deletion has words of its own', () => {
  expect(eventDeletionError(new Error('event_not_cancelled'))).toMatch('Сначала отмените');
  expect(eventDeletionError(new Error('network'))).toMatch('уже мог быть удалён');
  expect(eventDeletionError(new Error('forbidden'))).toMatch('Недостаточно прав');
});

test('a failed look at something never speaks of a change', () => {
  expect(socialReadError(new TypeError('Failed to fetch'))).toMatch('повторите загрузку');
  expect(socialReadError(new Error('forbidden'))).toMatch('Недостаточно прав');
});
