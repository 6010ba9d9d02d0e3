import { useFocusEffect } from 'expo-router';
import { useEffect, useState } from 'react';

import { useLeadOn } from '@/components/header/useLeadOn';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { failureText, ownWords } from '@/lib/backend/failureText';
import { useAuthStore } from '@/lib/signIn/authStore';
import { eventTarget } from '@/lib/db/eventTarget';
import { PERSONAL } from '@/lib/db/recordingContext';
import { ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { useRecordingSelection } from '@/lib/recording/recordingSelection';
import { WHILE_FULL } from '@/lib/recording/storageFull';
import {
  effectiveMotorcycle,
  readPreferredMotorcycle,
  storePreferredMotorcycle,
} from '@/lib/recording/rideMotorcycle';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { showGpsStartFailure } from './gpsAlerts';
import { openActiveRide } from './openActiveRide';

/** Prepares and starts a ride of this account; mount it anew for another one. */
export function useRideStart(accountId: string | null) {
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [restoring, setRestoring] = useState(true);
  const [error, setError] = useState('');
  const [isPickerOpen, setPickerOpen] = useState(false);
  const leadOn = useLeadOn();
  const { busy, run } = useOneAtATime();

  const isRunning = useSessionStore((ride) => ride.isRecording && !ride.isPaused);
  // Whatever stood in the way of the ride no longer does.
  if (isRunning && error) setError('');

  const motorcycles = ownMotorcycles(
    useAuthStore((state) => state.motorcycles),
    accountId,
  );
  const motorcycle = effectiveMotorcycle(motorcycles, chosenId);

  useEffect(() => {
    let isOpen = true;
    if (accountId) {
      readPreferredMotorcycle(accountId)
        // The rider may have been faster.
        .then((id) => isOpen && setChosenId((chosen) => chosen ?? id))
        .catch(() => undefined);
    }
    useSessionStore
      .getState()
      .recoverSession()
      .catch((failure: unknown) => {
        const otherwise = 'Не удалось восстановить запись. Откройте экран ещё раз.';
        if (isOpen) setError(failureText(failure, [WHILE_FULL], otherwise));
      })
      .finally(() => {
        if (isOpen) setRestoring(false);
      });
    return () => {
      isOpen = false;
    };
  }, [accountId]);

  // What an event or race was chosen for ends with the visit.
  useFocusEffect(leaveSelection);

  const start = () =>
    run(async () => {
      if (restoring) return;
      if (useSessionStore.getState().isRecording) {
        openActiveRide();
        return;
      }
      if (motorcycles.length > 1 && !motorcycle) {
        setPickerOpen(true);
        return;
      }
      setError('');
      const { context, select } = useRecordingSelection.getState();
      try {
        const started = await useSessionStore.getState().startSession({
          motorcycleId: motorcycle?.id ?? null,
          recordingContext: PERSONAL,
          initialEvent: eventTarget(context) ?? undefined,
        });
        if (started) {
          select(PERSONAL);
          leadOn(openActiveRide);
        } else {
          showGpsStartFailure();
        }
      } catch (failure) {
        const otherwise = ownWords(failure, 'Не удалось начать заезд.');
        setError(failureText(failure, [WHILE_FULL], otherwise));
      }
    });

  return {
    motorcycles,
    motorcycle,
    busy: busy || restoring,
    error,
    isPickerOpen,
    setPickerOpen,
    start,
    choose(id: string) {
      setChosenId(id);
      if (accountId) void storePreferredMotorcycle(accountId, id).catch(() => undefined);
    },
  };
}

function leaveSelection(): () => void {
  return () => useRecordingSelection.getState().select(PERSONAL);
}
