/*
 * Checks the zone drawn around a search centre through its public function alone: an ordinary
 * circle, the zones that get only an outline, and the input that gives null.
 */
import { searchRadiusGeometry } from './searchRadius';

const zone = (latitude: number, longitude: number, radiusKm: number) =>
  searchRadiusGeometry({ latitude, longitude }, radiusKm);

it('draws a circle with its bounds', () => {
  const { lines, fill, bounds } = zone(0, 30, 50) ?? {};
  expect(lines).toHaveLength(1);
  // The 256 corners and the first one again, which closes the ring.
  expect(fill?.geometry.coordinates[0]).toHaveLength(257);
  const corners = [...(bounds?.ne ?? []), ...(bounds?.sw ?? [])];
  // 50 km are 50 / 6371 of a radian, about 0.45 degrees.
  [30.45, 0.45, 29.55, -0.45].forEach((degrees, index) => {
    expect(corners[index]).toBeCloseTo(degrees, 2);
  });
});

// A quarter of the globe's girth is about 10,007.6 km, so 10,008 is just past it.
it.each([
  ['across the 180th meridian', zone(65, 179.9, 50)],
  ['around a pole', zone(89.9, 0, 50)],
  ['as large as half the globe', zone(0, 0, 10_008)],
])('draws only the outline of a zone %s', (_case, geometry) => {
  expect(geometry).toMatchObject({ fill: null, bounds: null });
  for (const line of geometry?.lines ?? []) {
    const lons = line.geometry.coordinates.map(([lon = NaN]) => lon);
    // After the slice, the same index in lons is the point before.
    lons.slice(1).forEach((lon, index) => {
      expect(Math.abs(lon - (lons[index] ?? NaN))).toBeLessThanOrEqual(180);
    });
  }
});

it.each([0, 2.5, 20_001, NaN])('draws nothing for a radius of %d km', (radius) => {
  expect(zone(55, 37, radius)).toBeNull();
  expect(zone(91, 37, 50)).toBeNull();
});
