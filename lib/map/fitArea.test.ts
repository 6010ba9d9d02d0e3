/*
 * Checks the zoom and centre of fitted areas against values worked out by hand, on a square view
 * as wide as the world at zoom 0.
 */
import { fitArea, NO_PADDING } from './fitArea';

const size = { width: 512, height: 512 };
const fits = (center: number[], zoom: number) => ({
  center: center.map((degrees) => expect.closeTo(degrees, 3)),
  zoom: expect.closeTo(zoom, 3),
});

// The quarter spans half the world each way, so the scale is 2 and the zoom 1. Its centre is
// halfway on the projected map, hence 66.5° and not 42.5°.
test.each([
  ['a quarter of the world', { ne: [0, 85.0511], sw: [-180, 0] }, [-90, 66.513], 1],
  ['across the 180° meridian', { ne: [-170, 10], sw: [170, -10] }, [180, 0], 4.163],
] as const)('shows all of %s', (_, { ne, sw }, center, zoom) => {
  expect(fitArea({ ne: [...ne], sw: [...sw] }, size, NO_PADDING)).toEqual(fits([...center], zoom));
});

test('keeps the area out of the padding, also on a turned map', () => {
  const area = { ne: [22.5, 0.001], sw: [-22.5, -0.001] } as const;
  const bounds = { ne: [...area.ne], sw: [...area.sw] } as Parameters<typeof fitArea>[0];
  // 45° is an eighth of the world. In the 256 points left that gives scale 4, zoom 2; turned by
  // 90° it runs along the free 512 points, scale 8, zoom 3.
  const padding = { ...NO_PADDING, paddingLeft: 128, paddingRight: 128 };
  expect(fitArea(bounds, size, padding).zoom).toBeCloseTo(2);
  expect(fitArea(bounds, size, padding, 90).zoom).toBeCloseTo(3, 1);
});

// No extent makes the scale infinite, so the limit decides.
test('a single point is as close as the map goes', () => {
  expect(fitArea({ ne: [39, 47], sw: [39, 47] }, size, NO_PADDING, 0, 20).zoom).toBe(20);
});
