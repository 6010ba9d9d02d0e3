import type { MapBounds } from '@/lib/geo/coordinate';

import type { MapPadding } from './mapLayout';

export const NO_PADDING: MapPadding = {
  paddingTop: 0,
  paddingRight: 0,
  paddingBottom: 0,
  paddingLeft: 0,
};

/** The width of the whole world in points. */
const WORLD_AT_ZOOM_0 = 512;
const HIGHEST_LATITUDE = 85.0511;

/** From 0 at the map's upper edge to 1 at its lower one. */
export function mercatorY(latitude: number): number {
  const limited = Math.max(-HIGHEST_LATITUDE, Math.min(HIGHEST_LATITUDE, latitude));
  return 0.5 - Math.asinh(Math.tan((limited * Math.PI) / 180)) / (2 * Math.PI);
}

function latitudeAt(y: number): number {
  return (Math.atan(Math.sinh((0.5 - y) * 2 * Math.PI)) * 180) / Math.PI;
}

/**
 * The centre and zoom at which an area just fits into a view of the given size, less its padding,
 * on a map turned by `heading`. An area whose west lies east of its east crosses the 180° meridian.
 */
export function fitArea(
  { ne, sw }: MapBounds,
  size: { width: number; height: number },
  padding: MapPadding,
  heading = 0,
  maxZoom = 22,
): { center: [number, number]; zoom: number } {
  const east = ne[0] < sw[0] ? ne[0] + 360 : ne[0];
  const north = mercatorY(ne[1]);
  const south = mercatorY(sw[1]);
  const width = (east - sw[0]) / 360;
  const height = south - north;
  const turn = (heading * Math.PI) / 180;
  const across = Math.abs(width * Math.cos(turn)) + Math.abs(height * Math.sin(turn));
  const down = Math.abs(width * Math.sin(turn)) + Math.abs(height * Math.cos(turn));
  const free = {
    width: Math.max(1, size.width - padding.paddingLeft - padding.paddingRight),
    height: Math.max(1, size.height - padding.paddingTop - padding.paddingBottom),
  };
  const scale = Math.min(free.width / across, free.height / down) / WORLD_AT_ZOOM_0;
  const longitude = (sw[0] + east) / 2;
  return {
    center: [longitude > 180 ? longitude - 360 : longitude, latitudeAt((north + south) / 2)],
    zoom: Math.max(0, Math.min(maxZoom, Math.log2(scale))),
  };
}

/** Where the coordinates of an area lie in a view that just holds it, in points from the top left. */
export function projectArea(
  bounds: MapBounds,
  size: { width: number; height: number },
  padding: MapPadding,
  maxZoom?: number,
): (coordinate: readonly number[]) => { x: number; y: number } {
  const { center, zoom } = fitArea(bounds, size, padding, 0, maxZoom);
  const world = WORLD_AT_ZOOM_0 * 2 ** zoom;
  const middle = {
    x: (size.width + padding.paddingLeft - padding.paddingRight) / 2,
    y: (size.height + padding.paddingTop - padding.paddingBottom) / 2,
  };
  return ([longitude = 0, latitude = 0]) => ({
    x: middle.x + ((longitude - center[0]) / 360) * world,
    y: middle.y + (mercatorY(latitude) - mercatorY(center[1])) * world,
  });
}
