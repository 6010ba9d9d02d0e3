/*
 * Follows the forms of guides and riders from typed text to the values sent: trips, offers,
 * requests and route drafts, and then the texts shown about a trip. Each case starts from a valid
 * form and changes a few fields, so the errors it expects come from these alone. The clock is
 * fixed, because the forms compare dates with the current time; moving it would change which
 * starts and deadlines are valid.
 */
import { offerForm, readOffer } from './offerForm';
import { isAsSaved, matchingProgramDraft, priceExample, programDraft } from './programForm';
import type { GuideProgram, GuideRequest, GuideTrip, ProgramTerms } from './records';
import { readRequest } from './requestForm';
import { isOfferExpired, isOtherDay } from './requestState';
import { readTrip, readTripOffer, tripForm, type SavedTrip } from './tripForm';
import { placesText, rideDoubt } from './tripRules';

const NOW = Date.parse('2026-06-01T09:00:00Z');

jest.mock('@/lib/platform/clock', () => ({
  ...jest.requireActual('@/lib/platform/clock'),
  // Jest lifts this mock above the imports and doesn't let its factory use an outer constant such
  // as NOW, so the instant is written out again. The two must stay equal.
  wallTime: () => Date.parse('2026-06-01T09:00:00Z'),
}));

/**
 * Three days at 150_050 each make 450_150 for one person and 900_300 for two, the total that the
 * requests below carry.
 */
const TERMS: ProgramTerms = {
  title: 'Хребет Ачишхо',
  description: 'Подъём по лесной дороге',
  difficulty: 'intermediate',
  included: 'Гид, ужин',
  excluded: '',
  cancellation: 'За три дня бесплатно',
  photos: [],
  rental: false,
  days: 3,
  max_party: 6,
  price_minor: 150_050,
  price_unit: 'person',
  price_period: 'day',
  price_from: false,
};
const program = (change: Partial<ProgramTerms> = {}): GuideProgram => ({
  id: 'route',
  guide_id: 'guide',
  revision: 3,
  published: true,
  suspended: false,
  data: { ...TERMS, ...change },
});
const PLACE = {
  latitude: 43.6,
  longitude: 39.7,
  city: 'Сочи',
  region: 'Краснодарский край',
  country: 'Россия',
  label: 'Сочи',
};

describe('a trip', () => {
  // tripForm fills in 09:00 and 18:00 and leaves the end date empty, so the trip ends on the day
  // it starts unless a case sets another.
  const form = {
    ...tripForm([program()]),
    startDate: '2026-06-12',
    place: PLACE,
    meeting: ' У заправки ',
    capacity: '6',
  };
  const LENGTH = 'Продолжительность поездки — от 15 минут до 30 дней.';

  // Both limits of the length are inclusive: 09:00 to 09:15 passes, and so does 12 June 09:00 to
  // 12 July 09:00. A capacity that can't be read counts as 1, which the default minimum of 1 still
  // fits, so only one error appears.
  test.each([
    ['lasts 15 minutes', { endTime: '09:15' }, {}],
    ['lasts 14 minutes', { endTime: '09:14' }, { endDate: LENGTH }],
    ['lasts 30 days', { endDate: '2026-07-12', endTime: '09:00' }, {}],
    ['lasts longer', { endDate: '2026-07-12', endTime: '09:01' }, { endDate: LENGTH }],
    [
      'began already',
      { startDate: '2026-05-30' },
      { date: 'Начало поездки должно быть в будущем.' },
    ],
    ['has half a place', { capacity: '3,5' }, { capacity: 'Укажите целое число участников.' }],
    ['has more places than the route', { capacity: '7' }, { capacity: 'Допустимо от 1 до 6.' }],
    ['wants more riders than places', { minimum: '7' }, { minimum: 'Допустимо от 1 до 6.' }],
  ])('that %s', (_, change, errors) => {
    expect(readTrip({ ...form, ...change }, [program()]).errors).toEqual(errors);
  });

  it('has an exact price', () => {
    const routes = [program({ price_from: true })];
    expect(readTrip(form, routes).errors).toEqual({
      program: 'Для набора группы выберите маршрут с точной ценой.',
    });
  });

  it('keeps what riders have applied for, also after the route is gone and the trip has begun', () => {
    // The start is in the past and has 30 seconds, which a form with hours and minutes can't hold.
    // They survive only because a locked trip returns its saved plan without reading the form's
    // dates.
    const saved: SavedTrip = {
      program_id: 'gone',
      starts_at: '2026-05-30T06:00:30.000Z',
      ends_at: '2026-05-30T16:00:30.000Z',
      timezone: 'Asia/Omsk',
      place: PLACE,
      meeting: 'У моста',
      coordinate: { latitude: 43.58, longitude: 39.73 },
      capacity: 4,
      minimum: 2,
      pricing: { ...TERMS, max_party: 10 },
    };
    // Nine places exceed the 6 of the listed route but fit the 10 in the saved pricing, which sets
    // the limit once riders have applied.
    const changed = { ...tripForm([program()], saved), capacity: '9', meeting: 'У реки' };
    expect(readTrip(changed, [program()], saved, true)).toEqual({
      errors: {},
      input: { ...saved, capacity: 9, meeting: 'У реки' },
    });
  });

  it('for a company that named no route says by when to answer, and who rents', () => {
    const offer = {
      ...form,
      ...{ capacity: '2', rentals: '1', total: '250,50', expiryDate: '2026-06-12' },
    };
    // The answer is due at 18:00 by default, nine hours after the trip starts that day. One day
    // earlier, below, is in time.
    expect(readTripOffer(offer, [program()]).errors).toEqual({
      rentals: 'В этом маршруте нет аренды. Выберите маршрут с арендой или укажите 0.',
      expires: 'Срок принятия должен быть в будущем, до начала поездки.',
    });
    const right = { ...offer, expiryDate: '2026-06-11' };
    // 18:00 in Moscow is 15:00 UTC, and "250,50" rubles become 25_050.
    expect(readTripOffer(right, [program({ rental: true })]).input).toMatchObject({
      capacity: 2,
      party_size: 2,
      rentals: 1,
      total_minor: 25_050,
      meeting: 'У заправки',
      starts_at: '2026-06-12T06:00:00.000Z',
      expires_at: '2026-06-11T15:00:00.000Z',
    });
  });
});

describe('an answer to a request', () => {
  const request = (change: Partial<GuideRequest> = {}): GuideRequest => ({
    id: 'request',
    revision: 1,
    status: 'requested',
    guide_id: 'guide',
    guide_name: '',
    profile_id: 'rider',
    client_name: '',
    event_id: null,
    data: {
      program_id: 'route',
      program_title: TERMS.title,
      program: TERMS,
      party_size: 2,
      rentals: 0,
      note: '',
      requested_dates: ['2026-06-12', '2026-06-14'],
      dates: '',
      total_minor: 900_300,
    },
    offer: null,
    ...change,
  });

  it('proposes the first day, the length of the route and its price for the company', () => {
    const form = offerForm(request(), program(), PLACE);
    // Three days from 12 June end on 14 June, as the first day counts.
    expect(form).toMatchObject({ startDate: '2026-06-12', endDate: '2026-06-14', total: '9003' });
    const { input } = readOffer(form, request(), program());
    // Untouched, the form gives the company 48 hours from the fixed clock to answer.
    expect(input).toMatchObject({
      starts_at: '2026-06-12T06:00:00.000Z',
      ends_at: '2026-06-14T15:00:00.000Z',
      expires_at: '2026-06-03T09:00:00.000Z',
      total_minor: 900_300,
      capacity: 2,
    });
    const offer = { data: input!, expires_at: input!.expires_at };
    const again = request({ status: 'offered', offer });
    // No place is passed this time: an offer already made brings its own, and the form comes out
    // as it was first filled in.
    expect(offerForm(again, program(), null)).toEqual(form);

    expect(isOfferExpired(again, Date.parse(input!.expires_at) - 1)).toBe(false);
    // An offer has expired at the very millisecond of its deadline, not one later.
    expect(isOfferExpired(again, Date.parse(input!.expires_at))).toBe(true);
    expect(isOtherDay(again)).toBe(false);
    // Half past midnight in Moscow, still the day before in UTC.
    const late = { ...input!, starts_at: '2026-06-12T21:30:00.000Z' };
    // In Moscow this trip starts on 13 June, between the two days asked for, 12 and 14 June.
    expect(isOtherDay({ ...again, offer: { ...offer, data: late } })).toBe(true);
  });

  it('says all that is missing', () => {
    const form = offerForm(request(), program(), null);
    const wrong = { ...form, startDate: '', endDate: '', total: '1,555', cancellation: ' ' };
    // One pass reports all five fields. The single space counts as no text, and "1,555" has one
    // decimal too many.
    expect(readOffer(wrong, request(), program()).errors).toEqual({
      date: 'Выберите будущую дату и время начала.',
      end: 'Проверьте окончание поездки.',
      place: 'Выберите место поездки.',
      price: 'Укажите итоговую цену за всю компанию в рублях.',
      cancellation: 'Введите от 3 до 2000 символов.',
    });
    // Start and end fall on the same minute, and a trip of no length is refused.
    const still = { ...form, place: PLACE, endDate: '2026-06-12', endTime: '09:00' };
    expect(readOffer(still, request(), program()).errors).toEqual({
      end: 'Окончание должно быть позже начала; максимум 30 дней.',
    });
  });
});

it('asks a guide only for what the route has', () => {
  const draft = { party: '2', rentals: '0', dates: ['2026-06-12'], note: ' Едем впервые ' };
  expect(readRequest(draft, program()).input).toMatchObject({
    program_revision: 3,
    party_size: 2,
    requested_dates: ['2026-06-12'],
    note: 'Едем впервые',
  });
  const wrong = { ...draft, party: '7', rentals: '1', dates: ['2026-05-12'] };
  // The route's lack of rental takes the place of any other message about rentals.
  expect(readRequest(wrong, program()).errors).toEqual({
    dates: 'Выберите сегодняшнюю или будущую дату.',
    party: 'Допустимо от 1 до 6.',
    rentals: 'Для этого маршрута нужен свой мотоцикл.',
  });
});

it('knows when a route is as it was saved, and which draft belongs to it', () => {
  const draft = programDraft('route', TERMS);
  expect(draft).toMatchObject({ price: '1500.5', days: '3', max: '6' });
  // The saved terms have no pace, so typing one is a change, while an empty string counts as the
  // same as none.
  const typed = { ...draft, form: { ...draft.form, pace: 'Быстро' } };
  expect(isAsSaved(typed, program())).toBe(false);
  expect(isAsSaved({ ...typed, form: { ...typed.form, pace: '' } }, program())).toBe(true);

  // Going through JSON stands for a draft kept in storage. The revision stored with it decides
  // whether it fits and isn't part of what comes back.
  const stored = JSON.parse(JSON.stringify({ ...typed, revision: 3 }));
  expect(matchingProgramDraft(stored, 3)).toEqual(typed);
  expect(matchingProgramDraft(stored, 4)).toBeUndefined();
  expect(matchingProgramDraft(null, null)).toBeUndefined();
});

it('counts what two would pay, or one where no more can go', () => {
  const example = (max: string, price = '100') =>
    priceExample({ ...programDraft('route', TERMS), max, price }).replace(/\s/g, ' ');
  // 100 rubles × 2 people × 3 days; a route for one person is reckoned for one.
  expect(example('8')).toBe('Пример: 2 чел., весь маршрут (3 дн.) — 600 ₽.');
  expect(example('1')).toBe('Пример: 1 чел., весь маршрут (3 дн.) — 300 ₽.');
  expect(example('8', '')).toBe('Укажите цену, число дней и размер компании для примера расчёта.');
});

// The last digit picks the word, except from 11 to 14: hence 12 differs from 22.
test.each([
  [1, 'место'],
  [3, 'места'],
  [5, 'мест'],
  [12, 'мест'],
  [21, 'место'],
  [22, 'места'],
])('%i %s', (count, word) => expect(placesText(count)).toBe(`${count} ${word}`));

test('a ride on another day than the trip reads when the trip is', () => {
  const doubt = (starts_at: string) =>
    rideDoubt(
      { event: { starts_at, duration_minutes: 60, timezone: 'Asia/Omsk' } } as GuideTrip,
      NOW,
    );
  expect(doubt('2026-06-01T09:30:00Z')).toMatch(/^Поездка начнётся 1 июня 2026 г\..*15:30\.$/);
  // Begun at 08:30 and lasting 60 minutes, the trip is still on at 09:00.
  expect(doubt('2026-06-01T08:30:00Z')).toBeUndefined();
  // It ends at 19:00 UTC on 31 May, which is 01:00 on 1 June in Omsk, so the text names the local
  // day.
  expect(doubt('2026-05-31T18:00:00Z')).toMatch(/^Поездка закончилась 1 июня 2026 г\..*01:00\.$/);
});
