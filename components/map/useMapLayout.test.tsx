import { renderHook } from '@testing-library/react-native';

import { useMapLayout } from '@/lib/map/mapLayout';
import { resetDevice } from '@/test/device';
import { setWindowSize } from '@/test/platform/windowSize';

beforeEach(resetDevice);

test('a keyboard does not turn the layout, turning the phone does', () => {
  const { result, rerender } = renderHook(useMapLayout);
  setWindowSize(390, 350);
  rerender({});
  expect(result.current).toMatchObject({ landscape: false, width: 390, height: 350 });
  setWindowSize(844, 390);
  rerender({});
  expect(result.current).toMatchObject({ landscape: true, width: 844, height: 390 });
  setWindowSize(390, 844);
  rerender({});
  expect(result.current.landscape).toBe(false);
});
