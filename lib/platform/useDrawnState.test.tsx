import { act, renderHook } from '@testing-library/react-native';
import { create } from 'zustand';

import { resetDevice } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';

import { useDrawnState } from './useDrawnState';

beforeEach(resetDevice);

it('draws nothing in the background, and the newest state afterwards', () => {
  const useRide = create(() => ({ seconds: 0 }));
  let drawn = 0;
  const { result } = renderHook(() => {
    drawn += 1;
    return useDrawnState(useRide);
  });
  act(() => useRide.setState({ seconds: 1 }));
  expect(result.current.seconds).toBe(1);

  act(() => setAppActivity('background'));
  const before = drawn;
  for (let seconds = 2; seconds < 9; seconds += 1) act(() => useRide.setState({ seconds }));
  expect(drawn).toBe(before);

  act(() => setAppActivity('active'));
  expect(result.current.seconds).toBe(8);
});
