/*
 * Checks how a `SyncAttempt` ends: by timeout, by its parent signal or by losing permission, and
 * that a step's own failure doesn't end it. The faked clock can move the time with or without
 * firing timers, which separates the timer from the deadline check.
 */
import { wallTime } from '@/lib/platform/clock';
import { passTime, setWallTime } from '@/test/platform/clock';

import { SYNC_STEP_TIMEOUT_MS, SyncAttempt } from './syncAttempt';

const never = () => new Promise<never>(() => {});
const outcomeOf = (wait: Promise<unknown>) => wait.catch((error: Error) => error.message);

it('gives each step half a minute, then ends for good', async () => {
  const attempt = new SyncAttempt(() => true);
  expect(await attempt.wait(() => 5)).toBe(5);
  // Time between steps is free, since the deadline exists only while a step runs.
  passTime(SYNC_STEP_TIMEOUT_MS);
  expect(await attempt.wait(async () => 6)).toBe(6);

  const step = outcomeOf(attempt.wait(never));
  passTime(SYNC_STEP_TIMEOUT_MS);
  expect(await step).toBe('session_sync_timeout');
  expect(attempt.controller.signal.aborted).toBe(true);
  // The timeout aborted the attempt for good, so a later step is refused as cancelled, not as
  // overrun.
  expect(await outcomeOf(attempt.wait(() => 7))).toBe('session_sync_cancelled');
});

it('does not believe a step that ended well but too late', async () => {
  const attempt = new SyncAttempt(() => true);
  const step = attempt.wait(() => {
    // The process was frozen: the clock went on, the timers did not.
    setWallTime(wallTime() + SYNC_STEP_TIMEOUT_MS + 1);
    return 'done';
  });
  expect(await outcomeOf(step)).toBe('session_sync_timeout');
});

it('ends at once with the run, and when the account changes during a step', async () => {
  const run = new AbortController();
  const attempt = new SyncAttempt(() => true, run.signal);
  const step = outcomeOf(attempt.wait(never));
  // `wait` calls its step in a microtask; this lets the step begin before the run is aborted.
  await Promise.resolve();
  run.abort();
  expect(await step).toBe('session_sync_cancelled');
  // A signal that has already aborted fires no more events, so the constructor has to look at its
  // state.
  expect(new SyncAttempt(() => true, run.signal).controller.signal.aborted).toBe(true);

  let allowed = true;
  const other = new SyncAttempt(() => allowed);
  const late = other.wait(() => {
    allowed = false;
    return 'done';
  });
  expect(await outcomeOf(late)).toBe('session_sync_cancelled');
});

it('passes on the failure of a step and goes on', async () => {
  const attempt = new SyncAttempt(() => true);
  const failure = new Error('offline');
  // The same error object comes through, and the attempt isn't aborted.
  await expect(attempt.wait(() => Promise.reject(failure))).rejects.toBe(failure);
  expect(await attempt.wait(() => 1)).toBe(1);
});
