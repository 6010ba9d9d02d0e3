import { DATABASE_PROBLEM_TEXTS } from '@/lib/platform/databaseProblem';

import { ownWords } from './failureText';

test.each([
  ['Заезд уже завершён.', true],
  ['«Лес» уже закрыт.', true],
  [DATABASE_PROBLEM_TEXTS.openElsewhere, true],
  ['invalid input syntax for type uuid: "Лес"', false],
  ['Network request failed', false],
  ['', false],
])('"%s" is meant for riders: %s', (message, isMeant) => {
  expect(ownWords(new Error(message), null)).toBe(isMeant ? message : null);
});
