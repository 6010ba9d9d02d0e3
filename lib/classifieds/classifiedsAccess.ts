import { captureAccount } from '@/lib/account/accountGuard';
import { useAccountState } from '@/lib/account/accountState';
import { getSocialAuthEpoch, getSocialAuthIdentity } from '@/lib/account/identity';
import { errorMessage } from '@/lib/backend/errorMessage';
import { hasCode, RiderError, WHILE_SUSPENDED } from '@/lib/backend/failureText';
import { publicTextServerError } from '@/lib/publicText/publicTextPolicy';

/** The account may not do or see this. Callers tell it by its name. */
export class ClassifiedsAccessDenied extends Error {
  override readonly name = 'ClassifiedsAccessDenied';
}

export const isAccessDenied = (error: unknown) =>
  error instanceof Error && error.name === 'ClassifiedsAccessDenied';

/** The listing was published from another device since this one read it. */
export const isRevisionConflict = (error: unknown) =>
  error instanceof Error && error.name === 'ClassifiedsRevisionConflict';

/** The account that a piece of work is for. */
export interface BoardAccount {
  readonly id: string;
  /** Fails once the account has changed: call it before and after every wait. */
  check(): void;
}

export function captureBoardAccount(expected?: string): BoardAccount {
  const denied = 'Откройте доску из своего профиля';
  let account;
  try {
    account = captureAccount(expected);
  } catch {
    throw new ClassifiedsAccessDenied(denied);
  }
  const { accountId: id, isCurrent } = account;
  return {
    id,
    check() {
      if (!isCurrent()) throw new ClassifiedsAccessDenied('Аккаунт изменился');
    },
  };
}

/** Whether the app still works for this account, and its profile is there. */
export function sameAccount(owner: string, epoch: number): boolean {
  return (
    getSocialAuthIdentity() === owner &&
    getSocialAuthEpoch() === epoch &&
    useAccountState.getState().profile?.id === owner
  );
}

const DENIED_CODES = ['42501', 'PGRST301', 'PGRST302', 'PGRST303'];
const DENIED =
  /classifieds_access_denied|account_changed|permission denied|unauthorized|not authorized|forbidden|invalidjwt|access denied|\b(?:invalid|expired) (?:jwt|token)|(?:jwt|token) (?:expired|invalid)\b/i;

/** A failure of the server as the rider reads it. */
export function apiError(failure: unknown): Error {
  if (hasCode(failure, 'suspended')) return new RiderError('suspended', WHILE_SUSPENDED[1]);
  const { code, status, statusCode } = (failure ?? {}) as Record<string, unknown>;
  const message = errorMessage(failure);
  const isRefused = [status, statusCode].some((value) => ['401', '403'].includes(String(value)));
  if (isRefused || DENIED_CODES.includes(String(code)) || DENIED.test(message)) {
    return new ClassifiedsAccessDenied('Объявление недоступно');
  }
  if (message.includes('classifieds_revision_conflict')) {
    const conflict = new Error(
      'Объявление изменилось на другом устройстве. Ваши правки сохранены в черновике.',
    );
    conflict.name = 'ClassifiedsRevisionConflict';
    return conflict;
  }
  const publicText = publicTextServerError(failure);
  if (publicText) return new Error(publicText);
  return new Error(
    message.includes('classifieds_not_found')
      ? 'Объявление недоступно'
      : 'Не удалось выполнить запрос к доске объявлений. Повторите попытку.',
  );
}
