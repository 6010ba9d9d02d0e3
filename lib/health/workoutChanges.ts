/** What happened last to an imported workout. */
export interface WorkoutChange {
  workout_id: string;
  action: 'upsert' | 'delete';
  /** Grows with every change of this workout. */
  revision: number;
  /** ISO-8601. */
  changed_at: string;
}

/** What exploration reads of a saved workout. */
export interface SavedWorkout {
  workout: { startedAt: string; endedAt: string };
  route: { latitude: number; longitude: number; timestamp: number }[];
}

/** At most 25, from the first workout id after `after` on. Android imports none, so there are none. */
export async function readExplorationChanges(
  _owner: string,
  _guard: () => void,
  _after = '',
): Promise<WorkoutChange[]> {
  return [];
}

/** The saved copies of a workout: none or one. */
export async function readSaved(
  _owner: string,
  _guard: () => void,
  _workoutId: string,
): Promise<SavedWorkout[]> {
  throw new Error('health_unavailable');
}
