import { create } from 'zustand';

import { EMPTY_CATALOG, type ExplorationCatalog, type ExplorationSnapshot } from './records';

export interface ExplorationState {
  /** The account that all of this belongs to. Show nothing of it to another one. */
  owner: string | null;
  catalog: ExplorationCatalog;
  snapshot: ExplorationSnapshot | null;
  /** Imported workouts count as well. */
  healthConsent: boolean;
  /** The server has come to the same snapshot. */
  confirmed: boolean;
  /** A refresh is running. */
  busy: boolean;
  processed: number;
  /** For the rider; empty when nothing is wrong. */
  error: string;
  /** For the rider: what is being done, or how it ended. */
  status: string;
}

export const INITIAL_EXPLORATION: ExplorationState = {
  owner: null,
  catalog: EMPTY_CATALOG,
  snapshot: null,
  healthConsent: false,
  confirmed: false,
  busy: false,
  processed: 0,
  error: '',
  status: '',
};

/** What the current account has explored. */
export const useExplorationStore = create<ExplorationState>()(() => INITIAL_EXPLORATION);
