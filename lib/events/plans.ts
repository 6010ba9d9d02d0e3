import { shiftDay } from '@/lib/time/calendar';

import { byDay, itemOnDay } from './discovery';
import type { DiscoveryItem } from './discoveryItem';
import { matchesAttendance } from './matchesAttendance';
import type { AttendanceRows } from './selectDiscovery';

/** In the order of the choice. */
export const PLAN_SCOPES = {
  all: 'Все мои',
  going: 'Я еду',
  saved: 'Сохранённые',
  organizing: 'Организую',
} as const;

export type PlanScope = keyof typeof PLAN_SCOPES;

/** Of all that there is, what the rider goes to, has saved or organises; the earliest first. */
export function selectPlans(
  items: readonly DiscoveryItem[],
  attendance: AttendanceRows,
  identity: string | null | undefined,
  scope: PlanScope,
): DiscoveryItem[] {
  if (!identity) return [];
  const isPlanned = (item: DiscoveryItem) => {
    const row = attendance[item.key];
    const isOwn = item.source === 'event' && item.event.author_id === identity;
    if (scope === 'organizing') return isOwn;
    if (scope !== 'all') return matchesAttendance(row, scope);
    return isOwn || matchesAttendance(row, 'going') || matchesAttendance(row, 'saved');
  };
  return items.filter(isPlanned).sort(byDay);
}

export function calendarCountOnDay(items: readonly DiscoveryItem[], day: string): number {
  return items.filter((item) => itemOnDay(item, day)).length;
}

const MOST_DAYS = 366;

/** How many items there are on each day that has any. */
export function calendarCounts(items: readonly DiscoveryItem[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { day: first, endDay } of items) {
    let day = first;
    for (let walked = 0; walked < MOST_DAYS && day <= endDay; walked += 1) {
      counts.set(day, (counts.get(day) ?? 0) + 1);
      day = shiftDay(day, 1);
    }
  }
  return counts;
}
