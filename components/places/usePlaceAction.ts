import { useState } from 'react';

/** Runs one thing at a time that leads out of the app, and says when it could not begin. */
export function usePlaceAction() {
  const [running, setRunning] = useState(false);
  const [problem, setProblem] = useState('');
  const perform = async (action: () => Promise<void>) => {
    if (running) return;
    setRunning(true);
    setProblem('');
    try {
      await action();
    } catch {
      setProblem('Не удалось выполнить действие. Попробуйте ещё раз.');
    }
    setRunning(false);
  };
  return { running, problem, perform: (action: () => Promise<void>) => void perform(action) };
}

export type PerformAction = ReturnType<typeof usePlaceAction>['perform'];
