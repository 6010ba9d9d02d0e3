/*
 * Builds a dataset of races from a short list of trials and the current time. `trialRaces` finds
 * the coming Saturday and hands it to `raceOf`, which turns each trial's day offsets into dates,
 * fills in defaults and gives every part that needs a source the address of its race. Nothing here
 * reads the clock itself: the moment comes in as an argument, so the same moment in the same time
 * zone gives the same dataset. Ids and source addresses come from a trial's position in the list.
 */
import { createHash } from 'node:crypto';

import { localDate } from '@/lib/time/calendar';
import type { Race, RaceDataset } from '@/lib/races/race';

/*
 * Races that nobody holds, for trying out the app: each says so itself. They stand in towns that do
 * have a track, around the day on which they are planted.
 */

const DAY_MS = 86_400_000;
/**
 * The domain is reserved for examples, so addresses built on it belong to no real organizer.
 */
const SITE = 'https://example.org/velq-trial-races';
const NOTE = 'Это пробная запись для знакомства с приложением: такой гонки нет.';

/** What differs between them; days count from the next Saturday. */
type Trial = Partial<Omit<Race, 'start_date' | 'end_date' | 'schedule_local'>> &
  Pick<Race, 'title' | 'discipline' | 'city' | 'region'> & {
    /**
     * Counted from the Saturday, and may be negative: 0 is that Saturday, 13 the Friday before the
     * second weekend after it, and -7 a week earlier.
     */
    start: number;
    /**
     * Counts the first day too, so 2 from a Saturday ends on the Sunday.
     */
    days: number;
    /**
     * Here `day` counts from the first day of the race, not from the Saturday: 1 is its second
     * day. The entries reach the race in the order in which they are written, without sorting.
     */
    schedule?: [day: number, time: string, label: string][];
    /**
     * The file name without its extension. Without it the race has no poster.
     */
    posterName?: string;
  };

/**
 * Add new trials at the end. The place in this list becomes the number in the id and in the source
 * address, so one put in the middle gives the later races the identity of their neighbours.
 */
const TRIALS: readonly Trial[] = [
  {
    title: 'Пробная гонка · Кубок Коврова',
    discipline: 'motocross',
    city: 'Ковров',
    region: 'Владимирская область',
    place: 'Мотокроссовая трасса к югу от города',
    coordinates: {
      latitude: 56.32973,
      longitude: 41.28529,
      precision: 'published_pin',
      source_url: '',
    },
    start: 0,
    days: 2,
    summary: `Два дня мотокросса: в субботу тренировки и квалификация, в воскресенье по два заезда в каждом классе. ${NOTE}`,
    organizer: 'Пробный мотоклуб',
    schedule: [
      [1, '11:00', 'Первые заезды'],
      [0, '09:00', 'Регистрация и техническая комиссия'],
      [0, '12:00', 'Тренировки по классам'],
      [0, '15:30', 'Квалификация'],
      [1, '14:00', 'Вторые заезды'],
      [1, '16:30', 'Награждение'],
    ],
    posterName: 'motocross',
    registration_url: `${SITE}/kovrov/register`,
    registration_kind: 'web_form',
    regulations_url: `${SITE}/kovrov/rules`,
    contacts: [
      { kind: 'phone', value: '+70000000000', label: 'Секретариат', source_url: '' },
      { kind: 'telegram', value: `${SITE}/kovrov/chat`, label: 'Чат участников', source_url: '' },
      { kind: 'email', value: 'race@example.org', label: 'Вопросы по регламенту', source_url: '' },
    ],
    entry_fee: {
      summary: '3 000 ₽',
      details: ['Дети до 14 лет: 1 500 ₽', 'В день гонки: 3 500 ₽'],
      source_url: '',
    },
    classes: ['65 см³', '85 см³', '125 см³', 'Open', 'Ветераны 40+'],
    amenities: ['Вода для мойки', 'Кафе', 'Место для палаток'],
  },
  {
    title: 'Пробная гонка · Лесной эндуро-спринт',
    discipline: 'enduro',
    city: 'Егорьевск',
    region: 'Московская область',
    start: 7,
    days: 1,
    summary: `Три круга по лесу, 18 километров каждый, на время. ${NOTE}`,
    schedule: [[0, '10:00', 'Старт первого круга']],
    posterName: 'enduro',
    registration_url: `${SITE}/egorievsk/terms`,
    registration_kind: 'platform_app_instructions',
    entry_fee: { summary: '2 500 ₽', details: [], source_url: '' },
    classes: ['Хобби', 'Спорт'],
  },
  {
    title: 'Пробная гонка · Каменный пояс, хард-эндуро на три дня',
    discipline: 'hard_enduro',
    city: 'Трёхгорный',
    region: 'Челябинская область',
    start: 13,
    days: 3,
    summary: `Пролог, горный день и финал на выбывание. ${NOTE}`,
    date_note: 'В первый день — только приезд и пролог.',
    posterName: 'hard-enduro',
  },
  {
    title: 'Пробная гонка · Ночной суперкросс',
    discipline: 'supercross',
    city: 'Казань',
    region: 'Республика Татарстан',
    start: 28,
    days: 1,
    summary: `Короткая трасса под прожекторами. ${NOTE}`,
  },
  {
    title: 'Пробная гонка · Отменённый кубок',
    discipline: 'motocross',
    city: 'Тула',
    region: 'Тульская область',
    start: 8,
    days: 1,
    summary: `Так выглядит гонка, которую отменили. ${NOTE}`,
    status: 'cancelled',
    cancellation: { reason: 'Трассу размыло дождями.', confirmed_at: '', source_url: '' },
  },
  {
    title: 'Пробная гонка · Лесной марафон без точки на карте',
    discipline: 'enduro',
    city: null,
    region: 'Республика Карелия',
    place: 'Лесной лагерь, о котором участникам сообщат за три дня',
    start: 15,
    days: 1,
    summary: `Так выглядит гонка, место которой ещё не назвали. ${NOTE}`,
    uncertainty: ['Место старта организатор пришлёт участникам.'],
  },
  {
    title: 'Пробная гонка · Осенний кубок (перенос)',
    discipline: 'motocross',
    city: 'Гатчина',
    region: 'Ленинградская область',
    coordinates: {
      latitude: 59.5651,
      longitude: 30.1282,
      precision: 'locality',
      source_url: '',
    },
    start: 14,
    days: 1,
    summary: `Так выглядит гонка, которую перенесли. ${NOTE}`,
    date_note: 'Перенос: новая дата пока неизвестна. Показана прежняя.',
  },
  {
    title: 'Пробная гонка · Неманский кросс',
    discipline: 'motocross',
    country_code: 'BY',
    city: 'Гродно',
    region: 'Гродненская область',
    coordinates: {
      latitude: 53.6884,
      longitude: 23.8258,
      precision: 'locality',
      source_url: '',
    },
    start: 21,
    days: 2,
    summary: `Гонка у соседей: взнос в белорусских рублях. ${NOTE}`,
    entry_fee: { summary: '90 BYN', details: [], currency: 'BYN', source_url: '' },
    classes: ['125 см³', 'Open'],
  },
  {
    title: 'Пробная гонка · Прошлые выходные',
    discipline: 'motocross',
    city: 'Раменское',
    region: 'Московская область',
    start: -7,
    days: 2,
    summary: `Так выглядит гонка, которая уже прошла. ${NOTE}`,
  },
];

/**
 * Returns a copy, so the shared trial keeps its own `source_url` however often the dataset is
 * built.
 */
const withSource = <Part extends { source_url: string }>(part: Part, source_url: string): Part => ({
  ...part,
  source_url,
});

/**
 * The order of the result matters. Defaults come first, the trial's own fields override them, as
 * `BY` does `RU`, and the parts that need a source come last. If `fields` were spread at the end,
 * it would put back coordinates, contacts and fees with the source written in the trial.
 */
function raceOf(trial: Trial, index: number, saturdayMs: number, now: string): Race {
  // Takes out what a race doesn't have, such as `start` and `days`, so that it isn't spread into
  // the result. `cancellation` is held back as well: it is added only where the trial has one,
  // with its source and time of confirmation filled in.
  const { start, days, schedule = [], posterName, cancellation, ...fields } = trial;
  // Also the key of the content hash. The hash covers the trial as written, with offsets instead
  // of dates, so planting it on another day leaves it unchanged, while an edit to the trial alters
  // it.
  const source = `${SITE}/${index + 1}`;
  // Days are added as spans of 24 hours to a noon. For a race that starts at 7, `day(0)` is the
  // Saturday a week later.
  const day = (offset: number) => localDate(saturdayMs + (start + offset) * DAY_MS);
  return {
    id: `5eed0007-0000-4000-8000-${String(index + 1).padStart(12, '0')}`,
    country_code: 'RU',
    start_date: day(0),
    end_date: day(days - 1),
    date_precision: 'date',
    starts_at: null,
    ends_at: null,
    timezone: null,
    place: null,
    organizer: null,
    source_url: source,
    source_name: 'Пробные данные VELQ',
    source_kind: 'organizer_announcement',
    source_urls: [source],
    fetched_at: now,
    source_hashes: { [source]: createHash('sha256').update(JSON.stringify(trial)).digest('hex') },
    summary: NOTE,
    status: 'announced',
    schedule_local: schedule.map(([offset, local_time, label]) => ({
      date: day(offset),
      local_time,
      label,
    })),
    uncertainty: [],
    registration_url: null,
    registration_kind: null,
    source_key: source,
    date_note: null,
    regulations_url: null,
    classes: [],
    amenities: [],
    ...fields,
    poster: posterName
      ? { url: `${SITE}/posters/${posterName}.jpg`, caption: trial.title, source_url: source }
      : null,
    coordinates: trial.coordinates ? withSource(trial.coordinates, source) : null,
    contacts: (trial.contacts ?? []).map((contact) => withSource(contact, source)),
    entry_fee: trial.entry_fee ? withSource(trial.entry_fee, source) : null,
    ...(cancellation && {
      cancellation: { ...withSource(cancellation, source), confirmed_at: now },
    }),
  };
}

/**
 * The scope reaches 30 days back and 60 ahead, and the list has to fit in it. The Saturday is at
 * most six days away, so starts from -7 to 28 fall between 7 days ago and 34 days ahead.
 */
export function trialRaces(nowMs: number): RaceDataset {
  // Noon in the local time zone is far from midnight on both sides, so a clock change of an hour
  // can't push a computed day onto its neighbour.
  const noon = new Date(nowMs).setHours(12, 0, 0, 0);
  // `getDay` is 0 on Sunday and 6 on Saturday. A Wednesday, 3, adds three days, a Sunday adds six,
  // and a Saturday adds none and counts as the coming one.
  const saturdayMs = noon + (6 - new Date(noon).getDay()) * DAY_MS;
  const now = new Date(nowMs).toISOString();
  return {
    schema_version: 1,
    dataset_id: 'velq-trial-races',
    scope: {
      country: 'Россия и Беларусь',
      from: localDate(noon - 30 * DAY_MS),
      to: localDate(noon + 60 * DAY_MS),
      disciplines: ['motocross', 'supercross', 'enduro', 'hard_enduro'],
    },
    generated_at: now,
    publication_note: NOTE,
    events: TRIALS.map((trial, index) => raceOf(trial, index, saturdayMs, now)),
    exclusions: [],
  };
}
