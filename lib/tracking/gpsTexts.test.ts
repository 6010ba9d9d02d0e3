/*
 * Fixes the Russian texts and values that the rider sees for a GPS position, and the conversion of
 * a device's fix into a track point. The cases pass a point and a time to pure functions, so the
 * age of a fix is just the difference of the two. Most ages sit close to the limit between a fresh
 * and an old position.
 */
import { trackPoint } from '@/test/trackPoints';

import { locationObjectToTrackPoint } from './fix';
import { gpsPresentation, latestSosPoint, sosPositionDescription } from './gpsTexts';

const point = trackPoint({ accuracy: 12.4, speed: 35.6 });
const later = (ms: number) => point.timestamp + ms;

// Ages are cut to whole seconds: 16,900 ms reads as 16 s. Speed and accuracy are rounded, 35.6 to
// 36 and 12.4 to 12. A fix dated 500 ms ahead of the clock still counts as fresh.
test.each([
  [
    'no fix yet',
    [null, 0],
    {
      fresh: false,
      warning: 'Ожидаем GPS. Выйдите на открытое место.',
      speed: null,
      label: 'GPS · ожидание сигнала',
    },
  ],
  [
    'a fresh fix',
    [point, later(15_000)],
    { fresh: true, warning: null, speed: 36, label: 'GPS ±12 м' },
  ],
  [
    'an old fix',
    [point, later(16_900)],
    {
      fresh: false,
      warning: 'Сигнал GPS потерян. В треке возможен разрыв.',
      speed: null,
      label: 'Нет свежего GPS · 16 с назад',
    },
  ],
  [
    'a poor fix',
    [trackPoint({ accuracy: 45 }), later(0)],
    {
      fresh: true,
      warning: 'Слабая точность GPS ±45 м. Трек может быть неточным.',
      speed: null,
      label: 'Слабая точность GPS ±45 м · точки сохраняются',
    },
  ],
  [
    'an impossible speed',
    [trackPoint({ speed: 151 }), later(-500)],
    { fresh: true, warning: null, speed: null, label: 'GPS ±5 м' },
  ],
] as const)('the recording screen with %s', (_name, [fix, now], expected) => {
  expect(gpsPresentation(fix, now, false)).toEqual(expected);
  // The third argument silences only the warning and the speed; `fresh` and the label stay.
  expect(gpsPresentation(fix, now, true)).toEqual({ ...expected, warning: null, speed: null });
});

test('an SOS says how old its position is', () => {
  expect(sosPositionDescription(null, 0)).toBe(
    'Координаты недоступны. Сигнал будет отправлен без местоположения.',
  );
  // At 15,999 ms the position still counts as 15 s old, hence current.
  expect(sosPositionDescription(point, later(15_999))).toBe(
    'Текущая позиция: 15 с назад, точность ±12 м. Участники получат эти координаты.',
  );
  expect(sosPositionDescription(point, later(20_000))).toBe(
    'Последняя известная позиция: 20 с назад, точность ±12 м. Вы уже могли переместиться. ' +
      'Участники получат эти координаты.',
  );
  const newer = trackPoint({ timestamp: later(1) });
  // The later timestamp wins even from second place, and null loses to any point.
  expect([latestSosPoint(point, newer), latestSosPoint(newer, null)]).toEqual([newer, newer]);
});

test('what the device does not know becomes a harmless value', () => {
  const bare = { latitude: 54, longitude: 38, altitudeAccuracy: null, timestamp: 5 };
  const unknown = { altitude: null, speed: null, heading: null, accuracy: null };
  const expected = { lat: 54, lng: 38, alt: 0, speed: 0, bearing: 0, accuracy: 999, timestamp: 5 };
  expect(locationObjectToTrackPoint({ ...bare, ...unknown })).toEqual(expected);
  // A speed of -1 would become -3.6 km/h; it is raised to 0.
  expect(locationObjectToTrackPoint({ ...bare, ...unknown, speed: -1 })).toEqual(expected);
});
