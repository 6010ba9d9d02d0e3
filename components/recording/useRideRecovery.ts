import { useEffect, useState } from 'react';

import type { AccountIdentity } from '@/lib/account/identity';
import { failureText } from '@/lib/backend/failureText';
import { getEventLink } from '@/lib/db/eventLinks';
import type { EventTarget } from '@/lib/db/eventTarget';
import { WHILE_FULL } from '@/lib/recording/storageFull';
import { useSessionStore } from '@/lib/stores/sessionStore';

type Phase = 'restoring' | 'failed' | 'settled';

/** Brings back this account's unfinished ride when the ride screen opens, with its event or race. */
export function useRideRecovery(identity: AccountIdentity, sessionId: string | null) {
  const [phase, setPhase] = useState<Phase>('restoring');
  const [reason, setReason] = useState('');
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
    useSessionStore
      .getState()
      .recoverSession()
      .then(
        () => isCurrent && setPhase('settled'),
        (failure: unknown) => {
          if (!isCurrent) return;
          setReason(failureText(failure, [WHILE_FULL], ''));
          setPhase('failed');
        },
      );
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

  return { phase, reason, target, retry: () => setAttempt(attempt + 1) };
}
