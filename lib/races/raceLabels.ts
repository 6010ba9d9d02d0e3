import type { Race, RaceDiscipline } from './race';
import { isRaceDate } from './raceDates';
import { checkRaces } from './raceError';

const DISCIPLINES: Record<RaceDiscipline, string> = {
  motocross: 'Мотокросс',
  supercross: 'Суперкросс',
  enduro: 'Эндуро',
  hard_enduro: 'Хард-эндуро',
};

/** As in "5 мая"; `Intl` differs between devices in what stands around it. */
const OF_MONTH = [
  'января',
  'февраля',
  'марта',
  'апреля',
  'мая',
  'июня',
  'июля',
  'августа',
  'сентября',
  'октября',
  'ноября',
  'декабря',
];
const MONTHS = [
  'Январь',
  'Февраль',
  'Март',
  'Апрель',
  'Май',
  'Июнь',
  'Июль',
  'Август',
  'Сентябрь',
  'Октябрь',
  'Ноябрь',
  'Декабрь',
];

export function disciplineLabel(discipline: RaceDiscipline): string;
export function disciplineLabel(discipline: string): string | undefined;
export function disciplineLabel(discipline: string): string | undefined {
  return DISCIPLINES[discipline as RaceDiscipline];
}

/** Texts are the same race or town when they agree in this form. */
export function raceSearchText(text: string): string {
  return text.toLocaleLowerCase('ru-RU').replaceAll('ё', 'е').replace(/\s+/gu, ' ').trim();
}

export function raceDateLabel(
  { start_date: start, end_date: end }: Pick<Race, 'start_date' | 'end_date'>,
  withYear = false,
): string {
  checkRaces(isRaceDate(start) && isRaceDate(end) && start <= end, 'дата для отображения');
  const parts = (date: string) => {
    const [year = '', month, day] = date.split('-');
    return { year, day: String(Number(day)), month: OF_MONTH[Number(month) - 1]! };
  };
  const [first, last] = [parts(start), parts(end)];
  const words = ({ day, month }: typeof first) => `${day} ${month}`;
  if (first.year !== last.year) {
    return `${words(first)} ${first.year} — ${words(last)} ${last.year}`;
  }
  const year = withYear ? ` ${last.year}` : '';
  if (start === end) return words(last) + year;
  if (first.month === last.month) return `${first.day}–${words(last)}${year}`;
  return `${words(first)} — ${words(last)}${year}`;
}

export function raceLocationLabel({
  city,
  region,
  place,
  country_code: country,
}: Pick<Race, 'city' | 'region' | 'place' | 'country_code'>): string {
  // A town that is a region of its own is named once.
  const names = new Map(
    [city, region].flatMap((name) => (name ? [[raceSearchText(name), name]] : [])),
  );
  const label = [...names.values()].join(', ') || place || 'Место уточняется';
  const isAbroad = country === 'BY' && !label.toLocaleLowerCase('ru-RU').includes('беларус');
  return isAbroad ? `${label}, Беларусь` : label;
}

/** For a month written YYYY-MM. */
export function raceMonthLabel(month: string): string {
  checkRaces(isRaceDate(`${month}-01`), 'месяц для отображения');
  return `${MONTHS[Number(month.slice(5)) - 1]} ${month.slice(0, 4)}`;
}
