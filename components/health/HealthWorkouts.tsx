/*
 * Lays out the health page of one account around a single panel from useHealthWorkouts, which
 * holds the state and does the work; the components here read it and call its methods.
 * Availability decides the middle of the page: a spinner while it is unknown, a sentence when
 * there is none, the consent before connecting and the picker after it. The saved copies follow in
 * each of these cases, so they can be opened and deleted even where nothing can be imported. A
 * ride in progress closes connecting and importing, but not the saved copies.
 */
import { router } from 'expo-router';
import { ActivityIndicator, ScrollView, StyleSheet, Text, View } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { Tap } from '@/components/ui/Tap';
import { SPACE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { COLORS } from '@/lib/config/palette';
import { workoutDay } from '@/lib/health/workoutTexts';
import { showAlert } from '@/lib/platform/alerts';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { HealthButton } from './HealthButton';
import { healthStyles } from './healthStyles';
import { SourceWorkouts } from './SourceWorkouts';
import { LONGEST_LIST, useHealthWorkouts, type HealthPanel } from './useHealthWorkouts';
import { WorkoutSummary } from './WorkoutSummary';

/**
 * Shown twice: on the page, and in the alert that has to be confirmed before connecting. It tells
 * the rider what happens to the data, so it must change whenever that does.
 */
const CONSENT =
  'VELQ прочитает выбранные тренировки, доступные показатели и маршруты из «Здоровья». Копии сохранятся на этом iPhone для текущего аккаунта, без отправки на сервер и публикации. После удаления приложения их нужно импортировать заново. Удаление оригинала в «Здоровье» не удаляет копию VELQ. Вы можете удалить копии здесь.';

/** Brings workouts of the phone's health store to one account. */
export function HealthWorkouts({ owner, epoch }: { owner: string; epoch: number }) {
  const pageEnd = usePageEnd();
  // The picker and the saved list share this one panel, so isBusy closes both of them at the same
  // time.
  const panel = useHealthWorkouts(owner, epoch);
  // A paused ride has not ended, so it counts as well. The selector returns a boolean, and the
  // page renders again only when that flips, not at each change in the store.
  const isRecording = useSessionStore((state) => state.isRecording || state.isPaused);
  // isAvailable has three values, and null means not known yet. Hence the strict comparisons
  // below: `!isAvailable` would tell the rider that import is unavailable while the check still
  // runs. An error ends the spinner and offers a reload instead.
  const { isBusy, isAvailable, isConnected, error } = panel;

  // Only the second button goes on to panel.connect; cancelling changes nothing.
  const connect = () =>
    showAlert('Подключить «Здоровье»', CONSENT, [
      { text: 'Отмена', style: 'cancel' },
      { text: 'Продолжить', onPress: panel.connect },
    ]);

  // The picker has text inputs. Without "handled", the first tap on a button while the keyboard is
  // open would only close the keyboard.
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={[healthStyles.content, pageEnd]}
    >
      <View style={healthStyles.card}>
        <Text style={healthStyles.title}>Тренировки из «Здоровья»</Text>
        <Text style={healthStyles.text}>
          Добавьте тренировки с Apple Watch, Garmin и других источников, которые передают данные в
          «Здоровье».
        </Text>
        <Text style={healthStyles.muted}>
          Приватно на этом iPhone. Без влияния на моточасы и достижения за заезды.
        </Text>
        <Text style={healthStyles.muted}>
          Garmin не передаёт маршрут через «Здоровье». Некоторые показатели могут отсутствовать.
        </Text>
      </View>
      <ErrorText
        tone="warning"
        text={isRecording ? 'Импорт доступен после завершения записи заезда.' : null}
      />
      {error ? (
        <>
          <ErrorText urgent text={error} />
          <HealthButton
            label="Повторить загрузку сохранённых"
            secondary
            disabled={isBusy}
            onPress={panel.reload}
          />
        </>
      ) : null}
      {isAvailable === null && !error ? <ActivityIndicator color={COLORS.accent} /> : null}
      {isAvailable === false ? (
        <Text style={healthStyles.muted}>
          Импорт недоступен в этой сборке или на этом устройстве. Для него нужна версия VELQ с
          поддержкой «Здоровья» на iPhone.
        </Text>
      ) : null}
      {isAvailable && !isConnected ? (
        <>
          <Text style={healthStyles.muted}>{CONSENT}</Text>
          <HealthButton
            label="Подключить «Здоровье»"
            disabled={isBusy || isRecording}
            onPress={connect}
          />
        </>
      ) : null}
      {isAvailable && isConnected ? (
        <SourceWorkouts panel={panel} isRecording={isRecording} />
      ) : null}
      {isBusy ? (
        <View accessibilityLiveRegion="polite" style={sheet.busy}>
          <ActivityIndicator color={COLORS.accent} />
          <Text style={healthStyles.text}>Обрабатываем тренировки…</Text>
        </View>
      ) : null}
      <SavedWorkouts panel={panel} />
    </ScrollView>
  );
}

/**
 * A list as long as its limit may have more behind it. With a limit of 100, say, 100 rows bring up
 * the button and 99 show that the end is reached. At LONGEST_LIST a sentence replaces the button;
 * it has the 1000 written out, so the two must change together.
 */
function SavedWorkouts({ panel }: { panel: HealthPanel }) {
  const { saved, savedLimit, isBusy } = panel;
  // The alert speaks of all copies of the account, not only of the rows loaded so far.
  const clear = () =>
    showAlert(
      'Удалить копии тренировок?',
      'Будут удалены все импортированные тренировки этого аккаунта на iPhone. Оригиналы в «Здоровье» сохранятся.',
      [
        { text: 'Отмена', style: 'cancel' },
        { text: 'Удалить копии', style: 'destructive', onPress: panel.clear },
      ],
    );
  // A row passes on nothing but the id, so the page it opens has to find the workout by itself.
  // While the panel is busy, rows and buttons are closed.
  return (
    <>
      <Text accessibilityRole="header" style={healthStyles.title}>
        Сохранённые тренировки · {saved.length}
      </Text>
      {saved.length ? null : (
        <Text style={healthStyles.muted}>Выбранные тренировки появятся здесь после импорта.</Text>
      )}
      {saved.map(({ workout, routeState }) => (
        <Tap
          key={workout.id}
          accessibilityLabel={`Открыть тренировку ${workoutDay(workout.startedAt)}`}
          disabled={isBusy}
          onPress={() => router.push({ pathname: '/health/[id]', params: { id: workout.id } })}
        >
          <View style={healthStyles.card}>
            <WorkoutSummary workout={workout} />
            <Text style={healthStyles.muted}>
              {routeState === 'available' ? 'Маршрут сохранён' : 'Без маршрута'} · Открыть →
            </Text>
          </View>
        </Tap>
      ))}
      {saved.length === savedLimit && savedLimit < LONGEST_LIST ? (
        <HealthButton
          label="Ещё сохранённые тренировки"
          secondary
          disabled={isBusy}
          onPress={panel.showMoreSaved}
        />
      ) : null}
      {saved.length === LONGEST_LIST ? (
        <Text style={healthStyles.muted}>Показаны последние 1000 сохранённых тренировок.</Text>
      ) : null}
      {saved.length ? (
        <HealthButton
          label="Удалить все копии этого аккаунта"
          secondary
          disabled={isBusy}
          onPress={clear}
        />
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({
  busy: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
});
