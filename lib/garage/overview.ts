import { calendarDay, monthsAfter } from '@/lib/time/calendar';
import { type Motorcycle, ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { serverTime } from '@/lib/time/serverTime';

import type { EngineHours } from './engineHours';
import type { GarageEvent } from './garageEvents';
import {
  getMaintenanceItems,
  type MaintenanceItem,
  type MaintenanceStatus,
} from './maintenanceItems';
import { projectGarage } from './projection';

/** The maintenance of one motorcycle in short. */
export interface GarageOverviewRow {
  motorcycle: Motorcycle;
  hours: number | null;
  /** Whether the hours come from the motorcycle's counter, from recorded usage or from both. */
  hoursSource: 'unknown' | 'estimate' | 'combined' | 'reading';
  hasTemplate: boolean;
  unknownCount: number;
  /** Overdue, due and soon, in this order. */
  attention: MaintenanceItem[];
  /** The overdue and due ones among them. */
  urgent: MaintenanceItem[];
  /** Of the tasks without haste the one that comes up next. */
  nextPlanned: MaintenanceItem | null;
}

export const maintenanceGroups: readonly {
  title: string;
  statuses: readonly MaintenanceStatus[];
}[] = [
  { title: 'Пора обслужить', statuses: ['overdue', 'due'] },
  { title: 'Скоро', statuses: ['soon'] },
  { title: 'По плану', statuses: ['ok'] },
  { title: 'Уточнить данные', statuses: ['unknown'] },
  { title: 'Отключённые', statuses: ['disabled'] },
];

const ATTENTION: readonly MaintenanceStatus[] = ['overdue', 'due', 'soon'];
const titles = new Intl.Collator('ru');

/** Days between the start of the current interval and its deadline. */
function daysOfInterval({ task, dueDate, lastService }: MaintenanceItem): number | null {
  if (!dueDate) return null;
  const counted = task.dueDateOverride ? null : (lastService?.date ?? task.baselineDate);
  const start = counted ?? monthsAfter(dueDate, -task.interval);
  return start ? calendarDay(dueDate) - calendarDay(start) : null;
}

/** The used share of a task's interval, from 0 to 1; null when it isn't known. */
export function maintenanceProgress(item: MaintenanceItem): number | null {
  const { task, status, remaining } = item;
  if (remaining === null || status === 'disabled' || status === 'unknown') return null;
  const interval = task.unit === 'hours' ? task.interval : daysOfInterval(item);
  if (interval === null || interval <= 0) return null;
  return Math.min(Math.max(1 - remaining / interval, 0), 1);
}

function mostUsedFirst(a: MaintenanceItem, b: MaintenanceItem): number {
  return (
    (maintenanceProgress(b) ?? 0) - (maintenanceProgress(a) ?? 0) ||
    titles.compare(a.task.title, b.task.title)
  );
}

function hoursSourceOf(hours: EngineHours): GarageOverviewRow['hoursSource'] {
  if (hours.value === null) return 'unknown';
  if (hours.readingValue === null) return 'estimate';
  return hours.estimatedHours + hours.manualHours > 0 ? 'combined' : 'reading';
}

/** One row for each motorcycle of the account, the primary one first. */
export function selectGarageOverview(
  accountId: string | null | undefined,
  motorcycles: readonly Motorcycle[],
  events: readonly GarageEvent[],
  nowMs = serverTime(),
): GarageOverviewRow[] {
  if (!accountId) return [];
  return ownMotorcycles(motorcycles, accountId)
    .sort((a, b) => Number(b.is_primary) - Number(a.is_primary))
    .map((motorcycle) => {
      const projection = projectGarage(
        events.filter(
          ({ ownerId, motorcycleId }) => ownerId === accountId && motorcycleId === motorcycle.id,
        ),
        motorcycle,
      );
      const items = getMaintenanceItems(projection, nowMs);
      const attention = items
        .filter(({ status }) => ATTENTION.includes(status))
        .sort(
          (a, b) =>
            ATTENTION.indexOf(a.status) - ATTENTION.indexOf(b.status) || mostUsedFirst(a, b),
        );
      return {
        motorcycle,
        hours: projection.hours.value,
        hoursSource: hoursSourceOf(projection.hours),
        hasTemplate: projection.hasTemplate,
        unknownCount: items.filter(({ status }) => status === 'unknown').length,
        attention,
        urgent: attention.filter(({ status }) => status !== 'soon'),
        nextPlanned: items.filter(({ status }) => status === 'ok').sort(mostUsedFirst)[0] ?? null,
      };
    });
}

/** The motorcycles with work that is due or overdue. */
export function selectUrgentGarageOverview(
  ...given: Parameters<typeof selectGarageOverview>
): GarageOverviewRow[] {
  return selectGarageOverview(...given).filter(({ urgent }) => urgent.length > 0);
}
