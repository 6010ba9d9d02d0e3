import { DEFAULT_RIDE_RADIUS_KM, isSearchRadiusKm } from '@/lib/geo/discoveryRadius';
import { isRaceDate } from '@/lib/races/raceDates';
import { localDate, shiftDay } from '@/lib/time/calendar';

import { validPoint } from './discovery';
import type { DiscoveryFilters, DiscoveryPeriod, DiscoverySort } from './discoveryItem';
import type { EventExperience } from './event';

/** In the order of the choice. */
export const periodLabels: Readonly<Record<DiscoveryPeriod, string>> = {
  upcoming: 'Предстоящие',
  today: 'Сегодня',
  tomorrow: 'Завтра',
  weekend: 'В выходные',
  dates: 'Выбрать даты',
  past: 'Прошедшие',
};

/** In the order of the choice. */
export const sortLabels: Readonly<Record<DiscoverySort, string>> = {
  date: 'Ближайшие по дате',
  newest: 'Недавно добавленные',
  distance: 'Ближайшие по расстоянию',
};

export const DISCIPLINE_CHOICES = { all: 'Любая', mx: 'Мотокросс', enduro: 'Эндуро' } as const;

/** As riders call themselves; events have other words. */
export const LEVEL_LABELS: Readonly<Record<EventExperience, string>> = {
  beginner: 'Новичок',
  intermediate: 'Средний опыт',
  advanced: 'Опытный',
};

export function defaultDiscoveryFilters(): DiscoveryFilters {
  return {
    kind: 'all',
    query: '',
    period: 'upcoming',
    friends: false,
    discipline: 'all',
    location: 'anywhere',
    areaScope: 'city',
    radiusKm: DEFAULT_RIDE_RADIUS_KM,
    sort: 'date',
  };
}

interface DayRange {
  from?: string;
  to?: string;
}

export function discoveryRange(filters: DiscoveryFilters, now: number): DayRange {
  const today = localDate(now);
  const { period, from, to = from } = filters;
  switch (period) {
    case 'today':
      return { from: today, to: today };
    case 'tomorrow':
      return { from: shiftDay(today, 1), to: shiftDay(today, 1) };
    case 'weekend': {
      // On a Sunday it is the weekend that ends with it.
      const weekday = new Date(now).getDay();
      const saturday = shiftDay(today, weekday === 0 ? -1 : 6 - weekday);
      return { from: saturday, to: shiftDay(saturday, 1) };
    }
    case 'dates':
      return { from, to };
    default:
      return {};
  }
}

function isAreaUsable({ area, areaScope }: DiscoveryFilters): boolean {
  if (!area || (areaScope === 'city' && !area.city)) return false;
  return !!area.region || !!area.searchArea?.cityId;
}

/** What the rider has to mend before the filters can be used, or null. */
export function discoveryValidation(filters: DiscoveryFilters): string | null {
  const { period, from, to = from, location, sort, sortOrigin, origin, radiusKm } = filters;
  if (period === 'dates' && !(isRaceDate(from) && isRaceDate(to) && from <= to)) {
    return 'Выберите начало и конец периода по порядку.';
  }
  if (location === 'area' && !isAreaUsable(filters)) return 'Выберите город или область.';
  if (sort === 'distance' && !validPoint(sortOrigin)) {
    return 'Определите свою геопозицию для сортировки по расстоянию.';
  }
  if (location !== 'nearby') return null;
  if (!validPoint(origin)) return 'Выберите точку на карте или определите свою позицию.';
  return isSearchRadiusKm(radiusKm) ? null : 'Укажите радиус больше 0 и не более 20 000 км.';
}

/** A radius that the filters don't measure by may be anything that the rider has typed. */
export function withUsableRadius(filters: DiscoveryFilters): DiscoveryFilters {
  const isUsable = isSearchRadiusKm(filters.radiusKm);
  return isUsable ? filters : { ...filters, radiusKm: DEFAULT_RIDE_RADIUS_KM };
}

export interface DiscoveryChip {
  key: string;
  label: string;
  /** Laid over the filters, it removes this one. */
  clear: Partial<DiscoveryFilters>;
}

export function periodLabel({ period, from, to = from }: DiscoveryFilters): string {
  return period === 'dates' ? `${from ?? 'Дата'} — ${to ?? ''}` : periodLabels[period];
}

export function radiusLabel({ radiusKm, origin }: DiscoveryFilters): string {
  return `До ${radiusKm} км · ${origin?.label || 'Точка'}`;
}

/** The town or region of the filters by its name. */
export function areaName({ area, areaScope }: DiscoveryFilters): string | undefined {
  return areaScope === 'city' ? area?.city : area?.region;
}

/** The filters in force that the rider can take away one by one. */
export function discoveryChips(filters: DiscoveryFilters): DiscoveryChip[] {
  const { period, friends, discipline, location, experience, pace } = filters;
  const chips: DiscoveryChip[] = [];
  const add = (key: string, label: string, clear: DiscoveryChip['clear']) =>
    chips.push({ key, label, clear });

  if (period !== 'upcoming') {
    const clear = {
      period: 'upcoming',
      from: undefined,
      to: undefined,
      weekendOnly: false,
    } as const;
    add('period', periodLabel(filters), clear);
  }
  if (friends) add('friends', 'Друзья едут', { friends: false });
  if (discipline !== 'all') {
    add('discipline', DISCIPLINE_CHOICES[discipline], { discipline: 'all' });
  }
  if (location !== 'anywhere') {
    const label = location === 'nearby' ? radiusLabel(filters) : areaName(filters) || 'Место';
    add('location', label, { location: 'anywhere' });
  }
  if (experience) add('experience', LEVEL_LABELS[experience], { experience: undefined });
  if (pace) add('pace', `Темп: ${pace}`, { pace: undefined });
  return chips;
}

/** The same with the kind of event in front, for whoever shows it among the chips. */
export function kindChips(kind: DiscoveryFilters['kind']): DiscoveryChip[] {
  if (kind === 'all') return [];
  const label = kind === 'race' ? 'Гонки' : 'Выезды';
  return [{ key: 'kind', label, clear: { kind: 'all', weekendOnly: false } }];
}
