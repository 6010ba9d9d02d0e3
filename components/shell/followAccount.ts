import { useAuthStore } from '@/lib/signIn/authStore';
import { whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity, setSocialAuthIdentity } from '@/lib/account/identity';
import { setGarageAccount } from '@/lib/garage/garageStore';
import { EMPTY_PROFILE, useProfileStore } from '@/lib/profile/profileStore';
import { clearGeoAccount, ensureGeoHidden } from '@/lib/recording/geoBroadcast';
import { announceKeptRide } from '@/lib/recording/keptRide';
import { useSessionStore } from '@/lib/stores/sessionStore';

/** What loads after the first screen, and then serves whoever is signed in. */
async function handOverSocial(): Promise<void> {
  const [{ setSocialChatAccount }, { setMessengerAccount }] = await Promise.all([
    import('@/lib/messaging/eventChatOutbox'),
    import('@/lib/messaging/messenger'),
    // Follows the account by itself, and takes the phone book's riders off the device with it.
    import('@/lib/social/ridersStore'),
  ]);
  const accountId = getSocialAuthIdentity() ?? null;
  setSocialChatAccount(accountId);
  setMessengerAccount(accountId);
}

/**
 * Publishes the signed-in user as the current account and hands the services over to it. The
 * order matters: what shows the rider's place or past ends before the next account is announced.
 */
function switchAccount(accountId: string | null): void {
  const changed = accountId !== getSocialAuthIdentity();
  if (changed) {
    clearGeoAccount();
    useProfileStore.setState(EMPTY_PROFILE);
  }
  setSocialAuthIdentity(accountId);
  if (changed) {
    const ride = useSessionStore.getState();
    if (ride.isRecording && !accountId) void announceKeptRide().catch(() => undefined);
    ride
      .reconcileAccount(accountId)
      .catch((error: unknown) =>
        console.warn('[GPS] Не удалось остановить запись прежнего аккаунта:', error),
      );
    setGarageAccount(null);
    if (accountId) {
      const isSameAccount = whileAccount(accountId);
      setTimeout(() => {
        if (isSameAccount()) ensureGeoHidden(accountId);
      }, 0);
    }
  }
  void handOverSocial().catch(() => {});
}

/** Keeps the current account the same as the auth store's user. Returns the end of it. */
export function followAccount(): () => void {
  const follow = () => {
    const { initialized, userId } = useAuthStore.getState();
    if (initialized) switchAccount(userId);
  };
  const unsubscribe = useAuthStore.subscribe(follow);
  follow();
  return unsubscribe;
}
