/*
 * Runs the exploration runtime against a test backend, with the app's activity and the clock under
 * the test's control. One test replaces the refresh with a spy and counts when checks fire; the
 * other lets real refreshes run and follows the health consent through success and failure.
 */
import { startTestBackend, type TestBackend } from '@/test/backend';
import { eventually } from '@/test/eventually';
import { setAppActivity } from '@/test/platform/appState';
import { passRealTimeUntil, passTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import { useExplorationStore } from './explorationStore';
import * as refresh from './refresh';
import { setExplorationHealthConsent, startExplorationRuntime } from './runtime';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());

const CHECK_MS = 10_000;
const PERIOD_MS = 300_000;

test('checks soon after a start, a return and a change of account, then every five minutes', async () => {
  const check = jest.spyOn(refresh, 'ensureExploration').mockResolvedValue();
  // Clears the spy first, so the result counts just the checks within the given time.
  const checks = (ms: number) => {
    check.mockClear();
    passTime(ms);
    return check.mock.calls.length;
  };
  await signIn(null);
  setAppActivity('background');
  const stop = startExplorationRuntime();
  expect(checks(2 * PERIOD_MS)).toBe(0);
  setAppActivity('active');
  // In front, but with nobody signed in, no check is armed.
  expect(checks(CHECK_MS)).toBe(0);

  const rider = await backend.createRider();
  await signIn(rider);
  expect(useExplorationStore.getState().owner).toBe(rider.id);
  expect(checks(CHECK_MS - 1)).toBe(0);
  expect(checks(1)).toBe(1);
  // Each five-minute tick arms a check that fires ten seconds later; two ticks and their delays
  // fit in this span.
  expect(checks(2 * PERIOD_MS)).toBe(2);

  setAppActivity('background');
  setAppActivity('active');
  setAppActivity('background');
  // The check armed by the short return was cancelled by the second move to the background.
  expect(checks(CHECK_MS)).toBe(0);
  setAppActivity('active');
  stop();
  // One check was pending when the runtime stopped, and it must not fire.
  expect(checks(PERIOD_MS)).toBe(0);
  check.mockRestore();
});

test('imported workouts count once the server knows that they may', async () => {
  const rider = await backend.createRider();
  await signIn(rider);
  const stop = startExplorationRuntime();
  await passRealTimeUntil(setExplorationHealthConsent(true));
  expect(useExplorationStore.getState()).toMatchObject({ healthConsent: true, busy: false });

  backend.trouble.add('unavailable', 10, 'exploration_set_health_consent');
  await expect(passRealTimeUntil(setExplorationHealthConsent(false))).rejects.toThrow(
    'Не удалось сохранить настройку синхронизации',
  );
  backend.trouble.clear();
  // The store changes only after the server has accepted, so the earlier consent stays.
  expect(useExplorationStore.getState().healthConsent).toBe(true);
  await eventually(() => expect(useExplorationStore.getState().busy).toBe(false));
  stop();
});
