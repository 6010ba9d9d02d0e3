import { AppState } from 'react-native';

import { watchPressure } from './barometer';

/** The phone's sensor, which stops with the screens although somebody still listens. */
let isMeasuring = false;
let listener: ((reading: { pressure: number }) => void) | null = null;

jest.mock('expo-sensors', () => ({
  Barometer: {
    isAvailableAsync: async () => true,
    setUpdateInterval: () => undefined,
    addListener(next: typeof listener) {
      isMeasuring = true;
      listener = next;
      return { remove: () => (listener = null) };
    },
  },
}));

it('measures again after the rider wiped the app away and opened it once more', async () => {
  const changes = jest.spyOn(AppState, 'addEventListener');
  const onPressure = jest.fn();
  const stop = await watchPressure(1000, onPressure);
  isMeasuring = false;

  AppState.currentState = 'active';
  changes.mock.calls[0]![1]('active');
  expect(isMeasuring).toBe(true);
  listener!({ pressure: 990 });
  expect(onPressure.mock.calls).toEqual([[990]]);

  stop!();
  expect(listener).toBeNull();
});
