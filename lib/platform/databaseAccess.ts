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

async function takeLock(): Promise<void> {
  if (!navigator.locks || !navigator.storage?.getDirectory) throw failedAccess('unsupported');
  await new Promise<void>((resolve, reject) => {
    const holdUntilClosed = () => {
      resolve();
      return new Promise(() => undefined);
    };
    navigator.locks
      .request(LOCK, { signal: AbortSignal.timeout(TAKEOVER_MS) }, holdUntilClosed)
      .catch(() => {
        reject(failedAccess('openElsewhere'));
        void navigator.locks.request(LOCK, () => window.location.reload());
      });
  });
}

let claim: Promise<void> | undefined;

/** The databases belong to one page at a time; this one keeps them until it is closed. */
export function claimDatabases(): Promise<void> {
  return (claim ??= takeLock());
}
