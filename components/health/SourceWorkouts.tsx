/*
 * Lets the rider choose a period, load what the health store has for it, tick workouts and import
 * the ticked ones. The state lives in the panel that the page passes down: a press calls one of
 * its methods, and the next render shows the new period, list, ticks or results. Ticking and
 * importing appear only once a list with workouts is there. Failures are named by looking them up
 * in that list, so the results depend on it.
 */
import { StyleSheet, Text, TextInput, View } from 'react-native';

import { Choice } from '@/components/ui/Choice';
import { Tap } from '@/components/ui/Tap';
import { SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { HealthImportResult } from '@/lib/health/healthImport';
import { activityLabel, similarWorkout, workoutDay } from '@/lib/health/workoutTexts';
import type { HealthWorkout } from '@/lib/health/workouts';

import { HealthButton } from './HealthButton';
import { healthStyles } from './healthStyles';
import { LONGEST_LIST, type HealthPanel } from './useHealthWorkouts';
import { WorkoutSummary } from './WorkoutSummary';

interface SourceWorkoutsProps {
  panel: HealthPanel;
  /** A ride is being recorded: the health store is left alone. */
  isRecording: boolean;
}

/** What the phone's health store holds, to pick from. */
export function SourceWorkouts({ panel, isRecording }: SourceWorkoutsProps) {
  // Before the first load there is no list, which is not the same as an empty one:
  // `listed?.workouts.length === 0` is false then, and the advice about dates and permissions
  // stays away until a search has found nothing.
  const { isBusy, listed, ticked, saved, results } = panel;
  // Closes what loads, ticks or imports. The period looks at isBusy alone, so it can still be
  // chosen during a ride.
  const isClosed = isBusy || isRecording;
  const savedWorkouts = saved.map(({ workout }) => workout);
  // listMore is given the limit of the list on screen, not the next one; how far it grows is up to
  // the panel. Once that limit reaches LONGEST_LIST, a narrower period is the only way to see the
  // rest. The import button stays visible with nothing ticked, but closed, and reads "(0)".
  return (
    <View style={healthStyles.card}>
      <Text style={healthStyles.title}>Выберите тренировки</Text>
      <PeriodChoice panel={panel} />
      <HealthButton label="Загрузить список" secondary disabled={isClosed} onPress={panel.list} />
      {listed?.workouts.length === 0 ? (
        <Text style={healthStyles.muted}>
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
          <HealthButton
            label="Показать ещё"
            secondary
            disabled={isClosed}
            onPress={() => panel.listMore(listed.limit)}
          />
        ) : (
          <Text style={healthStyles.muted}>
            Показаны первые 1000 тренировок. Выберите более узкий период.
          </Text>
        )
      ) : null}
      {listed?.workouts.length ? (
        <HealthButton
          label={`Импортировать выбранные (${ticked.length})`}
          disabled={isClosed || !ticked.length}
          onPress={panel.importTicked}
        />
      ) : null}
      {results.length ? <Results results={results} workouts={listed?.workouts ?? []} /> : null}
    </View>
  );
}

/**
 * A period is either a number of days or a pair of dates, and the keys it has tell which.
 */
function PeriodChoice({ panel }: { panel: HealthPanel }) {
  const { period, choosePeriod, isBusy } = panel;
  // Null stands for the rider's own dates. So { days: 90 } selects the second choice, and { from:
  // '', to: '' } selects the last one and brings up the inputs.
  const days = 'days' in period ? period.days : null;
  // Pressing the last choice again hands back the same period, so dates already typed are not
  // wiped; coming from a number of days, both start empty. The inputs pass on each keystroke as it
  // is, because a half-typed date such as "2026-0" has to be kept. A wrong date is reported when
  // the list is loaded.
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
          <Text style={healthStyles.muted}>Введите даты в формате ГГГГ-ММ-ДД</Text>
          <TextInput
            accessibilityLabel="Начало периода"
            placeholder="Начало: 2026-01-01"
            autoCapitalize="none"
            placeholderTextColor={COLORS.textSecondary}
            editable={!isBusy}
            style={healthStyles.input}
            value={period.from}
            onChangeText={(from) => choosePeriod({ ...period, from })}
          />
          <TextInput
            accessibilityLabel="Конец периода"
            placeholder="Конец: 2026-01-31"
            autoCapitalize="none"
            placeholderTextColor={COLORS.textSecondary}
            editable={!isBusy}
            style={healthStyles.input}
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
  /**
   * The copies loaded so far, which need not be all that the account has.
   */
  saved: readonly HealthWorkout[];
  disabled: boolean;
  onPress: () => void;
}

/**
 * Gives two separate hints. The same id among the saved ones means that importing again updates
 * that copy. similarWorkout finds a likely double from another source and only warns: the row can
 * still be ticked.
 */
function SourceRow({ workout, isTicked, saved, disabled, onPress }: SourceRowProps) {
  // The label is built from these, as in "Бег, Часы: 01.05.2026". A screen reader says it in place
  // of the texts inside, so it needs the source and the day to tell rows apart.
  const { id, activityType, sourceName, startedAt } = workout;
  return (
    <Tap
      accessibilityRole="checkbox"
      accessibilityLabel={`${activityLabel(activityType)}, ${sourceName}: ${workoutDay(startedAt)}`}
      accessibilityState={{ checked: isTicked }}
      aria-checked={isTicked}
      disabled={disabled}
      onPress={onPress}
      style={[healthStyles.row, isTicked && sheet.ticked]}
    >
      <Text style={[healthStyles.muted, isTicked && sheet.tick]}>
        {isTicked ? '✓ Выбрано' : 'Выбрать'}
        {saved.some((one) => one.id === id) ? ' · Сохранена, можно обновить' : ''}
      </Text>
      <WorkoutSummary workout={workout} />
      {similarWorkout(workout, saved) ? (
        <Text style={healthStyles.muted}>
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

/**
 * Whatever has not failed counts as saved: two results with one failure read "Сохранено: 1.
 * Ошибок: 1." Only failures get a line of their own.
 */
function Results({ results, workouts }: ResultsProps) {
  const failed = results.filter(({ status }) => status === 'failed');
  // A workout that is no longer in the list gets a general name, so its failure is still shown.
  const nameOf = (id: string) => {
    const workout = workouts.find((one) => one.id === id);
    return workout ? `${workoutDay(workout.startedAt)} · ${workout.sourceName}` : 'Тренировка';
  };
  // A route that is too large would fail again, so its text suggests another workout; other
  // failures point to the tick that was kept for a retry.
  return (
    <View accessibilityLiveRegion="polite" style={sheet.results}>
      <Text style={healthStyles.text}>
        Сохранено: {results.length - failed.length}. Ошибок: {failed.length}.
      </Text>
      {failed.map(({ id, error }) => (
        <Text key={id} style={healthStyles.error}>
          {`${nameOf(id)}: ${
            error === 'health_route_too_large'
              ? 'маршрут содержит больше 100 000 точек. Запись не импортирована; выберите другую тренировку.'
              : 'не удалось импортировать. Запись оставлена выбранной для повтора.'
          }`}
        </Text>
      ))}
    </View>
  );
}

/**
 * Ticking a row changes only colours, so the list does not shift under the finger.
 */
const sheet = StyleSheet.create({
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  ticked: { borderColor: COLORS.accent },
  tick: { color: COLORS.accent },
  results: { gap: SPACE.s },
});
