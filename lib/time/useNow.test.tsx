import { act, renderHook } from '@testing-library/react-native';

import { setAppActivity } from '@/test/platform/appState';
import { passDarkTime, passTime, setWallTime } from '@/test/platform/clock';

import { useNow } from './useNow';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const EVENING = new Date(2026, 3, 30, 23, 20, 15).getTime();

function open(step: Parameters<typeof useNow>[0]) {
  const draw = jest.fn(() => useNow(step));
  const { result, unmount } = renderHook(draw);
  return { draw, unmount, shown: () => new Date(result.current).toString().slice(4, 24) };
}

beforeEach(() => setWallTime(EVENING));

test('a day is drawn once, and the next one when it begins', () => {
  const { draw, shown } = open('day');
  act(() => passTime(39 * MINUTE));
  expect([shown(), draw.mock.calls.length]).toEqual(['Apr 30 2026 00:00:00', 1]);
  act(() => passTime(MINUTE));
  expect([shown(), draw.mock.calls.length]).toEqual(['May 01 2026 00:00:00', 2]);
});

test('whoever comes back in the morning sees the morning at once', () => {
  const { shown, unmount } = open('minute');
  act(() => setAppActivity('background'));
  passDarkTime(9 * HOUR);
  act(() => setAppActivity('active'));
  expect(shown()).toBe('May 01 2026 08:20:00');
  act(() => passTime(MINUTE));
  expect(shown()).toBe('May 01 2026 08:21:00');
  unmount();
});
