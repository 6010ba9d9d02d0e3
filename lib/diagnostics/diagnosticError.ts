/*
 * Reduces a thrown value to one of a few names. The type comes from the error's name, the code
 * from the first pattern that fits its code and message together. Whatever fits nowhere falls back
 * to 'unknown' and 'unexpected'.
 */
import type { DiagnosticErrorCode, DiagnosticErrorType } from './events';

const TYPES: readonly string[] = ['Error', 'TypeError', 'RangeError', 'SyntaxError'];

/** Searched in this order: the first match names the failure. */
const CODES: readonly [RegExp, DiagnosticErrorCode][] = [
  [/foreground.*not.*allow|foreground.*not.*running|foreground.*background/, 'foreground-start'],
  [/foreground.*permission/, 'service-permission'],
  [/permission|unauthoriz|denied/, 'permission'],
  [/sqlite_full|disk.*full|no space/, 'disk-full'],
  [/already released|err_using_released_shared_object/, 'statement-released'],
  [/sqlite_busy|database.*locked/, 'database-locked'],
  [/timeout|timed out/, 'timeout'],
  [/network|fetch failed/, 'network'],
];

/**
 * The optional chaining covers null, the catch covers getters and proxies that throw.
 */
function textField(error: unknown, field: string): string {
  try {
    const value: unknown = (error as Record<string, unknown> | null)?.[field];
    return typeof value === 'string' ? value : '';
  } catch {
    return '';
  }
}

/** Turns anything thrown into a fixed type and code, so that no raw text is ever kept. */
export function diagnosticError(error: unknown): {
  errorType: DiagnosticErrorType;
  errorCode: DiagnosticErrorCode;
} {
  // Null counts as an object here and yields empty texts. A thrown string is not searched, so
  // 'timeout' becomes 'unexpected'.
  const isObject = typeof error === 'object' || typeof error === 'function';
  const name = isObject ? textField(error, 'name') : '';
  // Lower case, because the patterns are written in lower case.
  const text = isObject
    ? `${textField(error, 'code')} ${textField(error, 'message')}`.toLowerCase()
    : '';
  return {
    errorType: TYPES.includes(name) ? (name as DiagnosticErrorType) : 'unknown',
    errorCode: CODES.find(([pattern]) => pattern.test(text))?.[1] ?? 'unexpected',
  };
}
