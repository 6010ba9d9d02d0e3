/*
 * Decides when the explored land is refreshed and lets the rider change the health consent.
 * Sign-ins, returns to the front and a steady tick all lead to one delayed check, while a change
 * of account first empties what was held for the former one. A change of consent runs inside
 * withoutRefresh and is followed by a refresh of its own.
 */
import { getSocialAuthIdentity, subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after, every } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';

import { askServer } from './askServer';
import { clearExplorationMemory } from './cache';
import { INITIAL_EXPLORATION, useExplorationStore } from './explorationStore';
import { ensureExploration, forgetRefreshes, refreshExploration, withoutRefresh } from './refresh';
import { readAccountContext, showExploration } from './refreshRun';

/** Other work has the first seconds after a start or a change of account. */
const CHECK_DELAY_MS = 10_000;
const CHECK_EVERY_MS = 300_000;

/** Keeps the explored land of the current account fresh while the app is in front. */
export function startExplorationRuntime(): () => void {
  let isActive = getAppActivity() === 'active';
  // Also tells that a check is pending: while it is set, schedule arms no second one.
  let cancelCheck: (() => void) | undefined;

  function cancel(): void {
    cancelCheck?.();
    cancelCheck = undefined;
  }

  function schedule(): void {
    if (!isActive || !getSocialAuthIdentity() || cancelCheck) return;
    cancelCheck = after(CHECK_DELAY_MS, () => {
      // Cleared before the check runs, otherwise no later tick could arm another.
      cancelCheck = undefined;
      void ensureExploration();
    });
  }

  // Drops the pending check and the former account's data before the new owner is set, so the new
  // account starts from the initial state.
  function reset(): void {
    cancel();
    clearExplorationMemory();
    forgetRefreshes();
    useExplorationStore.setState({
      ...INITIAL_EXPLORATION,
      owner: getSocialAuthIdentity() ?? null,
    });
    schedule();
  }

  const stops = [
    subscribeSocialAuthIdentity(reset),
    subscribeAppActivity((activity) => {
      isActive = activity === 'active';
      if (isActive) schedule();
      else cancel();
    }),
    every(CHECK_EVERY_MS, schedule),
    subscribeNetworkReturn(() => {
      // The return of the network matters only when the store shows an error; it refreshes at
      // once, without the delay.
      if (useExplorationStore.getState().error) void refreshExploration();
    }),
  ];
  // Sets the owner and arms the first check without waiting for an event.
  reset();
  return () => {
    cancel();
    for (const stop of stops) stop();
  };
}

/** Counts imported workouts, or stops counting them. Fails with a text for the rider. */
export async function setExplorationHealthConsent(enabled: boolean): Promise<void> {
  const account = readAccountContext();
  if (!account) throw new Error('exploration_account_required');
  await withoutRefresh(account, async () => {
    account.guard();
    try {
      await askServer(account.owner, 'exploration_set_health_consent', { enabled });
    } catch (error) {
      // Comes first, so that a change of account is reported as such and not as a failure to save.
      account.guard();
      if ((error as Error).message === 'exploration_request_timeout') throw error;
      throw new Error('Не удалось сохранить настройку синхронизации', { cause: error });
    }
    account.guard();
    // The held snapshot was made under the other consent, so it is dropped until the refresh
    // brings a new one.
    showExploration(account, { healthConsent: enabled, confirmed: false, snapshot: null });
  });
  await refreshExploration();
}
