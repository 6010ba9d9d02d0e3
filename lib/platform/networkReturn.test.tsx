import { act, renderHook } from '@testing-library/react-native';

import { resetDevice } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';
import { setNetwork } from '@/test/platform/network';

import { subscribeNetworkReturn, useRetryOnline } from './networkReturn';

beforeEach(resetDevice);

function flicker(): void {
  setNetwork('offline');
  setNetwork('online');
}

it('leaves a phone in a pocket alone, however often the line comes and goes', () => {
  const read = jest.fn();
  const stop = subscribeNetworkReturn(read);
  flicker();
  setNetwork('online');
  expect(read).toHaveBeenCalledTimes(1);

  setAppActivity('background');
  flicker();
  flicker();
  expect(read).toHaveBeenCalledTimes(1);
  setAppActivity('active');
  expect(read).toHaveBeenCalledTimes(2);

  setAppActivity('background');
  flicker();
  setNetwork('offline');
  setAppActivity('active');
  expect(read).toHaveBeenCalledTimes(2);
  stop();
  setNetwork('online');
  expect(read).toHaveBeenCalledTimes(2);
});

it('tries once more what hung when the network came back, and failed after that', () => {
  const retry = jest.fn();
  const { rerender } = renderHook(
    ({ hasFailed }: { hasFailed: boolean }) => useRetryOnline(hasFailed, retry),
    { initialProps: { hasFailed: false } },
  );
  act(flicker);
  expect(retry).not.toHaveBeenCalled();
  rerender({ hasFailed: true });
  expect(retry).toHaveBeenCalledTimes(1);

  rerender({ hasFailed: false });
  rerender({ hasFailed: true });
  expect(retry).toHaveBeenCalledTimes(1);
  act(flicker);
  expect(retry).toHaveBeenCalledTimes(2);
});
