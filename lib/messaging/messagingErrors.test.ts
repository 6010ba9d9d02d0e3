/*
 * Checks how long each kind of failure makes a message wait, and which sentence the rider reads
 * when a failure carries codes or seconds.
 */
import {
  messagingActionError,
  messagingError,
  messagingReadError,
  retryDelay,
} from './messagingErrors';

it.each([
  [{ message: 'media_processing_pending' }, 2000],
  [{ message: 'rate_limit', details: 'retry_after=0' }, 1000],
  [{ message: 'dm_rate_limit', details: 'retry_after=7' }, 7000],
  [{ message: 'rate_limit' }, 60_000],
  [new TypeError('Failed to fetch'), 15_000],
  [undefined, 15_000],
  [{ message: 'blocked' }, null],
])('tries again after %j in due time', (error, delay) => {
  expect(retryDelay(error)).toBe(delay);
});

it('takes the first text that fits', () => {
  // Two codes stand in one message, so the order of the rows in `QUEUE_TEXTS` decides: `blocked`
  // comes above `dm_accept_required`, and moving it below would change this answer.
  const both = new Error('blocked dm_accept_required');
  expect(messagingError(both)).toBe('Диалог недоступен из-за блокировки. Текст сохранён.');
  expect(messagingError({ message: 'rate_limit', details: 'retry_after=7' })).toBe(
    'Слишком много сообщений. Повтор возможен через 7 сек.',
  );
  expect(messagingActionError(new Error('forbidden'))).toBe(
    'Диалог недоступен для текущего аккаунта. Войдите снова.',
  );
  expect(messagingReadError(undefined, 'историю')).toBe(
    'Не удалось загрузить историю. Проверьте подключение и обновите экран.',
  );
});
