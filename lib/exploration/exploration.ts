import { startOnDemand } from '@/lib/platform/onDemand';

/*
 * What the rest of the app calls. The work behind it is only loaded when it is needed: maps and the
 * deletion of rides are there from the start.
 */

/** Without a network the browser may not get the code; the next call tries again. */
async function withRefresh(call: (refresh: typeof import('./refresh')) => Promise<void>) {
  const refresh = await import('./refresh').catch(() => null);
  if (refresh) await call(refresh);
}

/** Starts or joins a refresh of the current account's explored land. Never fails. */
export async function refreshExploration(): Promise<void> {
  await withRefresh(({ refreshExploration: refresh }) => refresh());
}

/** The same, unless the last refresh is younger than five minutes. */
export async function ensureExploration(): Promise<void> {
  await withRefresh(({ ensureExploration: ensure }) => ensure());
}

/** Keeps the explored land of the current account fresh. Returns its stop function. */
export function startExplorationRuntime(): () => void {
  return startOnDemand(async () => (await import('./runtime')).startExplorationRuntime());
}

/** Counts imported workouts, or stops counting them. Fails with a text for the rider. */
export async function setExplorationHealthConsent(enabled: boolean): Promise<void> {
  await (await import('./runtime')).setExplorationHealthConsent(enabled);
}

/** Deletes the account's explored land from this device. */
export async function purgeExplorationOwner(accountId: string): Promise<void> {
  await (await import('./cache')).purgeExplorationOwner(accountId);
}
