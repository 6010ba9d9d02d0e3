import type { Feature, MultiPolygon, Polygon, Position } from 'geojson';

import type { ExplorationCoverage } from '../records';

export type ExplorationFog = Feature<Polygon | MultiPolygon>;

/** Up to the edges of what maps show. */
const WORLD: Position[] = [
  [-180, -85.05],
  [180, -85.05],
  [180, 85.05],
  [-180, 85.05],
  [-180, -85.05],
];

/** The fog when nothing is explored: all of the map. */
export const UNEXPLORED_WORLD: ExplorationFog = {
  type: 'Feature',
  properties: {},
  geometry: { type: 'Polygon', coordinates: [WORLD] },
};

/**
 * The world without the explored land: its outlines become holes of the fog, and what is left open
 * inside them stays in the fog. That is exact, since the outlines never cross or overlap.
 */
export function fogAround({ geometry }: ExplorationCoverage): ExplorationFog {
  const areas = geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates;
  const outlines = areas.flatMap(([outline]) => (outline ? [outline] : []));
  const openings = areas.flatMap(([, ...holes]) => holes.map((hole) => [hole]));
  return {
    type: 'Feature',
    properties: {},
    geometry: { type: 'MultiPolygon', coordinates: [[WORLD, ...outlines], ...openings] },
  };
}
