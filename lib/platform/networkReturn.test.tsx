/*
 * Drives the simulated network, app activity and clock to check when a returning line leads to
 * another read. The first tests cover the ten-second rest and the background, the third the extra
 * tries after 2, 3 and 5 seconds. The last one goes through the hook, where a failure may come
 * after the network's return.
 */
import { act, renderHook } from '@testing-library/react-native';

import { resetDevice } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';

import { subscribeNetworkReturn, useRetryOnline } from './networkReturn';

beforeEach(resetDevice);

function flicker(): void {
  setNetwork('offline');
  setNetwork('online');
}

it('acts once for a line that comes and goes, and again if it is there a little later', () => {
  const read = jest.fn();
  const stop = subscribeNetworkReturn(read);
  flicker();
  setNetwork('online');
  // These returns fall into the rest, so they are only remembered, and together give one read when
  // the ten seconds end.
  flicker();
  flicker();
  expect(read).toHaveBeenCalledTimes(1);
  passTime(10_000);
  expect(read).toHaveBeenCalledTimes(2);
  flicker();
  // The line is gone when the rest ends, which cancels the remembered return.
  setNetwork('offline');
  passTime(60_000);
  expect(read).toHaveBeenCalledTimes(2);
  setNetwork('online');
  expect(read).toHaveBeenCalledTimes(3);
  flicker();
  // Stopping must also end the rest, or the return just remembered would still cause a read.
  stop();
  passTime(60_000);
  expect(read).toHaveBeenCalledTimes(3);
});

it('leaves a phone in a pocket alone', () => {
  const read = jest.fn();
  const stop = subscribeNetworkReturn(read);
  setAppActivity('background');
  for (let minute = 0; minute < 5; minute += 1) {
    flicker();
    passTime(60_000);
  }
  expect(read).not.toHaveBeenCalled();
  setAppActivity('active');
  expect(read).toHaveBeenCalledTimes(1);

  // Lets the rest run out, so that only the lost line can keep the next return to the app from
  // reading.
  passTime(60_000);
  setAppActivity('background');
  flicker();
  setNetwork('offline');
  setAppActivity('active');
  expect(read).toHaveBeenCalledTimes(1);
  stop();
});

it('tries a few times more what fails on the line that is back, for whoever is there to see it', () => {
  let hasFailed = true;
  const read = jest.fn();
  const stop = subscribeNetworkReturn(read, () => hasFailed);
  const readsWithin = (ms: number) => {
    // Clears the read that the flicker itself caused, so only the later tries are counted.
    read.mockClear();
    passTime(ms);
    return read.mock.calls.length;
  };
  flicker();
  // It subscribes after the return, yet shares the tries still to come, as they go to all
  // subscribers.
  const readLater = jest.fn();
  const close = subscribeNetworkReturn(readLater, () => true);
  expect(readsWithin(2000)).toBe(1);
  expect(readLater).toHaveBeenCalledTimes(1);
  close();
  // The pauses of 3 and 5 seconds both end within these 8, and no fourth follows.
  expect(readsWithin(8000)).toBe(2);
  expect(readsWithin(600_000)).toBe(0);
  expect(readLater).toHaveBeenCalledTimes(1);

  flicker();
  hasFailed = false;
  expect(readsWithin(2000)).toBe(0);
  hasFailed = true;
  setAppActivity('background');
  // The try after the second pause comes due here, but is skipped in the background and not made
  // up for later.
  expect(readsWithin(3000)).toBe(0);
  setAppActivity('active');
  stop();
  expect(readsWithin(60_000)).toBe(0);
});

it('tries once more what hung when the network came back, and failed after that', () => {
  const retry = jest.fn();
  const { rerender } = renderHook(
    ({ hasFailed }: { hasFailed: boolean }) => useRetryOnline(hasFailed, retry),
    { initialProps: { hasFailed: false } },
  );
  // Nothing has failed yet, so the hook only notes that the network is back.
  act(flicker);
  expect(retry).not.toHaveBeenCalled();
  rerender({ hasFailed: true });
  expect(retry).toHaveBeenCalledTimes(1);

  // The noted return was used up by the first retry, so a new failure alone starts none.
  rerender({ hasFailed: false });
  rerender({ hasFailed: true });
  expect(retry).toHaveBeenCalledTimes(1);
  rerender({ hasFailed: false });
  // Without this wait the next flicker would fall into the rest and not retry at once.
  act(() => passTime(10_000));
  rerender({ hasFailed: true });
  act(flicker);
  expect(retry).toHaveBeenCalledTimes(2);
});
