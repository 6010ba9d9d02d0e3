/*
 * Pins down the rules for guides that need no screen: money, company sizes, dates and deadlines,
 * the wording of failures, and what a profile's state permits. Cases spread a small change over
 * the shared `terms`, `form`, `guide` or `state`, so changing one of these shifts several expected
 * values. Where the current time matters it is passed in, which keeps the results fixed.
 */
import { CHAT_TERMS_VERSION, type ChatState } from '@/lib/safety/chatSafety';

import {
  calendarDate,
  offerDeadline,
  requestedDatesError,
  shiftCalendarDate,
  zoneLabel,
} from './dates';
import { requestErrors } from './forms';
import { guideError } from './guideError';
import { bookingPlaces, parseRubles, partyNumber, priceLabel, totalPrice } from './pricing';
import {
  canSubmitProfile,
  matchingProfileDraft,
  organizingBlockReason,
  profileErrors,
  profileStatus,
  profileSubmissionError,
} from './profileRules';
import type { GuideProfileForm, GuideRecord, PriceTerms } from './records';

/**
 * Amounts are in hundredths of a ruble: 300_000 is 3000 rubles, here for each person and each day.
 */
const terms: PriceTerms = {
  price_minor: 300_000,
  price_unit: 'person',
  price_period: 'day',
  price_from: false,
  days: 3,
};
/**
 * Formatted prices and dates may contain no-break spaces. `\s` matches them too, so the expected
 * texts can use ordinary ones.
 */
const plain = (text: string) => text.replace(/\s/g, ' ');
const WRONG_PRICE = 'Укажите стоимость в рублях, не более двух знаков после запятой.';

// Spaces around a price are dropped, but one inside it is refused. Ten million rubles is the last
// sum accepted; one hundredth more gets a message of its own.
test.each<[string, number | string]>([
  ['1500', 150_000],
  [' 0,5 ', 50],
  ['10000000', 1_000_000_000],
  ['10000000,01', 'Стоимость слишком велика.'],
  ['1 500', WRONG_PRICE],
  [',5', WRONG_PRICE],
  ['1,555', WRONG_PRICE],
  ['1,5,5', WRONG_PRICE],
  ['', WRONG_PRICE],
])('%p rubles are %p', (text, expected) => {
  // The type of the expected value picks the check: a number is a result, a string is part of the
  // message thrown.
  if (typeof expected === 'number') expect(parseRubles(text)).toBe(expected);
  else expect(() => parseRubles(text)).toThrow(expected);
});

test('sums hold for the largest company and the longest route', () => {
  // 300_000 × 4 people × 3 days.
  expect(totalPrice(terms, 4)).toBe(3_600_000);
  // 1_000_000_000 × 50 people × 30 days, far beyond 32 bits but still an exact integer in a
  // double.
  expect(totalPrice({ ...terms, price_minor: 1_000_000_000, days: 30 }, 50)).toBe(1.5e12);
  // A price for the group and the whole trip is multiplied by neither people nor days.
  expect(totalPrice({ ...terms, price_unit: 'group', price_period: 'trip' }, 9)).toBe(300_000);
  expect(() => totalPrice(terms, 51)).toThrow('Проверьте цену, число дней и участников.');
  expect(plain(priceLabel({ ...terms, price_minor: 500_050, price_from: true }))).toBe(
    'от 5 000,5 ₽ / чел. / день',
  );
});

test('companies are counted by what is free', () => {
  expect(partyNumber('05')).toBe(5);
  expect(() => partyNumber('0')).toThrow('Допустимо от 1 до 50.');
  // Three digits get the message about the number's form, not the one about its range that "0"
  // gets.
  expect(() => partyNumber('100')).toThrow('Укажите целое число участников.');
  // Seven of ten places are taken, so three are left for a company of six.
  expect(bookingPlaces('6', 10, 7)).toMatchObject({
    count: 6,
    remaining: 3,
    error: expect.stringContaining('нужно 6 мест, свободно 3'),
  });
  // More places taken than there are still leaves 0, not -1.
  expect(bookingPlaces('1', 4, 5)).toMatchObject({ remaining: 0 });
  const form = { dates: '2026-06-12', note: '', party: '3', rentals: '4' };
  // Rentals are bounded by the party of 3, not by the route's 6.
  expect(requestErrors(form, 6, true)).toEqual({ rentals: 'Допустимо от 0 до 3.' });
});

// Repeated days are reported before unreadable ones, as the two empty strings show. 29 February
// exists in 2028 but not in 2026.
test.each([
  [[], 'Выберите от одной до трёх подходящих дат.'],
  [['', ''], 'Подходящие даты не должны повторяться.'],
  [[''], 'Выберите дату в календаре.'],
  [['2026-02-29'], 'Выберите дату в календаре.'],
  [['2026-02-01', '2026-01-31'], 'Выберите сегодняшнюю или будущую дату.'],
  [['2028-02-29', '2026-02-01'], undefined],
])('of the days %j one reads %p', (dates, expected) => {
  // At this instant it is already 2 February in Moscow, yet 1 February still counts as today.
  expect(requestedDatesError(dates, new Date('2026-02-01T23:00:00Z'))).toBe(expected);
});

test('days and deadlines don’t slip', () => {
  expect(plain(calendarDate('2026-06-05'))).toBe('5 июня 2026 г.');
  expect(calendarDate('скоро')).toBe('скоро');
  expect(shiftCalendarDate('2026-12-31', 1)).toBe('2027-01-01');
  expect(shiftCalendarDate('', 1)).toBe('');
  const now = Date.parse('2026-06-01T10:00:00Z');
  // A trip ten hours away must be answered by its start; one five days away, within 48 hours of
  // `now`.
  expect(offerDeadline('2026-06-01T20:00:00Z', now)).toBe('2026-06-01T20:00:00.000Z');
  expect(offerDeadline('2026-06-06T10:00:00Z', now)).toBe('2026-06-03T10:00:00.000Z');
  // A start equal to `now` is too late, and unreadable text is refused with the same message.
  for (const start of ['2026-06-01T10:00:00Z', 'soon']) {
    expect(() => offerDeadline(start, now)).toThrow('Начало поездки должно быть в будущем.');
  }
  expect(zoneLabel('Asia/Kamchatka')).toBe('Камчатка (UTC+12:00)');
  expect(zoneLabel('Europe/Berlin')).toBe('Europe/Berlin');
});

test.each([
  ['account_changed', 'Аккаунт изменился. Откройте экран заново.'],
  ['invalid_photos', 'Можно добавить не больше 6 фотографий.'],
  ['invalid_price_minor', 'Укажите стоимость маршрута в рублях.'],
  ['invalid_response', 'Проверьте заполнение полей. Не удалось сохранить изменения.'],
  ['relation "x" does not exist', 'Раздел гидов ещё не включён на сервере.'],
  ['Допустимо от 1 до 50.', 'Допустимо от 1 до 50.'],
  ['public_text_rejected forbidden', expect.stringContaining('недопустимое выражение')],
  ['Network request failed', expect.stringContaining('она не создаст дубль')],
])('the failure %p is told as %p', (message, text) => {
  // Some rows expect only part of the text through an asymmetric matcher, which toEqual honours
  // and toBe would not.
  expect(guideError({ message })).toEqual(text);
});

const form: GuideProfileForm = {
  title: '🏍🏔🌲',
  description: 'Вожу по хребтам над морем',
  experience: 'Десять лет',
  areas: [{ label: 'Сочи', searchArea: { cityId: '1' } } as GuideProfileForm['areas'][number]],
  photos: [],
};

test('a profile names real places and has all texts', () => {
  expect(profileErrors(form)).toEqual({});
  const [area] = form.areas;
  const wrong = { ...form, title: 'а'.repeat(101), areas: [{ ...area!, searchArea: undefined }] };
  // A label alone doesn't make an area valid; it needs its searchArea. Comparing the keys as an
  // array fixes their order as well.
  expect(Object.keys(profileErrors(wrong))).toEqual(['title', 'areas']);
});

const guide: GuideRecord = {
  id: 'a',
  revision: 4,
  state: 'approved',
  hidden: false,
  suspended: false,
  note: '',
  draft: form,
  data: form,
  programs: [],
};

test('each state of a profile says what the guide can do', () => {
  // While a new version is pending, the approved one stays in the catalogue, so the guide can't
  // edit but can still organize.
  expect(profileStatus({ ...guide, state: 'pending' })).toMatchObject({
    visibility: 'В каталоге видна ранее одобренная версия',
    canEdit: false,
    canOrganize: true,
  });
  const hidden = { ...guide, hidden: true };
  expect(profileStatus(hidden)).toMatchObject({ canShow: true, canOrganize: false });
  expect(organizingBlockReason(hidden)).toContain('Анкета скрыта из каталога');
  expect(organizingBlockReason({ ...guide, state: 'changes' })).toBeUndefined();
  expect(canSubmitProfile(guide, false)).toBe(false);
  // A draft counts only for the revision it was begun on; null matches a profile that has none
  // yet. An area without its fields makes the stored draft unusable.
  expect(matchingProfileDraft({ revision: 4, form }, 5)).toBeUndefined();
  expect(matchingProfileDraft({ revision: null, form }, null)).toBe(form);
  expect(matchingProfileDraft({ revision: 4, form: { ...form, areas: [{}] } }, 4)).toBeUndefined();
});

test('the first obstacle to sending a profile is named', () => {
  const state: ChatState = {
    enabled: true,
    terms_accepted: false,
    terms_version: CHAT_TERMS_VERSION,
    phone_verified: true,
    account_deletion_pending: false,
    suspended: false,
    is_moderator: false,
  };
  expect(profileSubmissionError(state)).toBeUndefined();
  // With two obstacles at once, the deletion of the account is named before the suspension.
  expect(
    profileSubmissionError({ ...state, account_deletion_pending: true, suspended: true }),
  ).toContain('Удаление аккаунта');
  expect(profileSubmissionError({ ...state, terms_version: '2099-01-01' })).toContain(
    'Правила обновились',
  );
});
