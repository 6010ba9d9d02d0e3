import { RiderError, riderText } from '@/lib/backend/failureText';
import { PHOTO_REFUSED } from '@/lib/photos/sanitizeJpeg';
import { withinTime } from '@/lib/platform/timeLimit';

const SHARE_FAILED = 'share_failed';

/** A failure that the rider reads as it is. */
export function shareFailure(text: string): RiderError {
  return new RiderError(SHARE_FAILED, text);
}

/** Map, files and encoders fail with messages of their own, which aren't meant for riders. */
export function shareFailureText(error: unknown, otherwise: string): string {
  return riderText(error, [SHARE_FAILED, PHOTO_REFUSED], otherwise);
}

/** What the work gives, or a failure with this text when it takes too long. */
export function shareTimeout<Result>(
  work: Promise<Result>,
  text: string,
  limitMs = 20_000,
): Promise<Result> {
  return withinTime(limitMs, work, (): never => {
    throw shareFailure(text);
  });
}
