import {
  formatRideDistance,
  formatRideDuration,
  formatRideSpeed,
  rideResultSpeeds,
} from './rideFigures';

const RIDE = { durationSec: 3600, distanceM: 18_000, avgSpeedKmh: 25, maxSpeedKmh: 61 };

it.each([
  ['distance and time decide the average', {}, 80, { average: 18, maximum: 61 }],
  ['without time the stored average stands', { durationSec: 0 }, 80, { average: 25, maximum: 61 }],
  ['without distance as well', { distanceM: null }, null, { average: 25, maximum: 61 }],
  ['the track stands in for the maximum', { maxSpeedKmh: null }, 42, { average: 18, maximum: 42 }],
  [
    'nothing true is left',
    { durationSec: null, avgSpeedKmh: -1, maxSpeedKmh: NaN },
    null,
    { average: null, maximum: null },
  ],
])('speeds: %s', (_name, changes, trackMaximum, speeds) => {
  expect(rideResultSpeeds({ ...RIDE, ...changes }, trackMaximum)).toEqual(speeds);
});

it.each([
  [null, '—'],
  [NaN, '—'],
  [-1, '—'],
  [0.4, '0 с'],
  [59.5, '1 мин 0 с'],
  [3600, '1 ч 0 мин 0 с'],
  [3725, '1 ч 2 мин 5 с'],
  [90_000, '25 ч 0 мин 0 с'],
])('%s seconds read as %s', (seconds, text) => expect(formatRideDuration(seconds)).toBe(text));

it.each([
  [undefined, '—'],
  [-5, '—'],
  [999.6, '1000 м'],
  [1000, '1,0 км'],
  [1234, '1,2 км'],
])('%s metres read as %s', (metres, text) => expect(formatRideDistance(metres)).toBe(text));

it.each([
  [null, '—'],
  [Infinity, '—'],
  [12.5, '13 км/ч'],
])('%s km/h read as %s', (speed, text) => expect(formatRideSpeed(speed)).toBe(text));
