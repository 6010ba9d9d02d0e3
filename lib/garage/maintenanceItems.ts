import { calendarDay, localDate, monthsAfter } from '@/lib/time/calendar';
import { serverTime } from '@/lib/time/serverTime';

import type { GarageSettings, MaintenanceTask } from './garageEvents';
import { roundHours } from './hours';
import type { GarageProjection, ServiceRecord } from './projection';

export type MaintenanceStatus = 'overdue' | 'due' | 'soon' | 'ok' | 'unknown' | 'disabled';

/** Where a task stands at a given moment. */
export interface MaintenanceItem {
  task: MaintenanceTask;
  status: MaintenanceStatus;
  /** Engine hours or days until the deadline, as the task counts; negative when past. */
  remaining: number | null;
  /** Null for tasks that count in months. */
  dueHours: number | null;
  /** Null for tasks that count in hours. */
  dueDate: string | null;
  lastService: ServiceRecord | null;
}

/** How much may remain, in the task's unit, for it to be due "soon": at most half its interval. */
export function getMaintenanceWarningThreshold(
  task: Pick<MaintenanceTask, 'unit' | 'interval'>,
  settings: Pick<GarageSettings, 'warningHours' | 'warningDays'>,
  dueDate: string | null = null,
): number {
  const { unit, interval } = task;
  if (unit === 'hours') return Math.min(settings.warningHours, interval / 2);
  if (!dueDate) return settings.warningDays;
  const start = monthsAfter(dueDate, -interval);
  const days = start ? calendarDay(dueDate) - calendarDay(start) : interval * 28;
  return Math.min(settings.warningDays, days / 2);
}

function dueHoursOf(task: MaintenanceTask, lastService: ServiceRecord | null): number | null {
  if (task.dueHoursOverride !== null) return task.dueHoursOverride;
  const base = lastService ? lastService.hours : task.baselineHours;
  return base === null ? null : roundHours(base + task.interval);
}

function dueDateOf(task: MaintenanceTask, lastService: ServiceRecord | null): string | null {
  return task.dueDateOverride ?? monthsAfter(lastService?.date ?? task.baselineDate, task.interval);
}

function statusOf(
  { enabled }: MaintenanceTask,
  remaining: number | null,
  threshold: number,
): MaintenanceStatus {
  if (!enabled) return 'disabled';
  if (remaining === null) return 'unknown';
  if (remaining < 0) return 'overdue';
  if (remaining === 0) return 'due';
  return remaining <= threshold ? 'soon' : 'ok';
}

/** Every task of a motorcycle with its deadline, in the order of the tasks. */
export function getMaintenanceItems(
  { tasks, services, settings, hours }: GarageProjection,
  nowMs = serverTime(),
): MaintenanceItem[] {
  const today = calendarDay(localDate(nowMs));
  return tasks.map((task) => {
    const lastService =
      services.find(({ voided, taskIds }) => !voided && taskIds.includes(task.id)) ?? null;
    const dueHours = task.unit === 'hours' ? dueHoursOf(task, lastService) : null;
    const dueDate = task.unit === 'months' ? dueDateOf(task, lastService) : null;
    let remaining: number | null = null;
    if (dueHours !== null && hours.value !== null) remaining = roundHours(dueHours - hours.value);
    if (dueDate !== null) remaining = calendarDay(dueDate) - today;
    const threshold = getMaintenanceWarningThreshold(task, settings, dueDate);
    const status = statusOf(task, remaining, threshold);
    return { task, status, remaining, dueHours, dueDate, lastService };
  });
}
