import type { Feature, MultiPolygon, Polygon, Position } from 'geojson';

import type { ExplorationCoverage } from './records';

export type ExplorationFog = Feature<Polygon | MultiPolygon>;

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
 * The world without the explored areas: their outlines become its holes, and what is left open
 * inside them stays in the fog.
 */
function fogAround({ geometry }: ExplorationCoverage): ExplorationFog {
  const areas = geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates;
  const outlines = areas.flatMap(([outline]) => (outline ? [outline] : []));
  const openings = areas.flatMap(([, ...holes]) => holes.map((hole) => [hole]));
  return {
    type: 'Feature',
    properties: {},
    geometry: { type: 'MultiPolygon', coordinates: [[WORLD, ...outlines], ...openings] },
  };
}

const fogs = new WeakMap<ExplorationCoverage, ExplorationFog>();

export async function explorationMask(
  coverage: ExplorationCoverage | null,
): Promise<ExplorationFog | null> {
  if (!coverage) return UNEXPLORED_WORLD;
  const fog = fogs.get(coverage) ?? fogAround(coverage);
  fogs.set(coverage, fog);
  return fog;
}

/** The fog that is already known; `undefined` while it still has to be computed. */
export function preparedExplorationMask(
  coverage: ExplorationCoverage | null,
): ExplorationFog | null | undefined {
  return coverage ? fogs.get(coverage) : UNEXPLORED_WORLD;
}
