/*
 * Renders one health workout as a title over three quieter lines: start date, duration with
 * distance, and source. The fallback uses ||, so an empty source name shows 'Apple Health' just as
 * a missing one does.
 */
import { Text, View } from 'react-native';

import {
  activityLabel,
  workoutDate,
  workoutDistance,
  workoutDuration,
} from '@/lib/health/workoutTexts';
import type { HealthWorkout } from '@/lib/health/workouts';

import { healthStyles } from './healthStyles';

export function WorkoutSummary({ workout }: { workout: HealthWorkout }) {
  return (
    <View>
      <Text style={healthStyles.title}>{activityLabel(workout.activityType)}</Text>
      <Text style={healthStyles.text}>{workoutDate(workout.startedAt)}</Text>
      <Text style={healthStyles.muted}>
        {workoutDuration(workout.durationSec)} · {workoutDistance(workout.distanceM)}
      </Text>
      <Text style={healthStyles.muted}>{workout.sourceName || 'Apple Health'}</Text>
    </View>
  );
}
