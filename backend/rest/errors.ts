/*
 * Gives every failure the same body of code, details, hint and message, wrapped in an `HttpError`.
 * `restError` builds it from parts, and `fromDatabase` derives the status from the SQLSTATE of an
 * error that `isDatabaseError` has recognised.
 */
import { HttpError } from '../http';

interface DatabaseError extends Error {
  readonly code: string;
  readonly detail?: string;
  readonly hint?: string;
}

export function isDatabaseError(error: unknown): error is DatabaseError {
  const code = (error as DatabaseError | undefined)?.code;
  return typeof code === 'string' && /^[0-9A-Z]{5}$/.test(code);
}

export function restError(
  status: number,
  code: string,
  message: string,
  details: string | null = null,
  hint: string | null = null,
): HttpError {
  return new HttpError(status, { code, details, hint, message });
}

/** The classes of SQLSTATE that don't mean "400 Bad Request". */
const STATUS_BY_PREFIX: readonly (readonly [string, number])[] = [
  ['08', 503],
  ['09', 500],
  ['0L', 403],
  ['0P', 403],
  ['23503', 409],
  ['23505', 409],
  ['25006', 405],
  ['25', 500],
  ['28', 403],
  ['2D', 500],
  ['38', 500],
  ['39', 500],
  ['3B', 500],
  ['40', 500],
  ['42883', 404],
  ['42P01', 404],
  ['42P17', 500],
  ['53', 503],
  ['54', 500],
  ['55', 500],
  ['57', 500],
  ['58', 500],
  ['F0', 500],
  ['HV', 500],
  ['P0001', 400],
  ['P0', 500],
  ['XX', 500],
];

/**
 * A missing privilege (42501) is 401 for anonymous callers and 403 for others. A code such as
 * `PT418` sets its own status, 418. Otherwise the first matching prefix wins, so 25006 must stand
 * before 25; codes not listed give 400.
 */
export function fromDatabase(error: DatabaseError, anonymous: boolean): HttpError {
  const { code } = error;
  const chosen = /^PT([1-5]\d\d)$/.exec(code)?.[1];
  const status =
    code === '42501'
      ? anonymous
        ? 401
        : 403
      : chosen
        ? Number(chosen)
        : (STATUS_BY_PREFIX.find(([prefix]) => code.startsWith(prefix))?.[1] ?? 400);
  return restError(status, code, error.message, error.detail || null, error.hint || null);
}
