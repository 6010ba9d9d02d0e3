/*
 * Feeds thrown values of many shapes to diagnosticError and compares the fixed type and code that
 * come out.
 */
import { diagnosticError } from './diagnosticError';

/**
 * Even reading this message throws, so the sorting has to survive its own input.
 */
const failing = {
  get message(): string {
    throw new Error('no');
  },
};

// Several rows match more than one pattern: 'permission request timed out' also fits the timeout,
// but permission is searched earlier.
test.each([
  [new Error('Foreground service is not allowed'), 'Error', 'foreground-start'],
  [new TypeError('foreground service lacks permission'), 'TypeError', 'service-permission'],
  [new Error('permission request timed out'), 'Error', 'permission'],
  [{ code: 'SQLITE_BUSY' }, 'unknown', 'database-locked'],
  [new Error('Disk I/O: disk is full'), 'Error', 'disk-full'],
  [{ code: 'ERR_USING_RELEASED_SHARED_OBJECT' }, 'unknown', 'statement-released'],
  [new Error('TypeError: fetch failed'), 'Error', 'network'],
  ['timeout', 'unknown', 'unexpected'],
  [null, 'unknown', 'unexpected'],
  [failing, 'unknown', 'unexpected'],
])('failure %# is sorted', (error, errorType, errorCode) => {
  expect(diagnosticError(error)).toEqual({ errorType, errorCode });
});
