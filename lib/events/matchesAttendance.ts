import type { AttendanceRow } from './attendance';

/** What a choice of events can rest on. */
export type OwnMarks = Pick<AttendanceRow, 'going' | 'saved' | 'friend_count'>;

/** Whether the rider goes there, has saved it, or has friends who go. Nobody knows without a row. */
export function matchesAttendance(
  row: OwnMarks | undefined,
  filter: 'all' | 'going' | 'saved' | 'friends',
): boolean {
  if (filter === 'all') return true;
  if (filter === 'friends') return !!row && row.friend_count > 0;
  return !!row?.[filter];
}
