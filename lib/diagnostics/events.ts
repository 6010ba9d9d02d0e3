/*
 * Decides which names and values the journal accepts. A field passes only if it has a rule in the
 * map and its value satisfies that rule; values are tested, not converted. The journal applies the
 * same filter when it writes and again when it reads, so a stored row is held to the current rules
 * too.
 */
import { isUuid } from '@/lib/backend/uuid';

/*
 * The journal's vocabulary: what may be written down about a ride. Everything else is dropped, so
 * that no place, text, number or name can ever enter a report.
 */

export const EVENTS = [
  'app_open',
  'app_state',
  'screen_error',
  'permissions',
  'gps_start',
  'gps_running',
  'gps_unavailable',
  'gps_stop',
  'gps_task_error',
  'gps_sample',
  'gps_storage_error',
  'session_start',
  'session_start_error',
  'session_pause',
  'session_resume',
  'session_resume_error',
  'session_finish',
  'session_finish_error',
  'session_recovery',
  'session_recovered',
  'session_storage_error',
  'sync_error',
  'sync_complete',
  'sync_validation',
  'sync_upload',
  'sync_incomplete',
  'gps_task_received',
  'gps_task_persisted',
  'gps_task_finished',
] as const;

/**
 * Derived from the list, so the compiler and the journal's check at run time share one source.
 * Rows stored under a name that is later removed are skipped on reading.
 */
export type DiagnosticEventName = (typeof EVENTS)[number];

/**
 * An error type missing here is dropped from the data, even if diagnosticError returns it.
 */
const ERROR_TYPES = ['Error', 'TypeError', 'RangeError', 'SyntaxError', 'unknown'] as const;
export const ERROR_CODES = [
  'permission',
  'foreground-start',
  'service-permission',
  'disk-full',
  'database-locked',
  'statement-released',
  'network',
  'timeout',
  'unexpected',
  'local-track-missing',
] as const;

export type DiagnosticErrorType = (typeof ERROR_TYPES)[number];
export type DiagnosticErrorCode = (typeof ERROR_CODES)[number];

export type DiagnosticValue = string | number | boolean;
export type DiagnosticData = Record<string, DiagnosticValue>;

/** Which values a field may have. */
type Rule = (value: unknown) => boolean;

/**
 * Compares exactly, upper and lower case included.
 */
const oneOf =
  (...values: readonly string[]): Rule =>
  (value) =>
    typeof value === 'string' && values.includes(value);
/**
 * The pattern must not carry the g flag, or `test` would remember its position between calls.
 */
const text =
  (pattern: RegExp): Rule =>
  (value) =>
    typeof value === 'string' && pattern.test(value);
/**
 * NaN fails both comparisons and Infinity the upper one. Fractions pass, as an accuracy of 4.5
 * does.
 */
const amount: Rule = (value) =>
  typeof value === 'number' && value >= 0 && value <= Number.MAX_SAFE_INTEGER;
const flag: Rule = (value) => typeof value === 'boolean';

export const isVersion = text(/^\d+(?:\.\d+){1,3}$/);
/**
 * Digits as a string; the number 42 is refused.
 */
export const isBuild = text(/^\d{1,12}$/);

/**
 * A Map has no inherited keys to find, so a field called 'constructor' has no rule and is dropped.
 */
const FIELDS = new Map<string, Rule>([
  ['version', isVersion],
  ['build', isBuild],
  ['pointCount', amount],
  ['lastPointAt', amount],
  ['pointAgeMs', amount],
  ['accuracyM', amount],
  ['elapsedSec', amount],
  ['gapMs', amount],
  ['storageErrors', amount],
  ['validationErrors', amount],
  ['validationWarnings', amount],
  ['missingPoints', amount],
  ['isRecording', flag],
  ['isPaused', flag],
  ['canAskAgain', flag],
  ['servicesEnabled', flag],
  ['accepted', flag],
  ['state', oneOf('active', 'background', 'inactive', 'unknown', 'extension')],
  ['channel', oneOf('foreground', 'background')],
  ['foreground', oneOf('granted', 'denied', 'undetermined')],
  [
    'background',
    oneOf('granted', 'denied', 'undetermined', 'running', 'unavailable', 'starting', 'stopped'),
  ],
  ['result', oneOf('resumed', 'paused', 'interrupted')],
  ['errorType', oneOf(...ERROR_TYPES)],
  ['errorCode', oneOf(...ERROR_CODES)],
]);

/**
 * An unfit field disappears without an error and the others stay: { pointCount: 0, lat: 55.7 }
 * becomes { pointCount: 0 }. Missing data gives an empty object.
 */
export function sanitizeDiagnosticData(data: object = {}): DiagnosticData {
  return Object.fromEntries(
    Object.entries(data).filter(([key, value]) => FIELDS.get(key)?.(value) === true),
  ) as DiagnosticData;
}

/** The id itself when it is a UUID, else null. */
export function diagnosticId(value: unknown): string | null {
  return isUuid(value) ? value : null;
}
