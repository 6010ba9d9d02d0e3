import { listenToFixes } from './fixSource';

jest.mock('./locationReplay', () => ({ installReplay: () => {}, isReplaying: () => false }));

test('a computer without GPS learns its speed from its way, but not from a jump', () => {
  let tell = (_metresNorth: number, _second: number) => {};
  const watchPosition = (receive: PositionCallback) => {
    tell = (metresNorth, second) => {
      const latitude = 55 + metresNorth / 111_195;
      const coords = { latitude, longitude: 37, speed: null, heading: null, accuracy: 20 };
      receive({ coords, timestamp: second * 1000 } as unknown as GeolocationPosition);
    };
    return 1;
  };
  const geolocation = { watchPosition, clearWatch: () => {} };
  Object.defineProperty(globalThis, 'navigator', { value: { geolocation }, configurable: true });
  const speeds: (number | null)[] = [];
  const stop = listenToFixes({ onFix: ({ speed }) => speeds.push(speed && Math.round(speed)) });
  tell(0, 0);
  tell(10, 1);
  tell(2000, 2);
  tell(2010, 3);
  stop();
  expect(speeds).toEqual([null, 10, null, 10]);
});
