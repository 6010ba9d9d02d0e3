import { withinTime } from '@/lib/platform/timeLimit';

export const PROFILE_REQUEST_TIMEOUT = 20_000;

/**
 * Runs a read of profile data for 20 s at most. The request goes on after a time-out, since it
 * can't be aborted; it calls `guard` after each of its waits, which stops it before it writes.
 */
export async function profileRequest<Result>(
  request: (guard: () => void) => Promise<Result>,
): Promise<Result> {
  let live = true;
  const guard = () => {
    if (!live) throw new Error('profile_request_expired');
  };
  try {
    return await withinTime(PROFILE_REQUEST_TIMEOUT, request(guard), (): never => {
      throw new Error('profile_request_timeout');
    });
  } finally {
    live = false;
  }
}
