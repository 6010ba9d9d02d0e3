/*
 * Runs the measurements of rides, phone book and events feed as Jest tests and turns their results
 * into tables. The figures come from the imported modules; only the layout of the tables is
 * decided here. The device is reset before each test, not between the rows within one, and no
 * speed is asserted, so a slow run fails only by the timeout.
 */
import { resetDevice } from '@/test/device';

import { measureFeed, OUTINGS } from './events';
import type { Measured } from './measure';
import { measurePhoneBook } from './phoneBook';
import { measureFinish, measureRecording } from './recording';
import { report, rounded, type Row } from './report';
import { measurePointWrites, measureSnapshot, measureUpload } from './rides';

jest.setTimeout(15 * 60_000);
beforeEach(resetDevice);

/**
 * The rate is worked out from the unrounded seconds: 36,000 points in 12 s make 3,000 a second.
 */
function row(what: string, measured: Measured): Row {
  return {
    what,
    points: measured.points,
    seconds: rounded(measured.seconds),
    'points per second': Math.round(measured.points / measured.seconds),
    'longest block, ms': Math.round(measured.longestBlockMs),
    'peak memory, MB': Math.round(measured.peakMegabytes),
  };
}

it('measures rides', async () => {
  // The awaits in the list run one after another, so no measurement competes with the next.
  report('Rides', [
    row('points written', await measurePointWrites()),
    row('recording with the database write', await measureRecording()),
    row('finishing 10 hours', await measureFinish(36_000)),
    row('finishing the longest ride', await measureFinish(300_000)),
    row('freezing with digests', await measureSnapshot()),
    // The backend works in the same process, so the blocks are mostly its own.
    { ...row('uploading 10 hours', await measureUpload()), 'longest block, ms': '' },
  ]);
});

it('measures a phone book', async () => {
  const { points, seconds, longestBlockMs } = await measurePhoneBook();
  report('Phone book', [
    {
      what: 'read and indexed',
      contacts: points,
      milliseconds: Math.round(seconds * 1000),
      'longest block, ms': Math.round(longestBlockMs),
    },
  ]);
});

it('measures the feed of events', () => {
  report(`The events tab with ${OUTINGS} outings and all races`, measureFeed());
});
