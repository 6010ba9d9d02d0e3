import { useRef } from 'react';

import { ownWords } from '@/lib/backend/failureText';
import type { GarageEventInput } from '@/lib/garage/garageEvents';
import { useGarageStore } from '@/lib/garage/garageStore';
import { showAlert } from '@/lib/platform/alerts';

type Inputs = GarageEventInput[];

/**
 * Saves what a form holds, and then calls `onSaved`. `build` checks the fields and fails with the
 * message to show; the form stays open then, as it does when the garage refuses.
 */
export function useSave(motorcycleId: string, onSaved: () => void) {
  const busy = useGarageStore((state) => state.busy);
  const saving = useRef(false);
  const save = async (build: () => Inputs | Promise<Inputs>) => {
    if (saving.current || useGarageStore.getState().busy) return;
    saving.current = true;
    try {
      await useGarageStore.getState().commit(motorcycleId, await build());
      onSaved();
    } catch (error) {
      showAlert('Запись не сохранена', ownWords(error, 'Попробуйте ещё раз.'));
    }
    saving.current = false;
  };
  return { busy, save };
}
