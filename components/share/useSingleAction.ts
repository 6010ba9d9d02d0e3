import { useState } from 'react';

import { useOneAtATime } from '@/components/ui/useOneAtATime';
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
  const { run: runAlone } = useOneAtATime();
  const [running, setRunning] = useState<ShareAction['name'] | null>(null);

  const run = ({ name, work, onFailure, failure }: ShareAction) =>
    runAlone(async () => {
      if (!isCurrent()) return;
      setRunning(name);
      try {
        await work();
      } catch (error) {
        if (isCurrent()) onFailure(shareFailureText(error, failure));
      }
      setRunning(null);
    });
  return { running, run };
}
