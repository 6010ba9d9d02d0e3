export type DiagnosticErrorType = 'Error' | 'TypeError' | 'RangeError' | 'SyntaxError' | 'unknown';

export type DiagnosticErrorCode =
  | 'permission'
  | 'foreground-start'
  | 'service-permission'
  | 'disk-full'
  | 'database-locked'
  | 'statement-released'
  | 'network'
  | 'timeout'
  | 'unexpected';

const TYPES: readonly string[] = ['Error', 'TypeError', 'RangeError', 'SyntaxError'];

/** The first rule that matches names the error, so the narrow ones stand before the broad ones. */
const CODES: readonly (readonly [RegExp, DiagnosticErrorCode])[] = [
  [/foreground.*not.*allow|foreground.*not.*running|foreground.*background/, 'foreground-start'],
  [/foreground.*permission/, 'service-permission'],
  [/permission|unauthoriz|denied/, 'permission'],
  [/sqlite_full|disk.*full|no space/, 'disk-full'],
  [/already released|err_using_released_shared_object/, 'statement-released'],
  [/sqlite_busy|database.*locked/, 'database-locked'],
  [/timeout|timed out/, 'timeout'],
  [/network|fetch failed/, 'network'],
];

function textOf(error: unknown, field: 'name' | 'code' | 'message'): string {
  try {
    const value = (error as Record<string, unknown> | null | undefined)?.[field];
    return typeof error === 'object' && typeof value === 'string' ? value : '';
  } catch {
    return '';
  }
}

/** Names any thrown value by a type and a code, without a word of its own text. Never throws. */
export function diagnosticError(error: unknown): {
  errorType: DiagnosticErrorType;
  errorCode: DiagnosticErrorCode;
} {
  const name = textOf(error, 'name');
  const text = `${textOf(error, 'code')} ${textOf(error, 'message')}`.toLowerCase();
  return {
    errorType: TYPES.includes(name) ? (name as DiagnosticErrorType) : 'unknown',
    errorCode: CODES.find(([pattern]) => pattern.test(text))?.[1] ?? 'unexpected',
  };
}
