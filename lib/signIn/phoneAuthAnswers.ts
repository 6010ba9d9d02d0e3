import { fieldsOf, isRecord } from '@/lib/backend/record';
import { normalizePhone } from '@/lib/account/phoneNumber';

import type { PhoneSession } from './authActions';

/** A started check: the rider calls `call_number` from `phone` before `expires_at`. */
export interface PhoneAttempt {
  verification_id: string;
  challenge: string;
  phone: string;
  call_number: { phone: string; label: string };
  expires_at: string;
}

export type PhoneStatus =
  { status: 'pending' } | { status: 'expired' } | { status: 'verified'; session: PhoneSession };

const MESSAGES = new Map([
  ['MOBILE_AUTH_DISABLED', 'Подтверждение телефона пока недоступно. Попробуйте позже.'],
  ['INVALID_PHONE', 'Проверьте номер телефона и код страны.'],
  ['INVALID_REQUEST', 'Не удалось начать проверку. Попробуйте ещё раз.'],
  ['UNSUPPORTED_COUNTRY', 'Подтверждение номеров этой страны пока недоступно.'],
  ['UNAUTHORIZED', 'Сессия истекла. Войдите по номеру телефона.'],
  ['INVALID_CHALLENGE', 'Проверка недействительна. Начните подтверждение заново.'],
  ['RATE_LIMITED', 'Слишком много попыток. Подождите перед повтором.'],
  ['ATTEMPT_IN_PROGRESS', 'Проверка этого номера уже идёт. Дождитесь её завершения.'],
  ['ATTEMPT_CONSUMED', 'Проверка уже завершена. Начните вход заново.'],
  [
    'VERIFICATION_FAILED',
    'Не удалось подтвердить этот номер для аккаунта. Проверьте номер и повторите.',
  ],
  ['UPSTREAM_UNAVAILABLE', 'Сервис подтверждения временно недоступен. Попробуйте ещё раз.'],
]);
const UNKNOWN_MESSAGE = 'Не удалось связаться с сервисом подтверждения. Попробуйте ещё раз.';

/** A refusal by the verification service, with a message for the rider. */
export class PhoneAuthError extends Error {
  override readonly name = 'PhoneAuthError';

  constructor(
    readonly code: string,
    /** Seconds to wait before the next try. */
    readonly retryAfter: number,
  ) {
    super(MESSAGES.get(code) ?? UNKNOWN_MESSAGE);
  }
}

function matches(value: unknown, pattern: RegExp): boolean {
  return typeof value === 'string' && pattern.test(value);
}

function isNormalPhone(value: unknown): boolean {
  return typeof value === 'string' && normalizePhone(value) === value;
}

function isCallNumber(value: unknown): boolean {
  return isRecord(value) && isNormalPhone(value.phone) && matches(value.label, /^[^]{1,80}$/);
}

export function parsePhoneAttempt(value: unknown): PhoneAttempt {
  const valid =
    isRecord(value) &&
    matches(value.verification_id, /^[0-9a-f-]{36}$/i) &&
    matches(value.challenge, /^[\w-]{43}$/) &&
    isNormalPhone(value.phone) &&
    isCallNumber(value.call_number) &&
    typeof value.expires_at === 'string' &&
    !Number.isNaN(Date.parse(value.expires_at));
  if (!valid) throw new Error('Сервис подтверждения вернул некорректный ответ. Попробуйте позже.');
  return value as unknown as PhoneAttempt;
}

function parseSession(value: unknown): PhoneSession | null {
  if (!isRecord(value)) return null;
  const { access_token: accessToken, refresh_token: refreshToken } = value;
  if (typeof accessToken !== 'string' || typeof refreshToken !== 'string') return null;
  return accessToken.length > 20 && refreshToken.length > 10
    ? { access_token: accessToken, refresh_token: refreshToken }
    : null;
}

export function parsePhoneStatus(value: unknown): PhoneStatus {
  if (isRecord(value)) {
    const { status } = value;
    if (status === 'pending' || status === 'expired') return { status };
    const session = status === 'verified' ? parseSession(value.session) : null;
    if (session) return { status: 'verified', session };
  }
  throw new Error('Не удалось проверить подтверждение. Попробуйте ещё раз.');
}

export function parsePhoneError(body: unknown): PhoneAuthError {
  const { error, retry_after: wait } = fieldsOf(body);
  const code = isRecord(error) && typeof error.code === 'string' ? error.code : 'UNKNOWN';
  const seconds = typeof wait === 'number' && Number.isFinite(wait) ? wait : 0;
  return new PhoneAuthError(code, Math.min(3600, Math.max(0, seconds)));
}
