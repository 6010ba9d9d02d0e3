import type { MaintenanceItem, MaintenanceStatus } from '@/lib/garage/maintenanceItems';

const ORDER: readonly MaintenanceStatus[] = ['overdue', 'due', 'soon', 'unknown', 'ok', 'disabled'];
const titles = new Intl.Collator('ru');

export function isUrgent({ status }: MaintenanceItem): boolean {
  return status === 'overdue' || status === 'due';
}

/** Hours can't be compared with days: among tasks of both kinds the title decides. */
function byRemaining(a: MaintenanceItem, b: MaintenanceItem): number {
  if (a.task.unit !== b.task.unit || a.remaining === b.remaining) return 0;
  return (a.remaining ?? Infinity) - (b.remaining ?? Infinity);
}

/** For `sort`: what needs the rider first comes first. */
export function mostUrgentFirst(a: MaintenanceItem, b: MaintenanceItem): number {
  return (
    ORDER.indexOf(a.status) - ORDER.indexOf(b.status) ||
    byRemaining(a, b) ||
    titles.compare(a.task.title, b.task.title)
  );
}
