import { renderHook } from '@testing-library/react-native';

import { passTime } from '@/test/platform/clock';

import { useScrollToNewest } from './useScrollToNewest';

const arrive = jest.fn();

function setOut() {
  const list = { scrollToEnd: jest.fn(), getNativeScrollRef: () => ({ scrollToEnd: arrive }) };
  const { result } = renderHook(() => useScrollToNewest({ current: list as never }));
  result.current.scrollToNewest(true);
  return result.current;
}

beforeEach(() => arrive.mockClear());

it('gets to the end though the list has stopped short of it', () => {
  const { hearMove } = setOut();
  for (const distance of [900, 200, 0, 34]) {
    passTime(100);
    hearMove(distance);
  }
  expect(arrive).not.toHaveBeenCalled();
  passTime(1000);
  expect(arrive).toHaveBeenCalledTimes(1);
});

it('leaves a rider alone who scrolls back meanwhile', () => {
  const { hearMove } = setOut();
  for (const distance of [900, 0, 20, 60, 140]) hearMove(distance);
  passTime(1000);
  expect(arrive).not.toHaveBeenCalled();
});
