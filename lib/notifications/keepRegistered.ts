import { whileAccount } from '@/lib/account/accountGuard';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after, wallTime } from '@/lib/platform/clock';
import { isRecent } from '@/lib/time/isRecent';

import { subscribeLocalPushEnabled } from './localPushEnabled';
import { registerPushToken } from './pushRegistration';

const RETRY_MS = [30_000, 120_000, 600_000];
const FRESH_MS = 300_000;

let register = () => {};

/** After a sign-out that has failed: the server has forgotten the phone by then. */
export const registerAgain = () => register();

/** Keeps this phone registered for the account's pushes, or off while the rider wants none. */
export function startPushRegistration(accountId: string): () => void {
  const isAccount = whileAccount(accountId);
  let isStopped = false;
  let isRunning = false;
  let isWantedAgain = false;
  /** The system asks the rider once; the settings can ask again. */
  let mayAsk = true;
  let failures = 0;
  let succeededAt: number | null = null;
  let cancelRetry = () => {};
  const isCurrent = () => !isStopped && isAccount();

  async function attempt(): Promise<void> {
    if (!isCurrent() || isRunning || getAppActivity() !== 'active') return;
    if (succeededAt !== null && isRecent(succeededAt, FRESH_MS)) return;
    cancelRetry();
    isRunning = true;
    const requestPermission = mayAsk;
    mayAsk = false;
    try {
      const token = await registerPushToken(accountId, { requestPermission });
      if (isCurrent()) {
        failures = 0;
        succeededAt = token ? wallTime() : null;
      }
    } catch {
      if (isCurrent()) retryLater();
    }
    isRunning = false;
    if (!isWantedAgain) return;
    isWantedAgain = false;
    // What succeeded meanwhile was for the switch as it was before.
    succeededAt = null;
    void attempt();
  }

  function retryLater(): void {
    const delay = RETRY_MS[failures];
    failures += 1;
    if (delay !== undefined) cancelRetry = after(delay, () => void attempt());
    console.warn(
      '[Push] Не удалось зарегистрировать устройство; повтор после восстановления связи.',
    );
  }

  const unsubscribeActivity = subscribeAppActivity((activity) => {
    if (activity !== 'active') {
      cancelRetry();
      return;
    }
    failures = 0;
    void attempt();
  });
  const attemptAnew = () => {
    succeededAt = null;
    if (isRunning) isWantedAgain = true;
    else void attempt();
  };
  const unsubscribeSwitch = subscribeLocalPushEnabled((changed) => {
    if (changed === accountId && isCurrent()) attemptAnew();
  });
  register = attemptAnew;
  void attempt();
  return () => {
    isStopped = true;
    cancelRetry();
    unsubscribeActivity();
    unsubscribeSwitch();
  };
}
