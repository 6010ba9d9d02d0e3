import type { MaintenanceTask } from '@/lib/garage/garageEvents';
import type { MaintenanceItem } from '@/lib/garage/maintenanceItems';

/* How the garage puts its figures into words. Engine types are stored as "2T" and "4T" in Latin. */

export function hoursText(value: number | null): string {
  if (value === null) return '—';
  return value.toLocaleString('ru-RU', { maximumFractionDigits: 2 });
}

export function engineTypeText(engineType: string): string {
  return engineType.replace('T', 'Т');
}

/** An interval: "10 мч", "12 мес.". */
export function intervalText({ interval, unit }: Pick<MaintenanceTask, 'interval' | 'unit'>) {
  return `${hoursText(interval)} ${unit === 'hours' ? 'мч' : 'мес.'}`;
}

function remainingText({ task, remaining }: MaintenanceItem): string {
  return `${hoursText(Math.abs(remaining ?? 0))} ${task.unit === 'hours' ? 'мч' : 'дн.'}`;
}

/** Where a task stands, on its own card. */
export function maintenanceLabel(item: MaintenanceItem): string {
  switch (item.status) {
    case 'disabled':
      return 'Отключено';
    case 'unknown':
      return item.dueHours === null
        ? 'Нужно указать последнее ТО или срок'
        : `Срок ${hoursText(item.dueHours)} мч · сверьте счётчик`;
    case 'overdue':
      return `Просрочено на ${remainingText(item)}`;
    case 'due':
      return 'Пора обслужить';
    case 'soon':
      return `Скоро · осталось ${remainingText(item)}`;
    case 'ok':
      return `осталось ${remainingText(item)}`;
  }
}

/** The same in the short list of the profile. */
export function maintenanceTime(item: MaintenanceItem): string {
  if (item.status === 'due') return 'Пора обслужить';
  if (item.status === 'overdue') return `Просрочено на ${remainingText(item)}`;
  if (item.status === 'soon') return `Скоро · через ${remainingText(item)}`;
  return `Через ${remainingText(item)}`;
}
