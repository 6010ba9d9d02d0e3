/*
 * Picks and sorts the races for a list, and counts how many fall on each calendar day. Dates are
 * compared as YYYY-MM-DD text, which sorts in calendar order. A malformed day or month filter
 * gives an empty list, while a bad `today` or race range fails through `checkRaces`. The given
 * races are never changed.
 */
import { calendarDay, instantOf, localToday } from '@/lib/time/calendar';

import type { Race } from './race';
import { daysBetween, isRaceDate, MOST_RACE_DAYS } from './raceDates';
import { checkRaces } from './raceError';
import { raceSearchText } from './raceLabels';

/**
 * An omitted filter doesn't narrow the list, except `period`: without it past races are left out,
 * just as with "upcoming".
 */
export interface RaceFilters {
  period?: 'upcoming' | 'past';
  /** "mx" takes supercross in, "enduro" the hard one. */
  discipline?: 'all' | 'mx' | 'enduro';
  query?: string;
  /** YYYY-MM-DD */
  day?: string;
  /** YYYY-MM */
  month?: string;
  sort?: 'date' | 'newest';
}

const collator = new Intl.Collator('ru');
const DAY_MS = 86_400_000;

/**
 * Belarus is found under both of its Russian names; every other country code is searched as
 * Russia. Empty parts are dropped before joining.
 */
function searchedText({ title, city, region, place, country_code: country }: Race): string {
  const names = country === 'BY' ? 'Беларусь Белоруссия' : 'Россия';
  return raceSearchText([title, city, region, place, names].filter(Boolean).join(' '));
}

/**
 * A race without a usable time counts as 0 and so comes last among the newest.
 */
function seenAt({ first_seen_at: first, fetched_at: fetched }: Race): number {
  return instantOf(first ?? fetched) ?? 0;
}

function isOfDiscipline({ discipline }: Race, filter: RaceFilters['discipline']): boolean {
  if (!filter || filter === 'all') return true;
  // Two yes-or-no answers are compared, so "enduro" takes every race that is neither motocross nor
  // supercross.
  return (filter === 'mx') === (discipline === 'motocross' || discipline === 'supercross');
}

/** A new list. A race counts as coming through its last day. */
export function filterRaces(
  races: readonly Race[],
  { period, discipline, query = '', day, month, sort }: RaceFilters = {},
  today = localToday(),
): Race[] {
  checkRaces(isRaceDate(today), 'сегодняшняя дата');
  // A month is tested through its first day: "2026-13" becomes "2026-13-01", which is no date.
  if ((day && !isRaceDate(day)) || (month && !isRaceDate(`${month}-01`))) return [];
  const wanted = raceSearchText(query);
  // "newest" disregards the period; otherwise past races run from the latest start back, and
  // coming ones from the earliest on.
  const order = (a: Race, b: Race) => {
    if (sort === 'newest') return seenAt(b) - seenAt(a);
    const later = calendarDay(a.start_date) - calendarDay(b.start_date);
    return period === 'past' ? -later : later;
  };
  // A race from 30 September to 2 October is found under both months. Sorting works on the array
  // that `filter` made, and the final comparison by id keeps races with equal dates and titles in
  // a stable order.
  return races
    .filter(
      (race) =>
        race.end_date < today === (period === 'past') &&
        isOfDiscipline(race, discipline) &&
        (!wanted || searchedText(race).includes(wanted)) &&
        (!day || (race.start_date <= day && day <= race.end_date)) &&
        (!month || (race.start_date.slice(0, 7) <= month && month <= race.end_date.slice(0, 7))),
    )
    .sort((a, b) => order(a, b) || collator.compare(a.title, b.title) || (a.id < b.id ? -1 : 1));
}

/** How many of the races each day of the calendar has. */
export function raceDayCounts(
  races: readonly Pick<Race, 'start_date' | 'end_date'>[],
): Map<string, number> {
  // Days without a race get no entry.
  const counts = new Map<string, number>();
  for (const { start_date: start, end_date: end } of races) {
    checkRaces(isRaceDate(start) && isRaceDate(end) && start <= end, 'диапазон календаря');
    const days = daysBetween(start, end);
    checkRaces(
      days <= MOST_RACE_DAYS,
      `диапазон календаря: не более ${MOST_RACE_DAYS} календарного дня`,
    );
    for (let index = 0; index < days; index += 1) {
      // Day numbers are turned into UTC midnights and printed in UTC, so the local time zone can't
      // shift a date. A race from 30 September to 2 October adds one to each of three days.
      const day = new Date((calendarDay(start) + index) * DAY_MS).toISOString().slice(0, 10);
      counts.set(day, (counts.get(day) ?? 0) + 1);
    }
  }
  return counts;
}
