/*
 * Shows a sheet about a recovered ride and lets the rider carry on with it, finish it or put the
 * decision off. The outer component decides from the account, the route and the session store
 * whether the sheet may appear; the inner one runs the actions. Carrying on and finishing go
 * through act, which takes a check from whileRide for this owner and session. The check is asked
 * again after each wait, so a late result neither navigates nor leaves a message once it no longer
 * holds.
 */
import { router, useSegments } from 'expo-router';
import { lazy, Suspense, useState, type ComponentType } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { failureText } from '@/lib/backend/failureText';
import { COLORS } from '@/lib/config/palette';
import { useDrawnState } from '@/lib/platform/useDrawnState';
import { formatRideKilometres } from '@/lib/recording/rideStats';
import { STORAGE_FULL, WHILE_FULL } from '@/lib/recording/storageFull';
import { useSessionStore, type SessionState } from '@/lib/stores/sessionStore';

import { RideSheet } from './RideSheet';
import { whileRide } from './whileRide';

/** The sheet is there from the first screen on, this only for who asks. */
const DiagnosticShareButton = lazy(
  async (): Promise<{ default: ComponentType<{ ownerId: string }> }> => {
    try {
      const { DiagnosticShareButton: Share } =
        await import('@/components/account/DiagnosticShareButton');
      return { default: Share };
    } catch {
      // A rejected import would be thrown while rendering; an empty component leaves the rest of
      // the sheet usable. React.lazy keeps this result, so the import is not tried again.
      return { default: () => null };
    }
  },
);

/** Tells the rider about a ride that was interrupted and brought back, over any screen. */
export function RecordingRecoverySheet() {
  const accountId = useSocialAuthIdentity();
  const area: string | undefined = useSegments()[0];
  const sessionId = useSessionStore((state) => state.sessionId);
  const ownerId = useSessionStore((state) => state.ownerId);
  const isRecording = useSessionStore((state) => state.isRecording);
  const hasNews = useSessionStore((state) => state.recoveryNotice);
  // A ride that belongs to another account must not be shown or acted on, and in the (auth) area
  // the rider is not in yet.
  if (!accountId || ownerId !== accountId || !sessionId || !isRecording || area === '(auth)') {
    return null;
  }
  // The key mounts everything anew for another account or ride, so an old message or opened
  // diagnostics are not carried over. Dismissing the notice removes only the child, not
  // OverlayPresence itself.
  return (
    <OverlayPresence key={`${accountId}:${sessionId}`}>
      {hasNews ? <RecoveryActions owner={accountId} sessionId={sessionId} /> : null}
    </OverlayPresence>
  );
}

/**
 * isPaused is asked first: once recording runs, the status no longer matters. Among paused rides
 * only "interrupted" has its own text; any other status reads as an ordinary pause.
 */
function textsFor({ isPaused, recoveryStatus }: SessionState) {
  if (!isPaused) {
    return {
      title: 'Запись восстановлена',
      text: 'Запись этого заезда возобновлена. Новые точки появятся при получении сигнала GPS. Разрыв между участками не входит в записанное расстояние.',
      next: 'К записи',
    };
  }
  const next = 'Продолжить запись';
  if (recoveryStatus === 'interrupted') {
    return {
      title: 'Запись не возобновилась',
      text: 'Незавершённый заезд восстановлен, но GPS сейчас не записывает. Можно продолжить тот же заезд или завершить его.',
      next,
    };
  }
  return {
    title: 'Заезд на паузе',
    text: 'Заезд остался на паузе. GPS сейчас не записывает. Продолжите, когда будете готовы.',
    next,
  };
}

function summaryOf({ distance, elapsed, points }: SessionState): string {
  // 125 seconds give 2 min 5 s. Hours are not split off, so 3725 seconds read as 62 min 5 s.
  const minutes = Math.floor(elapsed / 60);
  return `Сохранено: ${formatRideKilometres(distance)} км · ${minutes} мин ${elapsed % 60} с · ${points.length} точек`;
}

const NO_GPS =
  'Не удалось запустить GPS. Проверьте доступ к геопозиции и попробуйте ещё раз. Сохранённые точки остаются в заезде.';

/** Carry on with the same ride, finish it, or decide later. */
export function RecoveryActions({ owner, sessionId }: { owner: string; sessionId: string }) {
  const session = useDrawnState(useSessionStore);
  const { busy, run } = useOneAtATime();
  const [message, setMessage] = useState('');
  const [showsDiagnostics, setShowsDiagnostics] = useState(false);
  const { title, text, next } = textsFor(session);

  const close = () => {
    // The sheet's own close control gets this function without being disabled, so busy is checked
    // here as well as on the buttons.
    if (!busy && whileRide(owner, sessionId)()) session.dismissRecoveryNotice(sessionId);
  };

  const carryOn = async (isCurrent: () => boolean) => {
    // A ride that is already running skips the resume; the button then just dismisses the notice
    // and opens the recording screen.
    if (useSessionStore.getState().isPaused) await session.resumeSession();
    if (!isCurrent()) return;
    // resumeSession can resolve with the ride still paused, so the store is read afresh. With
    // storage full the message stays empty, which lets the STORAGE_FULL text show in place of the
    // GPS one.
    if (useSessionStore.getState().isPaused) {
      setMessage(useSessionStore.getState().isStorageFull ? '' : NO_GPS);
      return;
    }
    session.dismissRecoveryNotice(sessionId);
    router.navigate('/recording/active');
  };

  const finish = async (isCurrent: () => boolean) => {
    const finishedId = await session.stopSession();
    // Only a returned id leads to the session's page; without one no route is opened and no
    // message is set.
    if (finishedId && isCurrent()) router.push(`/session/${finishedId}`);
  };

  // Wraps an action for a button: it clears the earlier message, and turns a failure into text,
  // with otherwise as the sentence for errors that have no wording of their own.
  const act = (action: (isCurrent: () => boolean) => Promise<void>, otherwise: string) =>
    run(async () => {
      const isCurrent = whileRide(owner, sessionId);
      if (!isCurrent()) return;
      setMessage('');
      try {
        await action(isCurrent);
      } catch (failure) {
        if (isCurrent()) setMessage(failureText(failure, [WHILE_FULL], otherwise));
      }
    });

  const actions = (
    <View style={sheet.actions}>
      <Button
        title={next}
        disabled={busy}
        onPress={() => void act(carryOn, 'Не удалось продолжить запись. Повторите попытку.')}
      />
      <Button
        title="Завершить и сохранить"
        kind="secondary"
        disabled={busy}
        onPress={() =>
          void act(finish, 'Не удалось завершить и сохранить заезд. Повторите попытку.')
        }
        style={sheet.finish}
      />
      <Tap
        disabled={busy}
        onPress={close}
        style={({ pressed }) => [sheet.quiet, pressed && sheet.pressed]}
      >
        <Text style={sheet.quietText}>Решу позже</Text>
      </Tap>
    </View>
  );

  // A message from an action takes precedence over the standing storage warning. The diagnostics
  // button is first imported when its row is opened.
  return (
    <RideSheet visible title={title} onClose={close} footer={actions}>
      <Text style={sheet.text}>{text}</Text>
      <Text style={TYPE.strong}>{summaryOf(session)}</Text>
      <ErrorText
        tone="warning"
        urgent
        text={message || (session.isStorageFull ? STORAGE_FULL : '')}
      />
      <Tap
        accessibilityLabel="Диагностика"
        accessibilityState={{ expanded: showsDiagnostics }}
        aria-expanded={showsDiagnostics}
        onPress={() => setShowsDiagnostics(!showsDiagnostics)}
        style={sheet.diagnostics}
      >
        <Text style={sheet.quietText}>Диагностика {showsDiagnostics ? '⌃' : '⌄'}</Text>
      </Tap>
      {showsDiagnostics ? (
        <Suspense fallback={null}>
          <DiagnosticShareButton ownerId={owner} />
        </Suspense>
      ) : null}
    </RideSheet>
  );
}

const sheet = StyleSheet.create({
  text: { ...TYPE.body, color: COLORS.textSecondary },
  diagnostics: { minHeight: TARGET.least, justifyContent: 'center' },
  actions: { flex: 1, gap: SPACE.s },
  finish: { backgroundColor: COLORS.background },
  quiet: { minHeight: TARGET.least, alignItems: 'center', justifyContent: 'center' },
  quietText: { ...TYPE.strong, color: COLORS.textSecondary },
  pressed: { opacity: OPACITY.pressed },
});
