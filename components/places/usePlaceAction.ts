import { useState } from 'react';

import { useOneAtATime } from '@/components/ui/useOneAtATime';

/** Runs one thing at a time that leads out of the app, and says when it could not begin. */
export function usePlaceAction() {
  const { busy: running, run } = useOneAtATime();
  const [problem, setProblem] = useState('');
  const perform = async (action: () => Promise<void>) => {
    setProblem('');
    try {
      await action();
    } catch {
      setProblem('Не удалось выполнить действие. Попробуйте ещё раз.');
    }
  };
  return {
    running,
    problem,
    perform: (action: () => Promise<void>) => void run(() => perform(action)),
  };
}

export type PerformAction = ReturnType<typeof usePlaceAction>['perform'];
