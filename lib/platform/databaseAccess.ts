import { create } from 'zustand';

import { DatabaseAccessError, type DatabaseProblem } from './databaseProblem';

/** Set once a page can't have the databases: nothing works then, so the whole screen says so. */
export const useDatabaseProblem = create<{ problem: DatabaseProblem | null }>(() => ({
  problem: null,
}));

export function failedAccess(problem: DatabaseProblem): DatabaseAccessError {
  useDatabaseProblem.setState({ problem });
  return new DatabaseAccessError(problem);
}

const LOCK = 'velq-databases';

/** A reloaded page may have to wait for the end of the page before it. */
const TAKEOVER_MS = 1500;

/** Whoever waits for the lock waits for another page. */
async function isHeldElsewhere(): Promise<boolean> {
  const { pending = [] } = await navigator.locks.query();
  return pending.some(({ name }) => name === LOCK);
}

async function takeLock(): Promise<void> {
  if (!navigator.locks || !navigator.storage?.getDirectory) throw failedAccess('unsupported');
  await new Promise<void>((resolve, reject) => {
    let outcome: 'ours' | 'refused' | undefined;
    void navigator.locks.request(LOCK, () => {
      if (outcome === 'refused') return window.location.reload();
      outcome = 'ours';
      resolve();
      return new Promise(() => undefined);
    });
    setTimeout(async () => {
      // A browser that is busy takes its time, too, though nobody else has the databases.
      if (!(await isHeldElsewhere()) || outcome === 'ours') return;
      outcome = 'refused';
      reject(failedAccess('openElsewhere'));
    }, TAKEOVER_MS);
  });
}

let claim: Promise<void> | undefined;

/** The databases belong to one page at a time; this one keeps them until it is closed. */
export function claimDatabases(): Promise<void> {
  return (claim ??= takeLock());
}
