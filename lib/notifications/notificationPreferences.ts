import { getLocalPushEnabled, storeLocalPushEnabled } from './localPushEnabled';

/**
 * Keeps the account's notification preferences fresh. They have no screen yet, and until the rider
 * has a switch, notifications are on: this phone's reminders wait for that word.
 */
export function startNotificationPreferences(accountId: string): () => void {
  let isRunning = true;
  const begin = async () => {
    const known = await getLocalPushEnabled(accountId);
    if (isRunning && known === null) await storeLocalPushEnabled(accountId, true);
  };
  // A missing permission of the phone is shown in the garage.
  begin().catch(() => undefined);
  return () => {
    isRunning = false;
  };
}
