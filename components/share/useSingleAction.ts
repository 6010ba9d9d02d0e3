import { useRef, useState } from 'react';

import { shareFailureText } from '@/lib/share/shareFailure';

interface ShareAction {
  name: 'card' | 'photo' | 'send';
  work: () => Promise<void>;
  onFailure: (message: string) => void;
  /** Said in place of a message that isn't meant for riders. */
  failure: string;
}

/** Runs one action at a time; another one that comes meanwhile does nothing. */
export function useSingleAction(isCurrent: () => boolean) {
  /** Known at once, unlike the state: two taps may come in one moment. */
  const isRunning = useRef(false);
  const [running, setRunning] = useState<ShareAction['name'] | null>(null);

  const run = async ({ name, work, onFailure, failure }: ShareAction) => {
    if (isRunning.current || !isCurrent()) return;
    isRunning.current = true;
    setRunning(name);
    try {
      await work();
    } catch (error) {
      if (isCurrent()) onFailure(shareFailureText(error, failure));
    } finally {
      isRunning.current = false;
      setRunning(null);
    }
  };
  return { running, run };
}
