import { act, renderHook } from '@testing-library/react-native';

import { resetDevice } from '@/test/device';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';

import { useTabMap } from './useTabMap';

beforeEach(resetDevice);

const open = () => {
  const { result } = renderHook(() => useTabMap('mapbox://styles/any'));
  return {
    now: () => result.current,
    tell: (event: keyof (typeof result.current)['events']) =>
      act(() => result.current.events[event]()),
  };
};

test('a map that failed without a network comes back with it', () => {
  const map = open();
  act(() => setNetwork('offline'));
  map.tell('onMapLoadingError');
  expect(map.now()).toMatchObject({
    generation: 0,
    error: 'Не удалось загрузить карту. Проверьте подключение или откройте список.',
  });
  act(() => setNetwork('online'));
  expect(map.now()).toMatchObject({ generation: 1, error: null });
  act(() => passTime(20_000));
  expect(map.now().error).toMatch(/^Карта загружается дольше обычного/);
  act(() => setNetwork('offline'));
  act(() => setNetwork('online'));
  expect(map.now()).toMatchObject({ generation: 2, error: null });
  map.tell('onDidFinishLoadingStyle');
  expect(map.now()).toMatchObject({ loaded: true, error: null });
});

test('a tile that is missing later on is no failure of the map', () => {
  const map = open();
  map.tell('onDidFinishLoadingMap');
  map.tell('onMapLoadingError');
  expect(map.now()).toMatchObject({ loaded: true, error: null });
});
