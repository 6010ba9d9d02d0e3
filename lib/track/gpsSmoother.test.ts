import { emitPressure, setBarometerPresent } from '@/test/platform/barometer';
import { pointAt } from '@/test/trackPoints';

import { GpsSmoother } from './gpsSmoother';

let second = 0;
const fix = (alt: number, accuracy = 5) => pointAt(++second, 0, { alt, accuracy });

async function smootherWithBarometer(): Promise<GpsSmoother> {
  setBarometerPresent(true);
  const smoother = new GpsSmoother(() => pointAt(second).timestamp);
  await smoother.startBarometer();
  return smoother;
}

test('without a barometer the altitude is the satellites’', async () => {
  setBarometerPresent(false);
  const smoother = new GpsSmoother();
  await smoother.startBarometer();
  expect(smoother.process(fix(170)).alt).toBe(170);
  expect(smoother.rideAltitude(fix(171))).toBe(171);
});

test('ten accurate fixes calibrate the barometer', async () => {
  const smoother = await smootherWithBarometer();
  smoother.process(fix(9000));
  emitPressure(990);
  for (const alt of [900, 100, 200, 200, 100, 900, 200, 100, 900]) smoother.process(fix(alt));
  smoother.process(fix(5000, 15));
  emitPressure(990);
  expect(smoother.process(fix(200)).alt).toBeCloseTo(195.39, 2);
  emitPressure(990);
  expect(smoother.process(fix(0)).alt).toBeCloseTo(200, 6);
  smoother.stop();
  emitPressure(500);
  expect(smoother.process(fix(33)).alt).toBe(33);
});

/** 200 m on a day of high pressure: an uncalibrated barometer reads 62 m. */
const PRESSURE_AT_200_M = 1030 * (1 - 200 / 44_330) ** 5.255;

test('a level ride has no climb, neither at the start nor after a poor fix', async () => {
  const smoother = await smootherWithBarometer();
  for (let i = 0; i < 60; i++) {
    emitPressure(PRESSURE_AT_200_M);
    if (i % 20 === 19) smoother.restart();
    expect(smoother.rideAltitude(fix(200))).toBeCloseTo(200, 6);
  }
});

test('a barometer that falls silent hands over to the satellites at its own level', async () => {
  const smoother = await smootherWithBarometer();
  for (let i = 0; i < 10; i++) {
    emitPressure(PRESSURE_AT_200_M);
    smoother.rideAltitude(fix(200));
  }
  // The satellites now read 12 m too high; the barometer knows better.
  for (let i = 0; i < 60; i++) {
    emitPressure(PRESSURE_AT_200_M);
    expect(smoother.rideAltitude(fix(212))).toBeCloseTo(200, 6);
  }
  second += 60;
  expect(smoother.rideAltitude(fix(212))).toBeCloseTo(200, 0);
  expect(smoother.rideAltitude(fix(262))).toBeCloseTo(250, 0);
});

test('a broken reading is ignored', async () => {
  const smoother = await smootherWithBarometer();
  emitPressure(NaN);
  emitPressure(0);
  expect(smoother.process(fix(120)).alt).toBe(120);
});
