/** Recomputes the explored areas after rides changed. No areas are computed yet. */
export async function refreshExploration(): Promise<void> {}

/** Keeps the explored areas of the current account fresh. */
export function startExplorationRuntime(): () => void {
  return () => {};
}

/** Deletes the account's explored areas from this device. */
export async function purgeExplorationOwner(_accountId: string): Promise<void> {
  // Nothing is stored as long as no areas are computed.
}
