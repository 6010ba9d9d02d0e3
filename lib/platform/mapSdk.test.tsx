import { AppState, type AppStateStatus } from 'react-native';

import { emitFix, watchCount } from '@/test/platform/location';

jest.mock('./location', () => jest.requireActual('@/test/platform/location'));

const settled = () => new Promise(setImmediate);

test('measures for as long as somebody listens, but never in the background', async () => {
  const subscribe = jest.spyOn(AppState, 'addEventListener');
  const { watchMapLocation } = await import('./mapSdk');
  const enter = (state: AppStateStatus) => {
    for (const [event, listener] of subscribe.mock.calls) if (event === 'change') listener(state);
    return settled();
  };
  const heard = jest.fn();
  const stops = [watchMapLocation(heard), watchMapLocation(() => {})];
  expect(watchCount()).toBe(1);
  emitFix({ latitude: 55, longitude: 37, heading: 90, accuracy: 5, timestamp: 1 });
  expect(heard.mock.calls).toEqual([
    [{ coords: { latitude: 55, longitude: 37, accuracy: 5, course: 90 }, timestamp: 1 }],
  ]);

  await enter('background');
  expect(watchCount()).toBe(0);
  await enter('active');
  expect(watchCount()).toBe(1);
  for (const stop of stops) stop();
  await enter('active');
  expect(watchCount()).toBe(0);
});
