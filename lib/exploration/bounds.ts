/*
 * Computes the smallest longitude and latitude box around a coverage's positions, for a map to
 * show.
 */
import type { MapBounds } from '@/lib/geo/coordinate';

import type { ExplorationCoverage } from './records';

/** What a map must show to hold all of the land; null without any. */
export function explorationBounds(land: ExplorationCoverage | null): MapBounds | null {
  if (!land) return null;
  const { geometry } = land;
  const polygons = geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates;
  let [west, south, east, north] = [Infinity, Infinity, -Infinity, -Infinity];
  // Flattening two levels removes polygons and rings but leaves each position as a pair.
  for (const [longitude, latitude] of polygons.flat(2) as [number, number][]) {
    if (!Number.isFinite(longitude) || !Number.isFinite(latitude)) continue;
    west = Math.min(west, longitude);
    east = Math.max(east, longitude);
    south = Math.min(south, latitude);
    north = Math.max(north, latitude);
  }
  // Without one finite position west stays Infinity and east -Infinity, so the result is null.
  return west <= east ? { ne: [east, north], sw: [west, south] } : null;
}
