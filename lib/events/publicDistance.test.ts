/*
 * Checks the wording for an approximate area and for an exact venue, and that half a coordinate
 * pair or a missing origin gives null rather than a broken text.
 */
import { publicDistance } from './publicDistance';

const HOME = { latitude: 57.67, longitude: 63.05 };
/** Some three kilometres to the north. */
const POINT = { public_lat: 57.69734, public_lng: 63.05 };

test.each([
  [{ ...POINT, location_precision: 'area' }, '≈ 3.0 км до публичной точки района'],
  [{ ...POINT, location_precision: 'venue' }, '3.0 км до публичной площадки'],
  [{ public_lat: 57.7, public_lng: null, location_precision: 'area' }, null],
] as const)('%p', (event, text) => {
  expect(publicDistance(event, HOME)).toBe(text);
  expect(publicDistance(event, null)).toBeNull();
});
