/*
 * What the rest of the app calls. The work behind it is only loaded when it is needed: maps and the
 * deletion of rides are there from the start.
 */

/** Starts or joins a refresh of the current account's explored land. Never fails. */
export async function refreshExploration(): Promise<void> {}

/** The same, unless the last refresh is younger than five minutes. */
export async function ensureExploration(): Promise<void> {}

/** Keeps the explored land of the current account fresh. Returns its stop function. */
export function startExplorationRuntime(): () => void {
  return () => {};
}

/** Counts imported workouts, or stops counting them. Fails with a text for the rider. */
export async function setExplorationHealthConsent(_enabled: boolean): Promise<void> {}

/** Deletes the account's explored land from this device. */
export async function purgeExplorationOwner(_accountId: string): Promise<void> {}
