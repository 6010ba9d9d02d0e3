import { whileAccount } from '@/lib/account/accountGuard';
import { supabase } from '@/lib/backend/client';
import { isRecord } from '@/lib/backend/record';
import { isRefreshRefused } from '@/lib/backend/refusals';
import { storableJson } from '@/lib/backend/storableJson';
import { SUPPORT_URL } from '@/lib/config/settings';
import { after } from '@/lib/platform/clock';
import { fileSize, formFile } from '@/lib/platform/files';

import type { SupportPendingItem } from './supportQueue';
import {
  parseSummary,
  parseSupportMessage,
  parseSupportPage,
  type SupportMessage,
  type SupportPage,
  type SupportSummary,
} from './supportRecords';

/** The message is written for riders. */
export class SupportRequestError extends Error {
  constructor(
    message: string,
    /** Of the answer; 0 when the service wasn't reached, 401 also when the account has changed. */
    readonly status: number,
  ) {
    super(message);
    this.name = 'SupportRequestError';
  }
}

const TIMEOUT_MS = 20_000;

const unreachable = () =>
  new SupportRequestError('Нет соединения с поддержкой. Повторим при восстановлении сети', 0);

/** The token of the account's own session. */
export async function supportToken(owner: string): Promise<string> {
  const isCurrent = whileAccount(owner);
  const { data, error } = await supabase.auth.getSession();
  // An expired session can't be renewed without a network: that says nothing about the account.
  if (isCurrent() && error && !isRefreshRefused(error)) throw unreachable();
  if (!isCurrent() || error || data.session?.user.id !== owner) {
    throw new SupportRequestError('Сессия изменилась. Войдите снова', 401);
  }
  return data.session.access_token;
}

/**
 * Calls the service for the account, and once more with a new session when the old one is over.
 * `body` goes as JSON, unless there is a form.
 */
export async function supportRequest(
  owner: string,
  path: string,
  method: 'GET' | 'POST' = 'GET',
  body?: unknown,
  form?: FormData,
): Promise<unknown> {
  const isCurrent = whileAccount(owner);
  const assertCurrent = () => {
    if (!isCurrent()) throw new SupportRequestError('Аккаунт изменился', 401);
  };

  async function attempt(isLast: boolean): Promise<unknown> {
    assertCurrent();
    const token = await supportToken(owner);
    const timeout = new AbortController();
    const stopTimer = after(TIMEOUT_MS, () => timeout.abort());
    try {
      const response = await fetch(`${SUPPORT_URL}${path}`, {
        method,
        headers: {
          Authorization: `Bearer ${token}`,
          ...(form ? {} : { 'Content-Type': 'application/json' }),
        },
        body: form ?? (body === undefined ? undefined : storableJson(JSON.stringify(body))),
        signal: timeout.signal,
        credentials: 'omit',
        redirect: 'error',
      });
      assertCurrent();
      if (response.status === 401 && !isLast) {
        const { data, error } = await supabase.auth.refreshSession();
        if (error && !isRefreshRefused(error)) throw unreachable();
        if (error || data.session?.user.id !== owner || !isCurrent()) {
          throw new SupportRequestError('Войдите снова', 401);
        }
        return null;
      }
      const answer: unknown = await response.json();
      assertCurrent();
      if (response.ok) return { answer };
      const text = isRecord(answer) && typeof answer.error === 'string' ? answer.error : '';
      throw new SupportRequestError(text || 'Не удалось связаться с поддержкой', response.status);
    } catch (error) {
      throw error instanceof SupportRequestError ? error : unreachable();
    } finally {
      stopTimer();
    }
  }

  const done = ((await attempt(false)) ?? (await attempt(true))) as { answer: unknown };
  return done.answer;
}

/** An answer that isn't one counts as none. */
async function parsed<Result>(
  answer: Promise<unknown>,
  parse: (value: unknown) => Result,
): Promise<Result> {
  const value = await answer;
  try {
    return parse(value);
  } catch {
    throw unreachable();
  }
}

export function supportSummary(owner: string): Promise<SupportSummary> {
  return parsed(supportRequest(owner, ''), parseSummary);
}

/** The newest page, or the one that a cursor leads to. */
export function supportHistory(owner: string, cursor?: string): Promise<SupportPage> {
  const query = cursor ? `?before=${encodeURIComponent(cursor)}` : '';
  return parsed(supportRequest(owner, `/messages${query}`), parseSupportPage);
}

export async function supportRead(owner: string, messageIds: readonly string[]): Promise<void> {
  await supportRequest(owner, '/read', 'POST', { messageIds });
}

export function supportSend({
  id,
  owner,
  text,
  file,
}: SupportPendingItem): Promise<{ message: SupportMessage }> {
  const body = {
    clientMessageId: id,
    text,
    ...(file?.attachmentId && { attachmentId: file.attachmentId }),
  };
  return parsed(supportRequest(owner, '/messages', 'POST', body), (answer) => ({
    message: parseSupportMessage(isRecord(answer) ? answer.message : null),
  }));
}

export async function supportUpload({ owner, file }: SupportPendingItem): Promise<{ id: string }> {
  if (!file) throw new Error('Фото отсутствует');
  // No later attempt would find it either, and the messages behind this one don't wait for that.
  if ((await fileSize(file.uri)) === 0) {
    throw new SupportRequestError('Фото пропало с устройства. Отправьте его ещё раз', 410);
  }
  const form = new FormData();
  form.append('uploadId', file.uploadId);
  form.append('file', await formFile(file.uri, 'photo', file.mime));
  return parsed(supportRequest(owner, '/upload', 'POST', undefined, form), (answer) => {
    if (isRecord(answer) && typeof answer.id === 'string') return { id: answer.id };
    throw new Error('invalid_answer');
  });
}

/** Where an image component loads a photo from, with the account's right to see it. */
export async function supportPhotoSource(owner: string, attachmentId: string) {
  const token = await supportToken(owner);
  return {
    uri: `${SUPPORT_URL}/media/${encodeURIComponent(attachmentId)}`,
    headers: { Authorization: `Bearer ${token}` },
  };
}
