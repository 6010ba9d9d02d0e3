import { useEffect, useState } from 'react';

import { mediaURL } from '@/lib/messaging/messengerApi';

/** An address for the next minute; null while it is asked for, "failed" when there is none. */
export function useMediaAddress(path: string | null | undefined) {
  const [attempt, setAttempt] = useState(0);
  const [answer, setAnswer] = useState<string | null>(null);

  useEffect(() => {
    if (!path) return;
    let isWanted = true;
    const take = (next: string) => {
      if (isWanted) setAnswer(next);
    };
    mediaURL(path).then(take, () => take('failed'));
    return () => {
      isWanted = false;
    };
  }, [path, attempt]);

  return {
    address: answer === 'failed' ? null : answer,
    failed: answer === 'failed',
    fail: () => setAnswer('failed'),
    retry() {
      setAnswer(null);
      setAttempt(attempt + 1);
    },
  };
}
