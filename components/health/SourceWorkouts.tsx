import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { Choice } from '@/components/ui/Choice';
import { ErrorText } from '@/components/ui/ErrorText';
import { Tap } from '@/components/ui/Tap';
import { TextField } from '@/components/ui/TextField';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { HealthImportResult } from '@/lib/health/healthImport';
import { activityLabel, similarWorkout, workoutDay } from '@/lib/health/workoutTexts';
import type { HealthWorkout } from '@/lib/health/workouts';

import { LONGEST_LIST, type HealthPanel } from './useHealthWorkouts';
import { WorkoutSummary } from './WorkoutSummary';

interface SourceWorkoutsProps {
  panel: HealthPanel;
  /** A ride is being recorded: the health store is left alone. */
  isRecording: boolean;
}

/** What the phone's health store holds, to pick from. */
export function SourceWorkouts({ panel, isRecording }: SourceWorkoutsProps) {
  const { isBusy, listed, ticked, saved, results } = panel;
  const isClosed = isBusy || isRecording;
  const savedWorkouts = saved.map(({ workout }) => workout);
  return (
    <Card>
      <Text style={TYPE.title}>Выберите тренировки</Text>
      <PeriodChoice panel={panel} />
      <Button title="Загрузить список" kind="secondary" disabled={isClosed} onPress={panel.list} />
      {listed?.workouts.length === 0 ? (
        <Text style={TYPE.caption}>
          Нет доступных тренировок за этот период. Проверьте даты и разрешения VELQ в «Здоровье», а
          для Garmin — обмен данными в Garmin Connect. Пустой список не означает, что вы запретили
          доступ.
        </Text>
      ) : null}
      {listed?.workouts.map((workout) => (
        <SourceRow
          key={workout.id}
          workout={workout}
          isTicked={ticked.includes(workout.id)}
          saved={savedWorkouts}
          disabled={isClosed}
          onPress={() => panel.tick(workout.id)}
        />
      ))}
      {listed?.hasMore ? (
        listed.limit < LONGEST_LIST ? (
          <Button
            title="Показать ещё"
            kind="secondary"
            disabled={isClosed}
            onPress={() => panel.listMore(listed.limit)}
          />
        ) : (
          <Text style={TYPE.caption}>
            Показаны первые 1000 тренировок. Выберите более узкий период.
          </Text>
        )
      ) : null}
      {listed?.workouts.length ? (
        <Button
          title={`Импортировать выбранные (${ticked.length})`}
          disabled={isClosed || !ticked.length}
          onPress={panel.importTicked}
        />
      ) : null}
      {results.length ? <Results results={results} workouts={listed?.workouts ?? []} /> : null}
    </Card>
  );
}

function PeriodChoice({ panel }: { panel: HealthPanel }) {
  const { period, choosePeriod, isBusy } = panel;
  const days = 'days' in period ? period.days : null;
  return (
    <>
      <View accessibilityRole="radiogroup" style={sheet.choices}>
        {([30, 90, 365] as const).map((option) => (
          <Choice
            key={option}
            label={`${option} дней`}
            selected={days === option}
            disabled={isBusy}
            onPress={() => choosePeriod({ days: option })}
          />
        ))}
        <Choice
          label="Другой период"
          selected={days === null}
          disabled={isBusy}
          onPress={() => choosePeriod('from' in period ? period : { from: '', to: '' })}
        />
      </View>
      {'from' in period ? (
        <>
          <Text style={TYPE.caption}>Введите даты в формате ГГГГ-ММ-ДД</Text>
          <TextField
            label="Начало периода"
            placeholder="Начало: 2026-01-01"
            autoCapitalize="none"
            editable={!isBusy}
            value={period.from}
            onChangeText={(from) => choosePeriod({ ...period, from })}
          />
          <TextField
            label="Конец периода"
            placeholder="Конец: 2026-01-31"
            autoCapitalize="none"
            editable={!isBusy}
            value={period.to}
            onChangeText={(to) => choosePeriod({ ...period, to })}
          />
        </>
      ) : null}
    </>
  );
}

interface SourceRowProps {
  workout: HealthWorkout;
  isTicked: boolean;
  saved: readonly HealthWorkout[];
  disabled: boolean;
  onPress: () => void;
}

function SourceRow({ workout, isTicked, saved, disabled, onPress }: SourceRowProps) {
  const { id, activityType, sourceName, startedAt } = workout;
  return (
    <Tap
      accessibilityRole="checkbox"
      accessibilityLabel={`${activityLabel(activityType)}, ${sourceName}: ${workoutDay(startedAt)}`}
      accessibilityState={{ checked: isTicked }}
      aria-checked={isTicked}
      disabled={disabled}
      onPress={onPress}
      style={[sheet.row, isTicked && sheet.ticked]}
    >
      <Text style={[TYPE.caption, isTicked && sheet.tick]}>
        {isTicked ? '✓ Выбрано' : 'Выбрать'}
        {saved.some((one) => one.id === id) ? ' · Сохранена, можно обновить' : ''}
      </Text>
      <WorkoutSummary workout={workout} />
      {similarWorkout(workout, saved) ? (
        <Text style={TYPE.caption}>
          Похожая тренировка уже сохранена из другого источника. Проверьте, нужна ли ещё одна копия.
        </Text>
      ) : null}
    </Tap>
  );
}

interface ResultsProps {
  results: readonly HealthImportResult[];
  workouts: readonly HealthWorkout[];
}

function Results({ results, workouts }: ResultsProps) {
  const failed = results.filter(({ status }) => status === 'failed');
  const nameOf = (id: string) => {
    const workout = workouts.find((one) => one.id === id);
    return workout ? `${workoutDay(workout.startedAt)} · ${workout.sourceName}` : 'Тренировка';
  };
  return (
    <View accessibilityLiveRegion="polite" style={sheet.results}>
      <Text style={TYPE.body}>
        Сохранено: {results.length - failed.length}. Ошибок: {failed.length}.
      </Text>
      {failed.map(({ id, error }) => (
        <ErrorText
          key={id}
          text={`${nameOf(id)}: ${
            error === 'health_route_too_large'
              ? 'маршрут содержит больше 100 000 точек. Запись не импортирована; выберите другую тренировку.'
              : 'не удалось импортировать. Запись оставлена выбранной для повтора.'
          }`}
        />
      ))}
    </View>
  );
}

const sheet = StyleSheet.create({
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  row: {
    gap: SPACE.xs,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
  },
  ticked: { borderColor: COLORS.accent },
  tick: { color: COLORS.accent },
  results: { gap: SPACE.s },
});
