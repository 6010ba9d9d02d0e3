/*
 * Answers the auth requests of clients and administrators, leaving sessions to `Sessions` and
 * accounts to the user functions. A one-time token from `/admin/generate_link` buys a session at
 * `/verify`, which `/token` then renews and `/logout` ends. Riders' endpoints go through
 * `signedIn`, those under `/admin` through `requireService`. Refusals are thrown as auth errors
 * for the app that mounts these routes to answer.
 */
import { randomBytes } from 'node:crypto';

import type { PGlite } from '@electric-sql/pglite';
import { Hono } from 'hono';

import { isRecord, readJson } from '../http';
import { authError } from './errors';
import type { Sessions } from './sessions';
import { bearer, hashToken, type Tokens } from './tokens';
import { createUser, findUser, findUserByEmail, updateUser, type AuthUser } from './users';

const ONE_TIME_TOKEN_MINUTES = 5;

/**
 * Callers may destructure the result at once, but its fields are still unchecked.
 */
async function body(request: Request): Promise<Record<string, unknown>> {
  const value = await readJson(request);
  if (isRecord(value)) return value;
  throw authError(400, 'bad_json', 'Could not parse request body as JSON');
}

/**
 * Makes a missing field and one of a wrong type look alike: both become an empty text.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Accounts and sessions, the way the hosted auth service offers them. */
export function authRoutes(db: PGlite, tokens: Tokens, sessions: Sessions): Hono {
  // A missing token gives 401, and one that doesn't hold gives 403. The signature alone isn't
  // enough: it stays valid until the token expires, so the lookup of the session's row is what
  // makes a logout count at once.
  async function signedIn(request: Request): Promise<{ user: AuthUser; sessionId: string }> {
    const token = bearer(request);
    if (!token) {
      throw authError(401, 'no_authorization', 'This endpoint requires a valid Bearer token');
    }
    const claims = await tokens.verify(token).catch((error: Error) => {
      throw authError(
        403,
        'bad_jwt',
        `invalid JWT: unable to parse or verify signature, ${error.message}`,
      );
    });
    // The project's own keys verify as well but carry no `sub`, so they stop here.
    if (!claims.sub) throw authError(403, 'bad_jwt', 'invalid claim: missing sub claim');
    const user = await findUser(db, claims.sub);
    if (!user) throw authError(403, 'user_not_found', 'User from sub claim in JWT does not exist');
    const sessionId = textOf(claims.session_id);
    // Selects no columns, as only the number of rows matters. The condition on `user_id` ties the
    // session to the very account that the token names.
    const { rows } = await db.query('select from auth.sessions where id = $1 and user_id = $2', [
      sessionId,
      user.id,
    ]);
    if (rows.length === 0) {
      throw authError(
        403,
        'session_not_found',
        'Session from session_id claim in JWT does not exist',
      );
    }
    return { user, sessionId };
  }

  async function requireService(request: Request): Promise<void> {
    // A missing header, a broken token and a wrong role all end in the same 403, as a failed
    // verification counts as having no claims.
    const claims = await tokens.verify(bearer(request) ?? '').catch(() => null);
    if (claims?.role !== 'service_role') {
      throw authError(403, 'not_admin', 'User not allowed');
    }
  }

  const app = new Hono();

  app.post('/token', async (c) => {
    if (c.req.query('grant_type') !== 'refresh_token') {
      throw authError(400, 'validation_failed', 'unsupported_grant_type');
    }
    const { refresh_token: refreshToken } = await body(c.req.raw);
    if (!textOf(refreshToken)) {
      throw authError(400, 'validation_failed', 'refresh_token required');
    }
    return c.json(await sessions.refresh(textOf(refreshToken)));
  });

  /** Exchanges the one-time token of a generated link for a session. */
  app.post('/verify', async (c) => {
    const { token_hash: tokenHash } = await body(c.req.raw);
    // Checking and using up the token is one statement, so of two requests with the same token
    // only one gets the row. Unknown, used and expired tokens can't be told apart by the answer.
    const { rows } = await db.query<{ user_id: string }>(
      'delete from auth.one_time_tokens where token_hash = $1 and expires_at > $2 returning user_id',
      [hashToken(textOf(tokenHash)), tokens.now()],
    );
    if (!rows[0]) throw authError(403, 'otp_expired', 'Email link is invalid or has expired');
    return c.json(await sessions.create(rows[0].user_id));
  });

  app.get('/user', async (c) => c.json((await signedIn(c.req.raw)).user));

  app.post('/logout', async (c) => {
    const { user, sessionId } = await signedIn(c.req.raw);
    const scope = c.req.query('scope') ?? 'global';
    // With this session A and another session B, `local` deletes A, `others` deletes B, and
    // `global` or an unknown scope deletes both. Other accounts are out of reach through
    // `user_id`.
    await db.query(
      `delete from auth.sessions where user_id = $1
         and case $3 when 'local' then id = $2 when 'others' then id <> $2 else true end`,
      [user.id, sessionId, scope],
    );
    return c.body(null, 204);
  });

  // Must stay ahead of the `/admin` handlers below, since Hono would let a handler registered
  // earlier answer without this check.
  app.use('/admin/*', async (c, next) => {
    await requireService(c.req.raw);
    return next();
  });
  app.post('/admin/users', async (c) => c.json(await createUser(db, await body(c.req.raw))));
  app.get('/admin/users/:id', async (c) => {
    const user = await findUser(db, c.req.param('id'));
    if (!user) throw authError(404, 'user_not_found', 'User not found');
    return c.json(user);
  });
  app.put('/admin/users/:id', async (c) =>
    c.json(await updateUser(db, c.req.param('id'), await body(c.req.raw))),
  );
  app.post('/admin/generate_link', async (c) => {
    const { email, type } = await body(c.req.raw);
    // Only magic links are made; another type is answered like an unknown email.
    const user = type === 'magiclink' ? await findUserByEmail(db, textOf(email)) : null;
    if (!user) throw authError(404, 'user_not_found', 'User with this email not found');
    const token = randomBytes(28).toString('hex');
    // 5 × 60,000 = 300,000 ms from now by the clock of `tokens`, the same one that `/verify`
    // compares with.
    const expiresAt = new Date(tokens.now().getTime() + ONE_TIME_TOKEN_MINUTES * 60_000);
    // An account has one open link at a time: a new one makes the earlier one void.
    await db.query('delete from auth.one_time_tokens where user_id = $1', [user.id]);
    await db.query(
      'insert into auth.one_time_tokens (token_hash, user_id, expires_at) values ($1, $2, $3)',
      [hashToken(token), user.id, expiresAt],
    );
    // Despite its name, `hashed_token` is the plain token of 56 hex digits. The client sends it
    // back as `token_hash`, and `/verify` hashes it to find the row.
    return c.json({ ...user, hashed_token: token, verification_type: 'magiclink' });
  });

  return app;
}
