import { withinTime } from '@/lib/platform/timeLimit';

const TIMEOUT_MS = 10_000;

/** What giving up looks like everywhere: the phone's `fetch` itself reports it as a lost network. */
export function abortError(message = 'Request aborted'): Error {
  const error = new Error(message);
  error.name = 'AbortError';
  return error;
}

/** A request that gives up when no answer has begun after 10 s, or when its caller gives up. */
export async function fetchWithTimeout(
  input: RequestInfo | URL,
  init: RequestInit = {},
): Promise<Response> {
  const callerSignal = init.signal;
  if (callerSignal?.aborted) throw abortError();
  const controller = new AbortController();
  const abort = () => controller.abort();
  const timer = setTimeout(abort, TIMEOUT_MS);
  callerSignal?.addEventListener('abort', abort, { once: true });
  try {
    return await fetch(input, { ...init, signal: controller.signal });
  } catch (error) {
    throw controller.signal.aborted ? abortError() : error;
  } finally {
    clearTimeout(timer);
    callerSignal?.removeEventListener('abort', abort);
  }
}

/**
 * The answer once all of it has arrived, or giving up after another 10 s. The phone itself waits for
 * the rest of an answer for as long as the connection looks open, which may be for good.
 */
export async function withWholeBody(response: Response): Promise<Response> {
  const { status, statusText, headers } = response;
  const body = await withinTime(TIMEOUT_MS, response.text(), (): never => {
    throw abortError();
  });
  return new Response(body || null, { status, statusText, headers });
}
