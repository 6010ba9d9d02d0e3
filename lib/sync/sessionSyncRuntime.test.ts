/*
 * Drives the runtime with faked app state, network and clock while the sync functions are mocked,
 * so a test sees just when a sync is asked for and with which `force`. Each test begins with ANNA
 * signed in, the app active and the network online. The network read is asynchronous, so its
 * effect shows only after `settle`.
 */
import { useAuthStore } from '@/lib/signIn/authStore';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { setAppActivity } from '@/test/platform/appState';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';

import { cancelSessionSync, syncPendingSessions } from './sessionSync';
import { startSessionSyncRuntime } from './sessionSyncRuntime';

jest.mock('./sessionSync', () => ({
  cancelSessionSync: jest.fn(),
  syncPendingSessions: jest.fn(async () => 0),
}));

const ANNA = 'a0000000-0000-4000-8000-000000000001';
const BORIS = 'b0000000-0000-4000-8000-000000000002';

/** The syncs since the last look: whether each ignored the retry delays. */
function syncs(): (boolean | undefined)[] {
  // Taking the calls out of the mock makes the next look start empty; afterEach uses this to keep
  // leftovers out of the next test.
  const calls = jest.mocked(syncPendingSessions).mock.calls.splice(0);
  return calls.map(([account, options]) => {
    expect(account).toBe(ANNA);
    return options?.force;
  });
}

/** Lets a read of the network state come back. */
const settle = () => new Promise((resolve) => setImmediate(resolve));

let stop = () => {};
beforeEach(() => {
  useAuthStore.setState({ userId: ANNA, phoneVerified: true });
  setSocialAuthIdentity(ANNA);
  setAppActivity('active');
  setNetwork('online');
});
afterEach(() => {
  stop();
  syncs();
});

it('syncs at start, every half minute, and at once when the network is back', async () => {
  setNetwork('offline');
  stop = startSessionSyncRuntime(ANNA);
  await settle();
  passTime(30_000);
  expect(syncs()).toEqual([]);
  setNetwork('online');
  expect(syncs()).toEqual([true]);
  // The network was already up, so this event asks for nothing; the two entries are the two ticks
  // in 60 s, which respect the retry delays.
  setNetwork('online');
  passTime(60_000);
  expect(syncs()).toEqual([false, false]);
});

it('tries its luck where the system knows nothing about the network', async () => {
  setNetwork({ isConnected: null, isInternetReachable: null });
  stop = startSessionSyncRuntime(ANNA);
  await settle();
  expect(syncs()).toEqual([true]);
  // Unknown isn't down, so this doesn't count as the network coming back.
  setNetwork('online');
  expect(syncs()).toEqual([]);
});

it('rests in the background and syncs when the rider comes back', async () => {
  stop = startSessionSyncRuntime(ANNA);
  await settle();
  syncs();
  setAppActivity('background');
  passTime(60_000);
  expect(syncs()).toEqual([]);
  setAppActivity('active');
  await settle();
  expect(syncs()).toEqual([true]);
});

it('believes a network event rather than a read that began before it', async () => {
  stop = startSessionSyncRuntime(ANNA);
  // The event arrives while the first read is still out, so that read's answer is dropped and the
  // network stays down.
  setNetwork('offline');
  await settle();
  passTime(30_000);
  expect(syncs()).toEqual([]);
});

it('stops the running sync with the account and does nothing for another one', async () => {
  stop = startSessionSyncRuntime(ANNA);
  await settle();
  syncs();
  setSocialAuthIdentity(BORIS);
  // The identity listener cancels before it asks whether it may act, so ANNA's run ends although
  // BORIS is now signed in.
  expect(cancelSessionSync).toHaveBeenLastCalledWith(ANNA);
  await settle();
  passTime(30_000);
  setNetwork('offline');
  setNetwork('online');
  expect(syncs()).toEqual([]);
});

it('is silent after its end, also when a read of the network answers late', async () => {
  stop = startSessionSyncRuntime(ANNA);
  stop();
  await settle();
  setAppActivity('background');
  setAppActivity('active');
  passTime(60_000);
  await settle();
  expect(syncs()).toEqual([]);
});
