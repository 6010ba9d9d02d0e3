import { useRef, useState } from 'react';

import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { hasCode } from '@/lib/backend/failureText';
import { clubCommand, type ClubAction } from '@/lib/clubs/clubApi';
import { clubError } from '@/lib/clubs/clubErrors';
import { randomUuid } from '@/lib/platform/crypto';

/**
 * Sends the commands of one screen, one at a time. What failed is repeated under the same id: its
 * answer alone may have been lost.
 */
export function useClubCommand(owner: string, clubId: string) {
  const { busy, run } = useOneAtATime();
  const [error, setError] = useState('');
  const kept = useRef<{ command: string; id: string }>(null);

  const send = (
    action: ClubAction,
    input: { peer?: string; revision?: number },
    onDone: () => Promise<void> | void,
  ) =>
    void run(async () => {
      setError('');
      const isCurrent = whileAccount(owner);
      const command = JSON.stringify([action, input]);
      if (kept.current?.command !== command) kept.current = { command, id: randomUuid() };
      try {
        await clubCommand(kept.current.id, clubId, action, input);
        if (!isCurrent()) return;
        kept.current = null;
        await onDone();
      } catch (failure) {
        if (!isCurrent()) return;
        setError(clubError(failure));
        // Somebody has answered it meanwhile: what the screen shows is out of date.
        if (hasCode(failure, 'request_conflict')) await onDone();
      }
    });

  return { busy, error, send, clearError: () => setError('') };
}
