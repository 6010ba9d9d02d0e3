import { isRaceDate } from '@/lib/races/raceDates';
import { eventSearchText } from '@/lib/search/documents';
import { matchesSearch } from '@/lib/search/score';

import { itemIsPast, localDay, type DiscoveryItem } from './discovery';

/** In the order of the choice. */
export const periodLabels = {
  upcoming: 'Предстоящие',
  today: 'Сегодня',
  tomorrow: 'Завтра',
  weekend: 'В выходные',
  dates: 'Выбрать даты',
  past: 'Прошедшие',
} as const;

export type DiscoveryPeriod = keyof typeof periodLabels;

/** Days are written YYYY-MM-DD and compare as texts. */
export interface DiscoveryFilters {
  kind: 'all' | 'race' | 'ride';
  query: string;
  period: DiscoveryPeriod;
  /** Of the period "dates"; without `to` it is one day. */
  from?: string;
  to?: string;
  /** Only where friends of the rider go. */
  friends: boolean;
  discipline: 'all' | 'mx' | 'enduro';
}

/** What the rider and friends plan, by the key of the discovery item. */
export type AttendanceRows = Readonly<Record<string, { saved: boolean; friend_count: number }>>;

export function defaultDiscoveryFilters(): DiscoveryFilters {
  return { kind: 'all', query: '', period: 'upcoming', friends: false, discipline: 'all' };
}

/** At noon, so that no change to summer time moves the date. */
function shiftDay(day: string, days: number): string {
  const date = new Date(`${day}T12:00:00`);
  date.setDate(date.getDate() + days);
  return localDay(date);
}

function discoveryRange(filters: DiscoveryFilters, now: Date): { from?: string; to?: string } {
  const today = localDay(now);
  const { period, from, to = from } = filters;
  switch (period) {
    case 'today':
      return { from: today, to: today };
    case 'tomorrow':
      return { from: shiftDay(today, 1), to: shiftDay(today, 1) };
    case 'weekend': {
      // On a Sunday it is the weekend that ends with it.
      const saturday = shiftDay(today, now.getDay() === 0 ? -1 : 6 - now.getDay());
      return { from: saturday, to: shiftDay(saturday, 1) };
    }
    case 'dates':
      return { from, to };
    default:
      return {};
  }
}

/** What the rider has to mend before the filters can be used, or null. */
export function discoveryValidation({ period, from, to = from }: DiscoveryFilters): string | null {
  if (period !== 'dates') return null;
  const isInOrder = isRaceDate(from) && isRaceDate(to) && from <= to;
  return isInOrder ? null : 'Выберите начало и конец периода по порядку.';
}

/** The items that pass the filters, the earliest first. */
export function selectDiscoveryItems(
  items: readonly DiscoveryItem[],
  filters: DiscoveryFilters,
  attendance: AttendanceRows,
  now = new Date(),
): DiscoveryItem[] {
  if (discoveryValidation(filters)) return [];
  const { kind, discipline, period, friends, query } = filters;
  const { from, to } = discoveryRange(filters, now);
  return items
    .filter(
      (item) =>
        (kind === 'all' || item.kind === kind) &&
        (discipline === 'all' || item.discipline === discipline) &&
        (period !== 'past' || itemIsPast(item, now)) &&
        (period !== 'upcoming' || !itemIsPast(item, now)) &&
        (!from || item.endDay >= from) &&
        (!to || item.day <= to) &&
        (!friends || (attendance[item.key]?.friend_count ?? 0) > 0) &&
        matchesSearch(eventSearchText(item), query),
    )
    .sort(
      (left, right) =>
        (period === 'past' ? -1 : 1) * left.day.localeCompare(right.day) ||
        left.key.localeCompare(right.key),
    );
}

export interface DiscoveryChip {
  key: string;
  label: string;
  /** Laid over the filters, it removes this one. */
  clear: Partial<DiscoveryFilters>;
}

/** The filters in force that the rider can take away one by one. */
export function discoveryChips(filters: DiscoveryFilters): DiscoveryChip[] {
  const { period, from, to = from, friends, discipline } = filters;
  const chips: DiscoveryChip[] = [];
  if (period !== 'upcoming') {
    const dates = `${from ?? 'Дата'} — ${to ?? ''}`;
    chips.push({
      key: 'period',
      label: period === 'dates' ? dates : periodLabels[period],
      clear: { period: 'upcoming', from: undefined, to: undefined },
    });
  }
  if (friends) chips.push({ key: 'friends', label: 'Друзья едут', clear: { friends: false } });
  if (discipline !== 'all') {
    chips.push({
      key: 'discipline',
      label: discipline === 'mx' ? 'Мотокросс' : 'Эндуро',
      clear: { discipline: 'all' },
    });
  }
  return chips;
}
