import { whileAccount } from '@/lib/account/accountGuard';
import { useAccountState } from '@/lib/account/accountState';
import { PERSONAL } from '@/lib/db/recordingContext';
import { ownMotorcycles } from '@/lib/motorcycles/motorcycle';
import { effectiveMotorcycle } from '@/lib/recording/rideMotorcycle';
import { useSessionStore } from '@/lib/stores/sessionStore';

/** How the start of a ride for a company ended. */
export type RideStart = 'recording' | 'refused' | 'unchosen' | 'overtaken';

/** Goes on with the rider's unfinished ride, or starts a new one, unless one records already. */
export async function startCompanyRide(
  accountId: string,
  chosenId: string | null = null,
): Promise<RideStart> {
  const isSameAccount = whileAccount(accountId);
  const { isRecording, recoverSession, startSession } = useSessionStore.getState();
  if (isRecording || (await recoverSession())) return isSameAccount() ? 'recording' : 'overtaken';
  if (!isSameAccount()) return 'overtaken';
  const motorcycles = ownMotorcycles(useAccountState.getState().motorcycles, accountId);
  const motorcycle = effectiveMotorcycle(motorcycles, chosenId);
  if (motorcycles.length > 1 && !motorcycle) return 'unchosen';
  const isStarted = await startSession({
    motorcycleId: motorcycle?.id ?? null,
    recordingContext: PERSONAL,
  });
  if (!isSameAccount()) return 'overtaken';
  return isStarted ? 'recording' : 'refused';
}
