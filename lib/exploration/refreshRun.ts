import { getSocialAuthEpoch, getSocialAuthIdentity } from '@/lib/account/identity';
import { whileAccount } from '@/lib/account/accountGuard';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { writeContribution, type ExplorationContribution } from './cache';
import {
  INITIAL_EXPLORATION,
  useExplorationStore,
  type ExplorationState,
} from './explorationStore';

export const RECORDING = 'exploration_recording';
export const ACCOUNT_CHANGED = 'exploration_account_changed';

/** For whom a piece of work runs. */
export interface AccountContext {
  owner: string;
  /** The account, and since which change: an account that left and came back is another one. */
  key: string;
  isCurrent(): boolean;
  /** Fails once the account has changed. */
  guard(): void;
}

/** Null while nobody is signed in. */
export function readAccountContext(): AccountContext | null {
  const owner = getSocialAuthIdentity();
  if (!owner) return null;
  const isCurrent = whileAccount(owner);
  return {
    owner,
    key: `${owner}:${getSocialAuthEpoch()}`,
    isCurrent,
    guard() {
      if (!isCurrent()) throw new Error(ACCOUNT_CHANGED);
    },
  };
}

export function isRideRecording(): boolean {
  const { isRecording, isPaused } = useSessionStore.getState();
  return isRecording || isPaused;
}

/** What the steps of a refresh share. */
export interface RefreshRun extends AccountContext {
  /** By id, in the order of the cache; new ones come last. */
  contributions: Map<string, ExplorationContribution>;
  /** Stores one at once, so that the next refresh goes on where this one ends. */
  keep(contribution: ExplorationContribution): Promise<void>;
  show(changes: Partial<ExplorationState>): void;
}

/** Changes what the screens show, unless that belongs to another account by now. */
export function showExploration(
  { owner, isCurrent }: AccountContext,
  changes: Partial<ExplorationState>,
): void {
  const { getState, setState } = useExplorationStore;
  if (isCurrent() && getState().owner === owner) setState(changes);
}

/** Its guard also fails as soon as a ride records: nothing may take time from that. */
export function createRun(account: AccountContext): RefreshRun {
  const { owner } = account;
  const guard = () => {
    account.guard();
    if (isRideRecording()) throw new Error(RECORDING);
  };
  const contributions = new Map<string, ExplorationContribution>();
  if (useExplorationStore.getState().owner !== owner) {
    useExplorationStore.setState({ ...INITIAL_EXPLORATION, owner });
  }
  return {
    ...account,
    guard,
    contributions,
    async keep(contribution) {
      await writeContribution(owner, contribution, guard);
      guard();
      contributions.set(contribution.id, contribution);
    },
    show: (changes) => showExploration(account, changes),
  };
}
