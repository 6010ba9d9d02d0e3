/*
 * Turns a failure in messaging into a waiting time for the queue and into a Russian sentence for
 * the rider. The delay is read from the error's code, while the sentence comes from ordered tables
 * of codes that go to `failureText` with a fallback. The tables are split by situation, because a
 * queued message is kept on the device while a refused action has to be repeated by hand. Texts
 * with `{seconds}` take their number from `retryDelay`, so the wait that is shown follows the wait
 * that is computed.
 */
import { failureText, ownWords, type FailureTexts } from '@/lib/backend/failureText';

interface ErrorFields {
  message?: unknown;
  details?: unknown;
}

/**
 * Anything can be thrown, so a string, null or undefined becomes an object without fields instead
 * of failing at the destructuring. A thrown string 'blocked' therefore counts as a failure without
 * a message.
 */
function fieldsOf(error: unknown): ErrorFields {
  return typeof error === 'object' && error !== null ? error : {};
}

/** A failure without a message is a lost network. */
export function errorCode(error: unknown): string {
  const { message } = fieldsOf(error);
  return message === undefined || message === null ? 'network' : String(message);
}

export function isMediaProcessing(error: unknown): boolean {
  return ['media_processing_pending', 'media_validation_network_pending'].includes(
    errorCode(error),
  );
}

/** So long a message waits after an attempt without a network. */
export const NETWORK_PAUSE_MS = 15_000;

export function isNetworkFailure(error: unknown): boolean {
  // Searches for parts of words in any case, since lost connections are worded differently:
  // 'Failed to fetch' fits through `fetch`, and the 'network' that `errorCode` puts in for a
  // missing message fits as well.
  return /network|fetch|abort|timeout|history_sync_failed/i.test(errorCode(error));
}

/** Milliseconds until the next attempt; null when trying again by itself would not help. */
export function retryDelay(error: unknown): number | null {
  // Has to come before the network check: `media_validation_network_pending` contains 'network'
  // and would otherwise wait 15 seconds instead of 2.
  if (isMediaProcessing(error)) return 2000;
  const code = errorCode(error);
  // A part of the code is enough, so `dm_rate_limit` is caught too.
  if (code.includes('rate_limit')) {
    // The server's own wait counts when `details` has one: 'retry_after=7' gives 7000. Without it
    // 60 seconds are taken, and a zero is raised to one second so that the queue doesn't try again
    // at once.
    const seconds = /retry_after=(\d+)/.exec(String(fieldsOf(error).details ?? ''))?.[1];
    return Math.max(1, Number(seconds ?? 60)) * 1000;
  }
  return isNetworkFailure(error) ? NETWORK_PAUSE_MS : null;
}

function withSeconds(text: string, error: unknown): string {
  // Rounds up, so the rider is never told a shorter wait than the computed one. A text without the
  // placeholder comes back unchanged.
  return text.replace('{seconds}', String(Math.ceil((retryDelay(error) ?? 60_000) / 1000)));
}

const QUEUE_TEXTS: FailureTexts = [
  [
    ['transfer_owner_first'],
    'Перед удалением аккаунта передайте владение клубами или закройте пустые клубы.',
  ],
  [
    ['phone_verification_required', 'phone_required'],
    'Подтвердите телефон существующего аккаунта. Сообщение сохранено.',
  ],
  [['terms_required'], 'Примите актуальные правила переписки. Сообщение сохранено.'],
  [
    ['chat_disabled', 'chat_unavailable'],
    'Переписка временно недоступна. Сообщение сохранено на устройстве.',
  ],
  [
    ['account_deletion_pending', 'suspended', 'content_rejected'],
    'Отправка ограничена. Откройте правила и поддержку; текст сохранён.',
  ],
  [
    ['local_storage_failed'],
    'Не удалось сохранить сообщение на устройстве. Текст остаётся в поле; не закрывайте экран и повторите.',
  ],
  [['blocked'], 'Диалог недоступен из-за блокировки. Текст сохранён.'],
  [['dm_accept_required'], 'Дождитесь принятия запроса. Текст сохранён.'],
  [['dm_rejected'], 'Запрос отклонён. Адресат должен разрешить переписку.'],
  [
    ['message_id_conflict'],
    'Сервер обнаружил конфликт сообщения. Текст сохранён; автоматическая отправка остановлена.',
  ],
  [['rate_limit'], 'Слишком много сообщений. Повтор возможен через {seconds} сек.'],
  [['unauthorized', 'account_changed', 'forbidden'], 'Диалог недоступен для текущего аккаунта.'],
  [
    ['attachment_archive_expired'],
    'Срок подготовки вложения истёк. Удалите его из очереди и прикрепите заново.',
  ],
];

const ATTACHMENT_TEXTS: FailureTexts = [
  [['local_media_missing'], 'Исходный файл недоступен на устройстве. Прикрепите его заново.'],
  [
    ['media_too_large', 'invalid_media', 'media_size_mismatch'],
    'Файл превышает лимит или не соответствует формату. Выберите другой файл.',
  ],
  [
    ['media_rejected', 'media_format_rejected', 'media_duration_rejected', 'media_stream_rejected'],
    'Вложение не прошло проверку формата или длительности. Выберите другой файл.',
  ],
  [['attachment_not_ready'], 'Вложение недоступно для отправки. Прикрепите его заново.'],
  [['event_closed'], 'Мероприятие завершено. Чат доступен только для чтения.'],
  [
    ['invalid_location_source'],
    'Место изменилось в каталоге. Выберите его заново или отметьте точку вручную.',
  ],
  [['invalid_body'], 'Введите от 1 до 2000 символов.'],
];

const UNCONFIRMED =
  'Нет подтверждения сервера. Текст сохранён на устройстве; повтор не создаст копию.';

/** For a message that waits in the queue: it stays on the device whatever happened. */
export function messagingError(error: unknown): string {
  // The null fallback lets the first lookup come back empty, and only then are the attachment's
  // state and its texts asked. `UNCONFIRMED` is the last resort, for a failure that no row knows.
  const text =
    failureText(error, QUEUE_TEXTS, null) ??
    (isMediaProcessing(error)
      ? 'Подготовка вложений…'
      : failureText(error, ATTACHMENT_TEXTS, UNCONFIRMED));
  return withSeconds(text, error);
}

/**
 * The codes overlap with `QUEUE_TEXTS`, but an action isn't queued, so these texts ask the rider
 * to repeat it and promise nothing about a saved message.
 */
const ACTION_TEXTS: FailureTexts = [
  [
    ['phone_verification_required', 'phone_required'],
    'Подтвердите телефон существующего аккаунта и повторите действие.',
  ],
  [['terms_required'], 'Примите актуальные правила переписки и повторите действие.'],
  [
    ['chat_disabled', 'chat_unavailable'],
    'Переписка временно недоступна. Повторите действие позже.',
  ],
  [['account_deletion_pending'], 'Удаление аккаунта запрошено. Изменение переписки недоступно.'],
  [['suspended'], 'Доступ к переписке ограничен. Обратитесь в поддержку.'],
  [['rate_limit'], 'Слишком много действий. Повтор возможен через {seconds} сек.'],
];

const ACCESS_TEXTS: FailureTexts = [
  [
    ['unauthorized', 'account_changed', 'forbidden'],
    'Диалог недоступен для текущего аккаунта. Войдите снова.',
  ],
  [['blocked'], 'Диалог недоступен из-за блокировки.'],
];

/** For accepting, muting, blocking and the like. */
export function messagingActionError(error: unknown): string {
  const otherwise = 'Не удалось подтвердить изменение. Обновите диалог и повторите действие.';
  return withSeconds(failureText(error, [...ACTION_TEXTS, ...ACCESS_TEXTS], otherwise), error);
}

const SEND_TEXTS: FailureTexts = [
  [['message_deleted'], 'Сообщение уже удалено, изменить его нельзя.'],
  ...ACTION_TEXTS,
  ...ACCESS_TEXTS,
  ...ATTACHMENT_TEXTS,
];

/** For what never got into the queue: it still stands in the field. */
export function messagingSendError(error: unknown): string {
  const otherwise = ownWords(error, 'Проверьте сеть и повторите.');
  return withSeconds(failureText(error, SEND_TEXTS, otherwise), error);
}

/**
 * `what` goes into the sentence as it stands, so it must be in the accusative, like 'историю'.
 */
export function messagingReadError(error: unknown, what = 'диалог'): string {
  const otherwise = `Не удалось загрузить ${what}. Проверьте подключение и обновите экран.`;
  return failureText(error, ACCESS_TEXTS, otherwise);
}
