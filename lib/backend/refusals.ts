import { isAuthApiError, isAuthSessionMissingError } from '@supabase/supabase-js';

/*
 * What counts as "no". Only a definite refusal by the auth service may sign a rider out: a time-out
 * answer, a rate limit, a gateway's page or silence mean that nobody can tell now.
 */

/** Any other status is trouble that passes, such as 409 while another refresh holds the session. */
const REFUSALS = new Set([400, 401, 403, 404]);

/** The service has answered that this access token or its user is no longer valid. */
export function isTokenRefused(error: unknown): boolean {
  if (isAuthSessionMissingError(error)) return true;
  if (!isAuthApiError(error)) return false;
  return (
    error.status === 401 ||
    error.status === 403 ||
    error.code === 'user_not_found' ||
    /user\b.*\bnot found/i.test(error.message)
  );
}

/**
 * The refresh itself was refused. `sortRefreshAnswer` has already taken out all answers that only
 * look like it; those to a sign-out come as they are.
 */
export function isRefreshRefused(error: unknown): boolean {
  if (isAuthSessionMissingError(error)) return true;
  return isAuthApiError(error) && REFUSALS.has(error.status);
}

function isText(body: object, key: string): boolean {
  return typeof (body as Record<string, unknown>)[key] === 'string';
}

async function isFromAuthService(response: Response): Promise<boolean> {
  try {
    const body: unknown = await response.clone().json();
    if (typeof body !== 'object' || body === null) return false;
    return 'error_code' in body || 'error' in body || 'msg' in body || isText(body, 'code');
  } catch {
    return false;
  }
}

/**
 * The backend client throws the session away after most failed answers to a token refresh. Those
 * that are no refusal by the auth service reach it as 503, after which it keeps the session and
 * tries again.
 */
export async function sortRefreshAnswer(url: string, response: Response): Promise<Response> {
  if (response.ok || !url.includes('grant_type=refresh_token')) return response;
  const refused = REFUSALS.has(response.status) && (await isFromAuthService(response));
  return refused ? response : new Response(null, { status: 503 });
}

/**
 * The database has refused a request for what it asks: nothing has changed, and the same request
 * would be refused again. After all other failures it may have been carried out.
 */
export function isRefusedForGood(error: unknown): boolean {
  const { code } = (error ?? {}) as { code?: unknown };
  return typeof code === 'string' && /^(P0001|2[23]\w{3}|42\w{3})$/.test(code);
}
