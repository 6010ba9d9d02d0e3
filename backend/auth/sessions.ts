/*
 * Starts and renews sessions. A session is a row with a chain of refresh tokens, each naming its
 * parent; using one revokes it and adds the next, so one token at a time is unrevoked. The tables
 * hold only hashes of refresh tokens, while access tokens are signed and not stored at all.
 * `create` and `refresh` settle the rows in a transaction, and `describe` makes the client's
 * answer out of them.
 */
import { randomUUID } from 'node:crypto';

import type { PGlite, Transaction } from '@electric-sql/pglite';

import { authError } from './errors';
import { hashToken, type Tokens } from './tokens';
import { findUser, type AuthUser } from './users';

/** Two refreshes at once, or one whose answer was lost, must not end a session. */
const REUSE_SECONDS = 10;

/**
 * `expires_in` is a duration in seconds, `expires_at` a point in time in seconds since 1970.
 */
export interface Session {
  readonly access_token: string;
  readonly token_type: 'bearer';
  readonly expires_in: number;
  readonly expires_at: number;
  readonly refresh_token: string;
  readonly user: AuthUser;
}

export interface Sessions {
  create(userId: string): Promise<Session>;
  /**
   * Rejects with `refresh_token_not_found` for an unknown token or an ended session, and with
   * `refresh_token_already_used` when the call itself ends the session.
   */
  refresh(refreshToken: string): Promise<Session>;
}

/**
 * The same id gives the same text again, which is how a lost answer can be repeated though only
 * the hash is stored.
 */
const refreshTokenOf = (tokens: Tokens, id: string) => tokens.derive('refresh', id);

/**
 * Returns the id of the new row, not the token, which `describe` derives again. It takes the
 * transaction so that a new token appears only together with the revocation of its parent. The
 * first token of a session has no parent.
 */
async function issue(
  tx: Transaction,
  tokens: Tokens,
  sessionId: string,
  parent: string | null,
): Promise<string> {
  const id = randomUUID();
  await tx.query(
    'insert into auth.refresh_tokens (id, session_id, parent, token_hash, created_at) values ($1, $2, $3, $4, $5)',
    [id, sessionId, parent, hashToken(refreshTokenOf(tokens, id)), tokens.now()],
  );
  return id;
}

export function createSessions(
  db: PGlite,
  tokens: Tokens,
  issuer: string,
  accessTokenSeconds: number,
): Sessions {
  async function describe(user: AuthUser, sessionId: string, tokenId: string): Promise<Session> {
    // JWTs count whole seconds. At 1,700,000,000,900 ms with a lifetime of 3600 s, `iat` is
    // 1,700,000,000 and `exp` is 1,700,003,600.
    const issuedAt = Math.floor(tokens.now().getTime() / 1000);
    const expiresAt = issuedAt + accessTokenSeconds;
    return {
      access_token: await tokens.sign({
        iss: issuer,
        sub: user.id,
        aud: user.aud,
        iat: issuedAt,
        exp: expiresAt,
        email: user.email,
        phone: user.phone,
        app_metadata: user.app_metadata,
        user_metadata: user.user_metadata,
        role: user.role,
        aal: 'aal1',
        session_id: sessionId,
        is_anonymous: user.is_anonymous,
      }),
      token_type: 'bearer',
      expires_in: accessTokenSeconds,
      expires_at: expiresAt,
      refresh_token: refreshTokenOf(tokens, tokenId),
      user,
    };
  }

  return {
    create: (userId) =>
      db.transaction(async (tx) => {
        // Comes before the account is read, so that the answer shows the new sign-in time. For an
        // unknown id it changes nothing, and the error below rolls the transaction back.
        await tx.query('update auth.users set last_sign_in_at = $2 where id = $1', [
          userId,
          tokens.now(),
        ]);
        const user = await findUser(tx, userId);
        if (!user) throw authError(404, 'user_not_found', 'User not found');
        const sessionId = randomUUID();
        await tx.query('insert into auth.sessions (id, user_id) values ($1, $2)', [
          sessionId,
          userId,
        ]);
        return describe(user, sessionId, await issue(tx, tokens, sessionId, null));
      }),

    async refresh(refreshToken) {
      const outcome = await db.transaction(async (tx) => {
        // `successor` is the one unrevoked token of the session, however many generations after
        // the presented one. For a token not used before, it is that token itself.
        const { rows } = await tx.query<{
          id: string;
          session_id: string;
          user_id: string;
          revoked_at: Date | null;
          successor: string | null;
        }>(
          `select t.id, t.session_id, s.user_id, t.revoked_at,
             (select id from auth.refresh_tokens a
              where a.session_id = t.session_id and a.revoked_at is null limit 1) as successor
           from auth.refresh_tokens t join auth.sessions s on s.id = t.session_id
           where t.token_hash = $1`,
          [hashToken(refreshToken)],
        );
        const [token] = rows;
        const user = token && (await findUser(tx, token.user_id));
        if (!token || !user) {
          throw authError(
            400,
            'refresh_token_not_found',
            'Invalid Refresh Token: Refresh Token Not Found',
          );
        }
        const session = { user, id: token.session_id };
        // The normal case: the token is used for the first time, so it is revoked and replaced
        // within the same transaction.
        if (!token.revoked_at) {
          await tx.query('update auth.refresh_tokens set revoked_at = $2 where id = $1', [
            token.id,
            tokens.now(),
          ]);
          await tx.query('update auth.sessions set refreshed_at = $2 where id = $1', [
            token.session_id,
            tokens.now(),
          ]);
          return { ...session, tokenId: await issue(tx, tokens, token.session_id, token.id) };
        }
        // Finds a row only if the session's current token is the direct child of the presented
        // one, which means that nobody has used that child yet.
        const { rows: children } = await tx.query(
          'select from auth.refresh_tokens where id = $1 and parent = $2',
          [token.successor, token.id],
        );
        const age = tokens.now().getTime() - token.revoked_at.getTime();
        // Take a chain A, B, C. While B is unused, A yields B at any age. Once B has led to C, A
        // yields C only up to 10,000 ms after its own revocation; later it ends the session.
        if (token.successor && (children.length > 0 || age <= REUSE_SECONDS * 1000)) {
          return { ...session, tokenId: token.successor };
        }
        // An old token came back: whoever holds it may have stolen it, so the session ends.
        await tx.query('delete from auth.sessions where id = $1', [token.session_id]);
        // Returned instead of thrown, because an error inside the transaction would roll back the
        // deletion. The refusal follows after the commit.
        return null;
      });
      if (!outcome) {
        throw authError(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used');
      }
      // A repeated refresh gets the same refresh token but a newly signed access token.
      return describe(outcome.user, outcome.id, outcome.tokenId);
    },
  };
}
