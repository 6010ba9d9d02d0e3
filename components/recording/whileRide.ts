import { whileAccount } from '@/lib/account/accountGuard';
import type { AccountIdentity } from '@/lib/account/identity';
import { useSessionStore } from '@/lib/stores/sessionStore';

/** A test for after each wait: by then another account or ride may be in front. */
export function whileRide(owner: AccountIdentity, sessionId: string | null): () => boolean {
  const isSameAccount = whileAccount(owner ?? '');
  return () => {
    const ride = useSessionStore.getState();
    return isSameAccount() && ride.ownerId === owner && ride.sessionId === sessionId;
  };
}
