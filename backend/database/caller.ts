import { setImmediate as turnOfLoop } from 'node:timers/promises';

import type { PGlite, Transaction } from '@electric-sql/pglite';

export const ROLES = ['anon', 'authenticated', 'service_role'] as const;
export type Role = (typeof ROLES)[number];

/** Whoever sent a request, as the checked token says. */
export interface Caller {
  readonly role: Role;
  readonly claims: Readonly<Record<string, unknown>>;
  /** The name and port by which the request reached this backend. */
  readonly host?: string;
}

export const SERVICE: Caller = { role: 'service_role', claims: { role: 'service_role' } };

/** Runs one request's statements as its sender: row security and rights apply for real. */
export function asCaller<Result>(
  db: PGlite,
  caller: Caller,
  work: (tx: Transaction) => Promise<Result>,
  { readOnly = false } = {},
): Promise<Result> {
  return db.transaction(async (tx) => {
    // Otherwise all waiting requests run in one go, and a new connection waits for every one of them.
    await turnOfLoop();
    await tx.query(
      `select set_config('search_path', 'public, extensions', true),
              set_config('transaction_read_only', $1, true),
              set_config('request.jwt.claims', $2, true),
              set_config('request.headers', $3, true),
              set_config('role', $4, true)`,
      [
        readOnly ? 'on' : 'off',
        JSON.stringify(caller.claims),
        JSON.stringify({ host: caller.host }),
        caller.role,
      ],
    );
    return work(tx);
  });
}
