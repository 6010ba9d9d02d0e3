/*
 * Reads and changes accounts in `auth.users` and hands them out in the shape that clients expect.
 * Postgres itself builds that shape through the `USER` expression, both for lookups and for what
 * an insert or update returns, and `readUser` parses it. Changes run through `refuseDuplicate`,
 * which turns a taken phone or email into an auth error.
 */
import { randomUUID } from 'node:crypto';

import type { PGlite, Transaction } from '@electric-sql/pglite';

import { authError } from './errors';

/**
 * Either the database or an open transaction, so that `createSessions` can read an account within
 * its own transaction.
 */
type Queries = Pick<PGlite | Transaction, 'query'>;

/** An account in the form in which the auth service describes it to clients. */
export interface AuthUser {
  readonly id: string;
  readonly aud: string;
  readonly role: string;
  /**
   * Empty when the account has none, never missing.
   */
  readonly email: string;
  /** International digits without "+", as hosted projects store them. */
  readonly phone: string;
  /**
   * Missing until the phone is confirmed, since nulls are stripped from the JSON.
   */
  readonly phone_confirmed_at?: string;
  readonly app_metadata: Record<string, unknown>;
  readonly user_metadata: Record<string, unknown>;
  readonly is_anonymous: boolean;
}

/**
 * `json_strip_nulls` drops every null field, also those inside the metadata; `coalesce` keeps
 * `email` and `phone` from vanishing that way. The cast to text leaves the parsing to `readUser`.
 */
const USER = `json_strip_nulls(json_build_object(
  'id', id, 'aud', aud, 'role', role, 'email', coalesce(email, ''),
  'email_confirmed_at', email_confirmed_at, 'phone', coalesce(phone, ''),
  'phone_confirmed_at', phone_confirmed_at, 'confirmed_at', confirmed_at,
  'last_sign_in_at', last_sign_in_at, 'app_metadata', raw_app_meta_data,
  'user_metadata', raw_user_meta_data, 'identities', json_build_array(),
  'created_at', created_at, 'updated_at', updated_at, 'is_anonymous', is_anonymous))::text as value`;

/**
 * Expects SQL that selects or returns `USER`, whose column is named `value`. No row gives null,
 * and what that means is for the caller to decide.
 */
async function readUser(db: Queries, sql: string, values: unknown[]): Promise<AuthUser | null> {
  const { rows } = await db.query<{ value: string }>(sql, values);
  return rows[0] ? (JSON.parse(rows[0].value) as AuthUser) : null;
}

export function findUser(db: Queries, id: string): Promise<AuthUser | null> {
  return readUser(db, `select ${USER} from auth.users where id = $1`, [id]);
}

export function findUserByEmail(db: Queries, email: string): Promise<AuthUser | null> {
  // Matches because both writers store emails in lower case.
  return readUser(db, `select ${USER} from auth.users where email = lower($1)`, [email]);
}

/** What an administrator may set; `confirm` flags without effect when false. */
interface UserChange {
  /**
   * Counts only when an account is created; `updateUser` goes by its own `id` parameter.
   */
  readonly id?: string;
  readonly email?: string;
  readonly email_confirm?: boolean;
  readonly phone?: string;
  readonly phone_confirm?: boolean;
  readonly user_metadata?: Record<string, unknown>;
  readonly app_metadata?: Record<string, unknown>;
}

/**
 * Drops one leading "+" and wants 8 to 15 digits that don't begin with 0: "+1234567890" becomes
 * "1234567890", while "+0123456789" and an empty text are refused. An absent phone becomes null,
 * which an insert stores and an update takes as "no change".
 */
function phoneDigits(phone: string | undefined): string | null {
  if (phone === undefined) return null;
  const digits = phone.replace(/^\+/, '');
  if (/^[1-9]\d{7,14}$/.test(digits)) return digits;
  throw authError(400, 'validation_failed', 'Invalid phone number format (E.164 required)');
}

async function refuseDuplicate<Result>(work: Promise<Result>): Promise<Result> {
  try {
    return await work;
  } catch (error) {
    const { code, constraint } = error as { code?: string; constraint?: string };
    // 23505 is Postgres's code for a broken unique constraint. The constraint's name tells whether
    // the phone was the cause; other errors pass through unchanged.
    if (code !== '23505') throw error;
    throw constraint?.includes('phone')
      ? authError(422, 'phone_exists', 'Phone number already registered by another user')
      : authError(
          422,
          'email_exists',
          'A user with this email address has already been registered',
        );
  }
}

export async function createUser(db: Queries, change: UserChange): Promise<AuthUser> {
  // A `confirm` flag that is false or absent leaves the time of confirmation null, as the `case`
  // has no `else`.
  const user = await refuseDuplicate(
    readUser(
      db,
      `insert into auth.users
         (id, email, email_confirmed_at, phone, phone_confirmed_at, raw_user_meta_data)
       values ($1, lower($2), case when $3 then now() end, $4, case when $5 then now() end, $6::jsonb)
       returning ${USER}`,
      [
        change.id ?? randomUUID(),
        change.email ?? null,
        change.email_confirm ?? false,
        phoneDigits(change.phone),
        change.phone_confirm ?? false,
        JSON.stringify(change.user_metadata ?? {}),
      ],
    ),
  );
  if (!user) throw authError(500, 'unexpected_failure', 'Database error creating new user');
  return user;
}

/**
 * Absent fields stay as they are, since their null falls back to the stored value through
 * `coalesce`. Metadata is merged at the top level: {a: 1, b: 2} with {b: 3} gives {a: 1, b: 3},
 * and a nested object is replaced as a whole.
 */
export async function updateUser(db: Queries, id: string, change: UserChange): Promise<AuthUser> {
  // Within the statement `phone` still means the old number. A different number without
  // `phone_confirm` therefore loses its confirmation, while the same number or none keeps it.
  // Confirming again keeps the first time.
  const user = await refuseDuplicate(
    readUser(
      db,
      `update auth.users set
         email = coalesce(lower($2), email),
         email_confirmed_at = case when $3 then coalesce(email_confirmed_at, now()) else email_confirmed_at end,
         phone = coalesce($4, phone),
         phone_confirmed_at = case
           when $5 then coalesce(phone_confirmed_at, now())
           when $4 <> phone then null
           else phone_confirmed_at end,
         raw_user_meta_data = raw_user_meta_data || $6::jsonb,
         updated_at = now()
       where id = $1 returning ${USER}`,
      [
        id,
        change.email ?? null,
        change.email_confirm ?? false,
        phoneDigits(change.phone),
        change.phone_confirm ?? false,
        JSON.stringify(change.user_metadata ?? {}),
      ],
    ),
  );
  // No row came back, so no account has this id.
  if (!user) throw authError(404, 'user_not_found', 'User not found');
  return user;
}
