import { HttpError } from '../http';

const STATUS = {
  MOBILE_AUTH_DISABLED: 503,
  INVALID_PHONE: 400,
  INVALID_REQUEST: 400,
  UNSUPPORTED_COUNTRY: 400,
  UNAUTHORIZED: 401,
  INVALID_CHALLENGE: 403,
  RATE_LIMITED: 429,
  ATTEMPT_IN_PROGRESS: 409,
  ATTEMPT_CONSUMED: 410,
  VERIFICATION_FAILED: 409,
  UPSTREAM_UNAVAILABLE: 503,
} as const;

type PhoneErrorCode = keyof typeof STATUS;

export function isPhoneErrorCode(value: unknown): value is PhoneErrorCode {
  return typeof value === 'string' && Object.hasOwn(STATUS, value);
}

export function phoneError(code: PhoneErrorCode, retryAfter?: number): HttpError {
  return new HttpError(
    STATUS[code],
    { error: { code }, ...(retryAfter === undefined ? {} : { retry_after: retryAfter }) },
    retryAfter === undefined ? {} : { 'retry-after': String(retryAfter) },
  );
}
