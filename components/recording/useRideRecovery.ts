import { useEffect, useState } from 'react';

import type { AccountIdentity } from '@/lib/account/identity';
import { getEventLink } from '@/lib/db/eventLinks';
import type { EventTarget } from '@/lib/db/eventTarget';
import { useSessionStore } from '@/lib/stores/sessionStore';

type Phase = 'restoring' | 'failed' | 'settled';

/** Brings back this account's unfinished ride when the ride screen opens, with its event or race. */
export function useRideRecovery(identity: AccountIdentity, sessionId: string | null) {
  const [phase, setPhase] = useState<Phase>('restoring');
  const [target, setTarget] = useState<EventTarget | null>(null);
  const [attempt, setAttempt] = useState(0);

  const run = `${identity}:${sessionId}:${attempt}`;
  const [lastRun, setLastRun] = useState(run);
  if (run !== lastRun) {
    setLastRun(run);
    setPhase('restoring');
    setTarget(null);
  }

  useEffect(() => {
    let isCurrent = true;
    const settle = (next: Phase) => () => {
      if (isCurrent) setPhase(next);
    };
    useSessionStore.getState().recoverSession().then(settle('settled'), settle('failed'));
    if (identity && sessionId) {
      getEventLink(identity, sessionId)
        .then((link) => isCurrent && setTarget(link?.target ?? null))
        // A ride without its event's name is still the ride.
        .catch(() => undefined);
    }
    return () => {
      isCurrent = false;
    };
  }, [identity, sessionId, attempt]);

  return { phase, target, retry: () => setAttempt(attempt + 1) };
}
