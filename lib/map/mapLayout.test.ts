/*
 * Pins down the arithmetic of the map's layout: panel widths, camera padding and preview height.
 * The rows cover both limits of each clamp as well as a value between them.
 */
import { fitMapPadding, mapLayout, previewHeight } from './mapLayout';

// At 844 the shares of 0.3 and 0.34 give 253.2 and 286.96, within the limits; 390 falls below both
// minimums and 1200 exceeds both maximums. A square window is not landscape.
test.each([
  [390, 844, { landscape: false, ridePanelWidth: 220, mapPanelWidth: 240 }],
  [844, 390, { landscape: true, ridePanelWidth: 253.2, mapPanelWidth: 286.96 }],
  [1200, 800, { landscape: true, ridePanelWidth: 280, mapPanelWidth: 360 }],
  [600, 600, { landscape: false, ridePanelWidth: 220, mapPanelWidth: 240 }],
])('lays out a window of %d × %d', (width, height, expected) => {
  const layout = mapLayout(width, height);
  expect(layout.landscape).toBe(expected.landscape);
  expect(layout.ridePanelWidth).toBeCloseTo(expected.ridePanelWidth);
  expect(layout.mapPanelWidth).toBeCloseTo(expected.mapPanelWidth);
});

// At a width of 400, 320 points may be padding where 600 are asked for, so each side shrinks from
// 300 to 160. Top and bottom fit into 600 and stay.
test.each([
  ['too wide', 400, 600, { paddingLeft: 160, paddingRight: 160 }],
  ['no room at all', 80, 600, { paddingLeft: 0, paddingRight: 0 }],
  ['room enough', 1000, 600, { paddingLeft: 300, paddingRight: 300 }],
])('keeps 80 points of map free: %s', (_, width, height, sides) => {
  const padding = { paddingTop: 100, paddingBottom: 100, paddingLeft: 300, paddingRight: 300 };
  expect(fitMapPadding(padding, width, height)).toEqual({ ...padding, ...sides });
});

// For 700 points, 194 go above, 142 below and 100 to the free map, which leaves 264. At 500 only
// 64 would be left, so the minimum of 120 holds.
it.each([
  ['what the controls leave', { mapHeight: 700 }, 264],
  ['never less than a few lines', { mapHeight: 500 }, 120],
  ['never more than a card', { mapHeight: 715, hasNotice: false, signedIn: false }, 280],
])('gives a preview %s', (_name, room, height) => {
  const usual = { topInset: 24, searchHeight: 52, hasNotice: true, signedIn: true };
  expect(previewHeight({ ...usual, ...room })).toBe(height);
});
