import { createHash, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';

import { isRecord } from '../http';
import {
  accountOfToken,
  callService,
  confirmPhone,
  connect,
  signInByPhone,
  type Project,
  type SessionTokens,
} from './accounts';
import { isPhoneErrorCode, phoneError } from './errors';

const WINDOW_MINUTES = 5;
/** "+" and 8 to 15 digits, as numbers are kept and compared. */
export const E164 = /^\+[1-9]\d{7,14}$/;

export interface PhoneCheckOptions {
  readonly project: Project;
  /** The service's own numbers in E.164; more of them allow more open checks of one phone. */
  readonly callNumbers: readonly string[];
  /** Country codes without "+"; all countries when empty. */
  readonly countries?: readonly string[];
  /** Signs in without a call. */
  readonly demoPhone?: string;
  readonly now?: () => Date;
}

export interface StartedCheck {
  readonly verification_id: string;
  readonly challenge: string;
  readonly phone: string;
  readonly call_number: { readonly phone: string; readonly label: string };
  readonly expires_at: string;
}

export type CheckStatus =
  | { readonly status: 'pending' | 'expired' }
  | { readonly status: 'verified'; readonly session: SessionTokens };

export interface PhoneChecks {
  start(input: {
    phone: unknown;
    mode: unknown;
    accessToken: string | null;
    /** The place that the request comes from. */
    sender: string;
  }): Promise<StartedCheck>;
  status(verificationId: unknown, challenge: unknown): Promise<CheckStatus>;
  demo(phone: unknown): Promise<CheckStatus>;
  /** Someone calls one of the service's numbers; true when a check waited for it. */
  called(from: string, to: string): Promise<boolean>;
}

interface StoredCheck {
  readonly id: string;
  readonly challenge_hash: string;
  readonly phone: string;
  readonly account_id: string | null;
  readonly expires_at: string;
  readonly called_at: string | null;
}

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

function isPhone(value: unknown): value is string {
  return typeof value === 'string' && E164.test(value);
}

/** "+79001234567" as riders read it. */
function phoneLabel(phone: string): string {
  return phone.replace(/^\+7(\d{3})(\d{3})(\d{2})(\d{2})$/, '+7 $1 $2-$3-$4');
}

export function createPhoneChecks(options: PhoneCheckOptions): PhoneChecks {
  const { project, callNumbers, countries = [], demoPhone, now = () => new Date() } = options;
  const service = connect(project);

  async function accountOf(accessToken: string | null): Promise<string> {
    const account = await accountOfToken(service, accessToken);
    if (account) return account;
    throw phoneError('UNAUTHORIZED');
  }

  /** Of confirmed checks, until their time is over. */
  const sessions = new Map<string, { expiresAt: number; session: Promise<SessionTokens> }>();

  /** The first answer may never have arrived: whoever asks again gets the same session. */
  function sessionOf(check: StoredCheck): Promise<SessionTokens> {
    for (const [id, { expiresAt }] of sessions) {
      if (expiresAt <= now().getTime()) sessions.delete(id);
    }
    const known = sessions.get(check.id);
    if (known) return known.session;
    const session = check.account_id
      ? confirmPhone(project, check.account_id, check.phone)
      : signInByPhone(project, check.phone);
    sessions.set(check.id, { expiresAt: Date.parse(check.expires_at), session });
    session.catch(() => sessions.delete(check.id));
    return session;
  }

  return {
    async start({ phone, mode, accessToken, sender }) {
      if (callNumbers.length === 0) throw phoneError('MOBILE_AUTH_DISABLED');
      if (!isPhone(phone)) throw phoneError('INVALID_PHONE');
      if (mode !== 'sign_in' && mode !== 'phone_change') throw phoneError('INVALID_REQUEST');
      if (countries.length > 0 && !countries.some((code) => phone.startsWith(`+${code}`))) {
        throw phoneError('UNSUPPORTED_COUNTRY');
      }
      const account = mode === 'phone_change' ? await accountOf(accessToken) : null;
      const id = randomUUID();
      const challenge = randomBytes(32).toString('base64url');
      const expiresAt = new Date(now().getTime() + WINDOW_MINUTES * 60_000).toISOString();
      const data = await callService(service, 'phone_check_start', {
        p_id: id,
        p_challenge_hash: sha256(challenge),
        p_phone: phone,
        p_account: account,
        p_client: sha256(sender),
        p_call_numbers: callNumbers,
        p_now: now().toISOString(),
        p_expires_at: expiresAt,
      });
      const answer = isRecord(data) ? data : {};
      if (isPhoneErrorCode(answer.error)) {
        throw phoneError(answer.error, Number(answer.retry_after));
      }
      const callNumber = String(answer.call_number);
      return {
        verification_id: id,
        challenge,
        phone,
        call_number: { phone: callNumber, label: phoneLabel(callNumber) },
        expires_at: expiresAt,
      };
    },

    async status(verificationId, challenge) {
      if (typeof verificationId !== 'string' || typeof challenge !== 'string') {
        throw phoneError('INVALID_REQUEST');
      }
      if (!/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(verificationId)) {
        throw phoneError('INVALID_CHALLENGE');
      }
      const data = await callService(service, 'phone_check_read', { p_id: verificationId });
      const check = data as StoredCheck | null;
      if (
        !check ||
        !timingSafeEqual(Buffer.from(check.challenge_hash), Buffer.from(sha256(challenge)))
      ) {
        throw phoneError('INVALID_CHALLENGE');
      }
      const isOver = Date.parse(check.expires_at) <= now().getTime();
      if (!check.called_at) return { status: isOver ? 'expired' : 'pending' };
      if (isOver) throw phoneError('ATTEMPT_CONSUMED');
      return { status: 'verified', session: await sessionOf(check) };
    },

    async demo(phone) {
      if (!demoPhone) throw phoneError('MOBILE_AUTH_DISABLED');
      if (phone !== demoPhone) throw phoneError('INVALID_PHONE');
      await callService(service, 'phone_is_demo', { p_phone: demoPhone });
      return { status: 'verified', session: await signInByPhone(project, demoPhone) };
    },

    async called(from, to) {
      const data = await callService(service, 'phone_check_called', {
        p_from: from,
        p_to: to,
        p_now: now().toISOString(),
      });
      return data === true;
    },
  };
}
