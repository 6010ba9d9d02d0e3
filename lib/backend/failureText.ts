import { errorMessage } from './errorMessage';

/** Texts for riders, each with the codes that it stands for. The first one that fits counts. */
export type FailureTexts = readonly (readonly [codes: readonly string[], text: string])[];

/** For whatever a suspended rider can't do, since it reaches others. */
export const WHILE_SUSPENDED: FailureTexts[number] = [
  ['suspended'],
  'Модератор ограничил ваше общение с другими райдерами. Обратитесь в поддержку.',
];

/** For whoever asks the same rider again and again. */
export const TOO_OFTEN: FailureTexts[number] = [
  ['limit_exceeded'],
  'Сегодня вы уже несколько раз обращались сюда. Повторите завтра.',
];

/** What a failure says of itself: the backend's `code` and its message, which often is a code. */
function codesOf(error: unknown): string {
  const { code } = (error ?? {}) as { code?: unknown };
  return `${typeof code === 'string' ? code : ''} ${errorMessage(error)}`;
}

export function hasCode(error: unknown, code: string): boolean {
  return codesOf(error).includes(code);
}

/** The rider's text for a failure, or `otherwise`; codes themselves are never shown. */
export function failureText<Otherwise extends string | null>(
  error: unknown,
  texts: FailureTexts,
  otherwise: Otherwise,
): string | Otherwise {
  const codes = codesOf(error);
  return texts.find(([known]) => known.some((code) => codes.includes(code)))?.[1] ?? otherwise;
}

/**
 * A failure whose message is written for riders. Whoever has to tell failures apart goes by the
 * code, never by the words.
 */
export class RiderError extends Error {
  constructor(
    readonly code: string,
    text: string,
  ) {
    super(text);
  }
}

/**
 * The failure's own message when it was written for riders, which is in Russian and may begin with the
 * name of the app. What the database and the device say is not, though it may quote a rider's words:
 * they read `otherwise`.
 */
export function ownWords<Otherwise extends string | null | undefined>(
  error: unknown,
  otherwise: Otherwise,
): string | Otherwise {
  const message = errorMessage(error);
  return /^(VELQ |[«"])?[а-яё]/i.test(message) ? message : otherwise;
}

/** The failure's own text when it is written for riders and has one of the codes. */
export function riderText(error: unknown, codes: readonly string[], otherwise: string): string {
  return error instanceof RiderError && codes.includes(error.code) ? error.message : otherwise;
}
