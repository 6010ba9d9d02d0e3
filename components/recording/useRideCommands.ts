import { router } from 'expo-router';
import { useState } from 'react';

import { useLeadOn } from '@/components/header/useLeadOn';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import type { AccountIdentity } from '@/lib/account/identity';
import { failureText } from '@/lib/backend/failureText';
import { showAlert } from '@/lib/platform/alerts';
import { rememberPanel } from '@/lib/recording/panelMemory';
import { WHILE_FULL } from '@/lib/recording/storageFull';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { showGpsStartFailure } from './gpsAlerts';
import { whileRide } from './whileRide';

/** Pause, resume and finish of the shown ride, one at a time. */
export function useRideCommands(identity: AccountIdentity, sessionId: string | null) {
  const [finishing, setFinishing] = useState(false);
  const [resuming, setResuming] = useState(false);
  const leadOn = useLeadOn();
  const { run } = useOneAtATime();

  const togglePause = () =>
    run(async () => {
      const isCurrent = whileRide(identity, sessionId);
      if (!isCurrent()) return;
      setResuming(true);
      const { isPaused, pauseSession, resumeSession } = useSessionStore.getState();
      try {
        if (isPaused) await resumeSession();
        else pauseSession();
        const now = useSessionStore.getState();
        if (isPaused && isCurrent() && now.isRecording && now.isPaused) showGpsStartFailure(true);
      } catch {
        if (isCurrent()) showGpsStartFailure(true);
      }
      setResuming(false);
    });

  const finish = () =>
    run(async () => {
      const isCurrent = whileRide(identity, sessionId);
      if (!isCurrent()) return;
      setFinishing(true);
      try {
        const finishedId = await useSessionStore.getState().stopSession();
        if (finishedId && isCurrent()) {
          rememberPanel(finishedId, false);
          leadOn(() => router.replace(`/session/${finishedId}`));
        }
      } catch (failure) {
        if (isCurrent()) {
          showAlert(
            'Не удалось сохранить заезд',
            failureText(
              failure,
              [WHILE_FULL],
              'Не удалось подтвердить сохранение всех точек. Не закрывайте приложение и повторите завершение.',
            ),
            [
              { text: 'Понятно', style: 'cancel' },
              { text: 'Повторить', onPress: () => void finish() },
            ],
          );
        }
      }
      setFinishing(false);
    });

  return { finishing, resuming, togglePause, finish };
}
