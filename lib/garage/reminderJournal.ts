/*
 * Keeps two SQLite tables: one row for each task reminder that was delivered, and one for each
 * notification that waits in the system, with its members as JSON and its time. notificationDB
 * creates the tables and hands out the connection that the other functions take, so it has to come
 * first. Reads are limited to one account. Rows leave the schedule through forgetSchedule, while
 * nothing here deletes from the delivery log.
 */
import { getDB } from '@/lib/db/rideDatabase';
import { wallTime } from '@/lib/platform/clock';
import type { SqlDatabase } from '@/lib/platform/sqlite';

import { REMINDER_PREFIX, type GarageReminder } from './reminderPlan';

/*
 * What riders were reminded of, so that each reminder comes once. The system forgets a notification
 * as soon as it is swiped away; a scheduled one is written down here before.
 */

const TABLES = `
CREATE TABLE IF NOT EXISTS garage_notification_log (
  id TEXT PRIMARY KEY NOT NULL,
  owner_id TEXT NOT NULL,
  delivered_at TEXT NOT NULL
);
CREATE TABLE IF NOT EXISTS garage_notification_schedule (
  id TEXT PRIMARY KEY NOT NULL,
  owner_id TEXT NOT NULL,
  member_ids TEXT NOT NULL,
  scheduled_at TEXT NOT NULL
);
`;

interface ScheduledReminder {
  id: string;
  memberIds: string[];
  atMs: number;
}

/** The ids of tasks in what came back from the system or from storage. */
export function memberIds(value: unknown): string[] {
  // Anything but an array counts as empty, and entries without the garage prefix are dropped, so
  // data of other notifications does no harm.
  if (!Array.isArray(value)) return [];
  return value.filter(
    (id): id is string => typeof id === 'string' && id.startsWith(REMINDER_PREFIX),
  );
}

function storedMembers(json: string): string[] {
  try {
    return memberIds(JSON.parse(json));
  } catch {
    // One unreadable row yields no members instead of failing the whole readSchedule.
    return [];
  }
}

export async function notificationDB(): Promise<SqlDatabase> {
  const db = await getDB();
  // Runs on each call; IF NOT EXISTS leaves existing tables and their rows alone.
  await db.execAsync(TABLES);
  return db;
}

export async function recordDelivery(
  db: SqlDatabase,
  accountId: string,
  members: readonly string[],
): Promise<void> {
  // json_each turns the array into rows, so three members make three rows in one statement and an
  // empty list makes none. IGNORE keeps the first delivery time of an id that is already there.
  await db.runAsync(
    `INSERT OR IGNORE INTO garage_notification_log (id, owner_id, delivered_at)
     SELECT value, ?, ? FROM json_each(?)`,
    [accountId, new Date(wallTime()).toISOString(), JSON.stringify(members)],
  );
}

export async function deliveredMembers(db: SqlDatabase, accountId: string): Promise<Set<string>> {
  const rows = await db.getAllAsync<{ id: string }>(
    'SELECT id FROM garage_notification_log WHERE owner_id = ?',
    [accountId],
  );
  return new Set(rows.map(({ id }) => id));
}

export async function saveSchedule(
  db: SqlDatabase,
  accountId: string,
  { id, members }: GarageReminder,
  at: Date,
): Promise<void> {
  // Planning the same reminder again gives the same id and replaces its row. The time is a
  // parameter of its own because a reminder's `at` may be null.
  await db.runAsync(
    `INSERT OR REPLACE INTO garage_notification_schedule (id, owner_id, member_ids, scheduled_at)
     VALUES (?, ?, ?, ?)`,
    [id, accountId, JSON.stringify(members.map((member) => member.id)), at.toISOString()],
  );
}

export async function readSchedule(
  db: SqlDatabase,
  accountId: string,
): Promise<ScheduledReminder[]> {
  const rows = await db.getAllAsync<{ id: string; member_ids: string; scheduled_at: string }>(
    'SELECT * FROM garage_notification_schedule WHERE owner_id = ?',
    [accountId],
  );
  return rows.map((row) => ({
    id: row.id,
    memberIds: storedMembers(row.member_ids),
    atMs: Date.parse(row.scheduled_at),
  }));
}

export async function forgetSchedule(db: SqlDatabase, id: string): Promise<void> {
  // The id is enough, since withMembers puts the account into it.
  await db.runAsync('DELETE FROM garage_notification_schedule WHERE id = ?', [id]);
}
