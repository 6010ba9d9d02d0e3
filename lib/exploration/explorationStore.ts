import { create } from 'zustand';

import type { ExplorationCoverage } from './explorationMask';

interface ExplorationState {
  /** The account that the snapshot belongs to. */
  owner: string | null;
  snapshot: { coverage: ExplorationCoverage | null } | null;
}

/** What the current account has explored. Nothing computes it yet, so there is no snapshot. */
export const useExplorationStore = create<ExplorationState>(() => ({
  owner: null,
  snapshot: null,
}));

/** Makes sure that the current account's snapshot is there, and not too old. */
export async function ensureExploration(): Promise<void> {}
