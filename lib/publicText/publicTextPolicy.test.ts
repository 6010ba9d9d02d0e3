/*
 * Guards the obscenity check from both sides: ordinary words that resemble obscene ones have to
 * pass, and disguised obscene ones have to be found. Further tests pin how pieces of a word are
 * joined, which fields of a record are examined, and which errors count as a refusal. A change to
 * the policy's rules or letter tables has to satisfy both word lists at once.
 */
import {
  assertPublicFields,
  PUBLIC_TEXT_MESSAGE,
  publicTextServerError,
  publicTextViolation,
} from './publicTextPolicy';

/** Words and phrases that hold an obscene root by accident, in one of the three spellings. */
const ORDINARY = `
  бляха; бляхой; эбонит; эбонитовый; хлебать; страховка; застрахуй; употребление; мандарин; команда;
  рубль; корабля; дебаты; учебник; вебинар; веб-аналитика; себестоимость; требуется эндурист;
  подъезд; приеду завтра; при здании гаража; при здоровье; доп. издержки; зап. изделия; П. И. Дорохов;
  ну и ладно; разжуй; похудел; худой мотор; хулиган; психуй; у них уютно; ах, уйдём;
  продевать стропу; перевал; её баланс; её вал; и обвал; и обалденный вид; и о бане; Ева Т.; Ева Львовна;
  ЭБУ, чип-тюнинг; в ЭБУ тоже; e-book; ebay; 4х4; сшить чехол; щиток; шлюз; Сукко; Suzuki; Husqvarna;
  Hyosung; hyena; Фукуока; ФСК; за Лупполово; Mud Academy; Гондурас; гондола; Гандан; бледный; Влад;
  педаль; резь; фагот; нигерия; скипидар; Оскорбление; ёжик в ТУМАНЕ; Ш0ССЕ
`
  .split(';')
  .map((text) => text.trim());

/** One for each rule and for each way of hiding a word. */
const OBSCENE = `
  хуйня; нахуй; ни хуя; охуенно; пиздец; распиздяй; заебись; ёбаный; долбоёб; бля; блядский; мудак;
  пидорас; гондон; залупа; шлюха; сука; fucking; bullshit; bitch; asshole; cunt;
  ХУЙНЯ; хууууй; х у й; х.у-й; xyй; huy; cyka; $uka; е.б.а.т.ь; е-ба-ть; ё б а н ы й; пи3дец; fuсk; блядь в лесу
`
  .split(';')
  .map((text) => text.trim());

// Null means that none of the three spellings broke a rule, from any starting word.
test.each(ORDINARY)('lets "%s" pass', (text) => {
  expect(publicTextViolation(text)).toBeNull();
});

// The added words hide a soft hyphen, a zero-width space and a combining accent, written as
// escapes because they can't be seen in the source. Only the prefix of the rule id is checked, not
// which rule caught the word.
test.each([...OBSCENE, 'ху\u00ADй', 'с\u200Bука', 'е\u0301баный'])('finds "%s"', (text) => {
  expect(publicTextViolation(text)).toMatch(/^(ru|en)-/);
});

test('a word in pieces counts while the pieces are short', () => {
  // All pieces here have at most three letters, so they are joined until the rule matches.
  expect(publicTextViolation('муд а ки')).toBe('ru-mudak');
  // The first piece has four letters, which ends the joining before the second is added.
  expect(publicTextViolation('муда ки')).toBeNull();
  expect(publicTextViolation(' 2 — 6! ')).toBeNull();
});

test('checks the fields that others see, and only texts', () => {
  // The number in `bio` is skipped, so it is the name that fails.
  expect(() => assertPublicFields('profiles', { name: 'Сука', bio: 5 })).toThrow(
    PUBLIC_TEXT_MESSAGE,
  );
  // The same word passes in `city`, which the policy doesn't list for profiles.
  expect(() => assertPublicFields('profiles', { bio: null, city: 'Сука' })).not.toThrow();
});

test('recognises a refusal by the backend and by itself', () => {
  const refusals = [
    { message: 'error: public_text_rejected (bio)' },
    new Error(PUBLIC_TEXT_MESSAGE),
  ];
  expect(refusals.map(publicTextServerError)).toEqual([PUBLIC_TEXT_MESSAGE, PUBLIC_TEXT_MESSAGE]);
  // The check's own message has to match exactly, so one trailing space makes it a different
  // error; a bare string isn't taken for a backend error.
  const others = [null, 'public_text_rejected', {}, new Error(`${PUBLIC_TEXT_MESSAGE} `)];
  expect(others.map(publicTextServerError)).toEqual([null, null, null, null]);
});
