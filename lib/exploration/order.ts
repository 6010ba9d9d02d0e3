import type { ExplorationActivity } from './records';

/** Recordings of one ride begin within ten minutes of each other. */
const SAME_RIDE_MS = 600_000;

type Started = Pick<ExplorationActivity, 'id' | 'startedAt'>;

/** The order in which land counts as new: by start, then by id. */
export function inOrderOfStart<Activity extends Started>(
  activities: readonly Activity[],
): Activity[] {
  const timed = activities.map((activity) => ({ activity, start: Date.parse(activity.startedAt) }));
  timed.sort((a, b) => a.start - b.start || (a.activity.id < b.activity.id ? -1 : 1));
  return timed.map(({ activity }) => activity);
}

/** Ask in order of start: answers whether the same ride was already there. */
export function createDuplicateTest(): (
  activity: Pick<ExplorationActivity, 'fingerprint' | 'startedAt'>,
) => boolean {
  const startsOf = new Map<string, number[]>();
  return ({ fingerprint, startedAt }) => {
    const start = Date.parse(startedAt);
    const starts = startsOf.get(fingerprint) ?? [];
    startsOf.set(fingerprint, starts);
    const isDuplicate = starts.some((other) => Math.abs(start - other) <= SAME_RIDE_MS);
    starts.push(start);
    return isDuplicate;
  };
}
