import { Text, View } from 'react-native';

import { TYPE } from '@/components/ui/tokens';
import {
  activityLabel,
  workoutDate,
  workoutDistance,
  workoutDuration,
} from '@/lib/health/workoutTexts';
import type { HealthWorkout } from '@/lib/health/workouts';

export function WorkoutSummary({ workout }: { workout: HealthWorkout }) {
  return (
    <View>
      <Text style={TYPE.title}>{activityLabel(workout.activityType)}</Text>
      <Text style={TYPE.body}>{workoutDate(workout.startedAt)}</Text>
      <Text style={TYPE.caption}>
        {workoutDuration(workout.durationSec)} · {workoutDistance(workout.distanceM)}
      </Text>
      <Text style={TYPE.caption}>{workout.sourceName || 'Apple Health'}</Text>
    </View>
  );
}
