/*
 * Turns a garage's events into the notifications it calls for, without showing or storing any.
 * Each motorcycle's log is projected, each task with a known deadline yields announcements, and
 * those of the same kind and time are merged into one reminder. Ids are derived from content
 * alone, so planning again from the same state gives the same ids, and a caller can tell what is
 * new.
 */
import { calendarParts } from '@/lib/time/calendar';
import { type Motorcycle, motorcycleName, ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { wallTime } from '@/lib/platform/clock';

import type { GarageEvent } from './garageEvents';
import {
  getMaintenanceItems,
  getMaintenanceWarningThreshold,
  type MaintenanceItem,
} from './maintenanceItems';
import { projectGarage, type GarageProjection } from './projection';

/**
 * memberIds in the journal recognises ids by this prefix, so with another one the ids already
 * stored would be ignored.
 */
export const REMINDER_PREFIX = 'velq-garage:';

type ReminderKind = 'soon' | 'due';

/** What reminds of one task. Its id changes with the deadline and with each service. */
export interface GarageReminderMember {
  id: string;
  body: string;
}

/** One notification: all work of a motorcycle that is announced at the same time. */
export interface GarageReminder {
  id: string;
  motorcycleId: string;
  title: string;
  /** Null: as soon as possible. */
  at: Date | null;
  /**
   * Kind and time, such as `soon:now`; announcements with the same bucket share a notification.
   */
  bucket: string;
  members: GarageReminderMember[];
  body: string;
}

interface Announcement {
  kind: ReminderKind;
  at: Date | null;
  body: string;
}

const REMINDER_HOUR = 10;
const SHOWN_MEMBERS = 3;

/** FNV-1a, 32 bits. */
function hash(text: string): string {
  let state = 2_166_136_261;
  for (let index = 0; index < text.length; index += 1) {
    // Math.imul keeps the low 32 bits exact, where a plain product could exceed what a number
    // holds precisely.
    state = Math.imul(state ^ text.charCodeAt(index), 16_777_619);
  }
  // The shift makes the value unsigned, so the text has no minus sign.
  return (state >>> 0).toString(16);
}

/** The reminder for these tasks only; its id tells what it covers. */
export function withMembers(
  accountId: string,
  reminder: Omit<GarageReminder, 'id' | 'body' | 'members'>,
  members: readonly GarageReminderMember[],
): GarageReminder {
  // Sorts a copy, so that the id doesn't depend on the order of the tasks and the caller's list
  // stays as it was.
  const sorted = [...members].sort((a, b) => (a.id < b.id ? -1 : 1));
  const ids = sorted.map(({ id }) => id).join('|');
  const lines = sorted.slice(0, SHOWN_MEMBERS).map(({ body }) => body);
  // Five members show three lines and a last one that counts the other 2.
  const hidden = sorted.length - lines.length;
  return {
    ...reminder,
    id: `${REMINDER_PREFIX}${accountId}:${reminder.motorcycleId}:${hash(`${reminder.bucket}:${ids}`)}`,
    members: sorted,
    body: [...lines, ...(hidden > 0 ? [`Ещё ${hidden} работ — в гараже.`] : [])].join('\n'),
  };
}

/** Engine hours grow with rides, not with time, so they are announced when the phone sees them. */
function hoursAnnouncements({
  task,
  status,
  remaining,
  dueHours,
}: MaintenanceItem): Announcement[] {
  if (status === 'ok') return [];
  if (status === 'soon') {
    // Never below zero, and rounded to one decimal: 3.75 hours left read as 3.8.
    const left = Math.max(remaining ?? 0, 0).toFixed(1);
    return [{ kind: 'soon', at: null, body: `${task.title}: осталось ${left} мч.` }];
  }
  const body = `Пора выполнить: ${task.title}. Срок — ${dueHours} мч.`;
  return [{ kind: 'due', at: null, body }];
}

function morningOf(date: string, daysBefore = 0): Date {
  const [year, month, day] = calendarParts(date)!;
  // Local time. A day below 1 rolls back into the month before: 14 days before 1 April is day -13,
  // which is 18 March.
  return new Date(year, month - 1, day - daysBefore, REMINDER_HOUR);
}

function dateAnnouncements(
  { task, status, dueDate }: MaintenanceItem,
  settings: GarageProjection['settings'],
  nowMs: number,
): Announcement[] {
  if (!dueDate) return [];
  // On the day itself it is announced at once, even before ten, in place of the morning reminder.
  if (status === 'due' || status === 'overdue') {
    const body = `Пора выполнить: ${task.title}. Срок — ${dueDate}.`;
    return [{ kind: 'due', at: null, body }];
  }
  const due: Announcement = {
    kind: 'due',
    at: morningOf(dueDate),
    body: `Пора выполнить: ${task.title}.`,
  };
  // Rounded down to whole days. When none is left, a warning would fall on the deadline itself, so
  // only the due reminder remains.
  const days = Math.floor(getMaintenanceWarningThreshold(task, settings, dueDate));
  if (days <= 0) return [due];
  const warning = morningOf(dueDate, days);
  // If that morning has passed, the warning comes at once.
  const at = warning.getTime() > nowMs ? warning : null;
  return [due, { kind: 'soon', at, body: `${task.title}: срок ${dueDate}.` }];
}

function planMotorcycle(
  accountId: string,
  motorcycle: Motorcycle,
  events: readonly GarageEvent[],
  nowMs: number,
): GarageReminder[] {
  const projection = projectGarage(events, motorcycle);
  const { settings } = projection;
  if (!settings.notificationsEnabled) return [];
  const reminders = new Map<string, GarageReminder>();
  for (const item of getMaintenanceItems(projection, nowMs)) {
    const { task, status, dueHours, dueDate, lastService } = item;
    if (status === 'disabled' || status === 'unknown') continue;
    const announcements =
      task.unit === 'hours' ? hoursAnnouncements(item) : dateAnnouncements(item, settings, nowMs);
    for (const { kind, at, body } of announcements) {
      // `??` and not `||`, because a deadline of 0 hours is a deadline too.
      const due = dueHours ?? dueDate;
      const service = lastService?.id ?? 'baseline';
      // The kind is part of the id, so a delivered warning doesn't hold back the due reminder. The
      // time isn't, so a warning that was scheduled and one that is now overdue for showing have
      // the same id.
      const id = `${REMINDER_PREFIX}${accountId}:${motorcycle.id}:${task.id}:${due}:${service}:${kind}`;
      const bucket = `${kind}:${at?.toISOString() ?? 'now'}`;
      // The reminder is built again with each member that joins, as its id and body must cover all
      // of them.
      const members = [...(reminders.get(bucket)?.members ?? []), { id, body }];
      const title = `${motorcycleName(motorcycle)} · обслуживание`;
      const reminder = { motorcycleId: motorcycle.id, title, at, bucket };
      reminders.set(bucket, withMembers(accountId, reminder, members));
    }
  }
  return [...reminders.values()];
}

/** All reminders that the account's garage calls for, the earliest first. */
export function planGarageReminders(
  accountId: string,
  events: readonly GarageEvent[],
  motorcycles: readonly Motorcycle[],
  nowMs = wallTime(),
): GarageReminder[] {
  return ownMotorcycles(motorcycles, accountId)
    .flatMap((motorcycle) => {
      // Both ids must match; events of another owner don't count, even for the same motorcycle.
      const own = events.filter(
        ({ ownerId, motorcycleId }) => ownerId === accountId && motorcycleId === motorcycle.id,
      );
      return planMotorcycle(accountId, motorcycle, own, nowMs);
    })
    .sort((a, b) => Number(a.at) - Number(b.at) || a.id.localeCompare(b.id));
}
