/*
 * Signs and checks JWTs with one shared secret and works out from a request who sent it. Project
 * keys and riders' access tokens are the same kind of token and differ in their claims.
 * `assertProjectKey` only asks whether a valid key is there, while `callerOf` turns the token into
 * a role and claims. A change of the secret voids the JWTs issued so far and alters every derived
 * text.
 */
import { createHash, createHmac, createSecretKey } from 'node:crypto';

import { errors, jwtVerify, SignJWT, type JWTPayload } from 'jose';

import { ROLES, type Caller, type Role } from '../database/caller';
import { HttpError } from '../http';
import { restError } from '../rest/errors';

/** Signs and checks what clients carry. */
export interface Tokens {
  /**
   * The backend's clock: sessions and one-time tokens use it too, so replacing it moves all of
   * them together.
   */
  readonly now: () => Date;
  sign(claims: JWTPayload): Promise<string>;
  /**
   * Rejects on a bad signature or a past `exp`. What the claims say, such as `role` or `sub`, is
   * left for the caller to check.
   */
  verify(token: string): Promise<JWTPayload>;
  /** A secret text that belongs to an id and need not be stored. */
  derive(purpose: string, id: string): string;
}

export function createTokens(secret: string, now: () => Date = () => new Date()): Tokens {
  const key = createSecretKey(Buffer.from(secret, 'utf8'));
  return {
    now,
    sign: (claims) =>
      new SignJWT(claims).setProtectedHeader({ alg: 'HS256', typ: 'JWT' }).sign(key),
    async verify(token) {
      // The algorithm is fixed here, so a token's header can't choose another. Expiry is judged by
      // `now` instead of the system's clock; a token without `exp`, like the project keys, doesn't
      // expire.
      const { payload } = await jwtVerify(token, key, {
        algorithms: ['HS256'],
        currentDate: now(),
      });
      return payload;
    },
    // The purpose is part of the input, so one id gives different texts for different uses. The
    // digest's 43 characters are cut to 32.
    derive: (purpose, id) =>
      createHmac('sha256', key).update(`${purpose}:${id}`).digest('base64url').slice(0, 32),
  };
}

/**
 * The same token gives the same hash, so a row can be found by comparing hashes.
 */
export function hashToken(token: string): string {
  return createHash('sha256').update(token).digest('hex');
}

/** The public key of a project: a token that only says "not signed in". */
export function publicKey(tokens: Tokens): Promise<string> {
  return tokens.sign({ role: 'anon', iss: 'velq-local' });
}

/**
 * Carries the role that the `/admin` endpoints ask for.
 */
export function serviceKey(tokens: Tokens): Promise<string> {
  return tokens.sign({ role: 'service_role', iss: 'velq-local' });
}

/**
 * Takes the scheme in any case: "bearer abc" gives "abc". No header or another scheme gives null.
 */
export function bearer(request: Request): string | null {
  return /^Bearer\s+(.+)$/i.exec(request.headers.get('authorization') ?? '')?.[1] ?? null;
}

function isRole(value: unknown): value is Role {
  return ROLES.some((role) => role === value);
}

/** Every request shows the project's key, whoever sends it. */
export async function assertProjectKey(tokens: Tokens, request: Request): Promise<void> {
  // The header goes before the URL parameter, which serves callers that can't set headers.
  const key = request.headers.get('apikey') ?? new URL(request.url).searchParams.get('apikey');
  const refused = (message: string, hint: string) => new HttpError(401, { message, hint });
  if (!key) {
    throw refused(
      'No API key found in request',
      'No `apikey` request header or url param was found.',
    );
  }
  try {
    await tokens.verify(key);
  } catch {
    throw refused(
      'Invalid API key',
      'Double check your Supabase `anon` or `service_role` API key.',
    );
  }
}

/**
 * Shared between requests, so `callerOf` copies it before adding the host.
 */
const ANYONE: Caller = { role: 'anon', claims: { role: 'anon' } };

/** Who sent a request for tables, functions or files. */
export async function callerOf(tokens: Tokens, request: Request): Promise<Caller> {
  // The bearer token wins, because a signed-in client sends the project key as well. With the key
  // alone, the sender has the key's role.
  const token = bearer(request) ?? request.headers.get('apikey');
  const { host } = new URL(request.url);
  const sender = token ? await callerOfToken(tokens, token) : ANYONE;
  return { ...sender, host };
}

export async function callerOfToken(tokens: Tokens, token: string): Promise<Caller> {
  let claims: JWTPayload;
  try {
    claims = await tokens.verify(token);
  } catch (error) {
    // Expiry has a code of its own, by which a client can tell that a new access token will help.
    throw error instanceof errors.JWTExpired
      ? restError(401, 'PGRST303', 'JWT expired')
      : restError(401, 'PGRST301', 'No suitable key or wrong key type');
  }
  if (!isRole(claims.role)) throw restError(401, 'PGRST301', 'The token names no known role');
  return { role: claims.role, claims };
}
