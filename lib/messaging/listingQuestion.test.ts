/*
 * Checks that a listing question survives being written and read back, and that text which differs
 * from the written form in any small way stays an ordinary message.
 */
import {
  listingQuestion,
  listingReference,
  questionLimit,
  readListingQuestion,
} from './listingQuestion';

const ID = '0C9A6DB0-3C7B-4C1B-9F0E-000000000001';
const boots = listingReference(ID, '  Мотоботы   Gaerne ')!;

test('a question and its listing are read back as they were written', () => {
  expect(boots.title).toBe('Мотоботы Gaerne');
  for (const question of ['Торг?', '  Размер?\n\nИ цвет?', '?'.repeat(questionLimit(boots))]) {
    expect(readListingQuestion(listingQuestion(boots, question))).toEqual({
      listing: boots,
      text: question,
    });
  }
  expect(() => listingQuestion(boots, ' ')).toThrow('Введите вопрос об объявлении.');
  // The title and link take 88 characters of the 2000 a message may have, which leaves 1912.
  expect(() => listingQuestion(boots, '🏍'.repeat(1913))).toThrow(
    'Сократите вопрос до 1912 символов.',
  );
});

test.each([
  ['two spaces in the title', `Объявление: Шлем  AGV\nvelqapp://classifieds/${ID}\n\nТорг?`],
  ['other line ends', `Объявление: Шлем\r\nvelqapp://classifieds/${ID}\r\n\r\nТорг?`],
  ['no question', `Объявление: Шлем\nvelqapp://classifieds/${ID}\n\n  `],
  ['an id that is none', `Объявление: Шлем\nvelqapp://classifieds/${'-'.repeat(36)}\n\nТорг?`],
])('%s: an ordinary message', (_, text) => {
  // The first text fails because the title is normalised and no longer equal, the second on the
  // carriage return, the third on its blank question. The dashes fit the pattern but fail isUUID.
  expect(readListingQuestion(text)).toBeNull();
});
