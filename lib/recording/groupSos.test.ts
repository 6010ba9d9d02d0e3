import { sosError } from './groupSos';

const NO_ANSWER = 'SOS не подтверждён.';

test.each([
  ['Network request failed', NO_ANSWER],
  ['upstream connect error', NO_ANSWER],
  ['sos_closed', 'Не удалось выполнить действие. Попробуйте ещё раз.'],
  ['open_sos', 'Сначала закройте активный сигнал помощи.'],
  ['Заезд уже завершён или изменился.', 'Заезд уже завершён или изменился.'],
])('after "%s" the rider who called for help reads "%s"', (message, text) => {
  expect(sosError(new Error(message), NO_ANSWER)).toBe(text);
});
