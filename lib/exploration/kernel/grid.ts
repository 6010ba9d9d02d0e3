import type { Path64, Paths64, Point64 } from 'clipper2-ts';
import type { Polygon, Position } from 'geojson';

import type { ExplorationCoverage } from '../records';

/*
 * All land lies on one grid over the earth, a hundred-thousandth of a degree (about a metre) wide.
 * Whole numbers keep the geometry sound, and every phone and server comes to the same outlines.
 */
const STEPS_PER_DEGREE = 1e5;
const EARTH_RADIUS_M = 6_371_000;
const RADIANS_PER_STEP = Math.PI / 180 / STEPS_PER_DEGREE;

export const METRES_PER_DEGREE = (EARTH_RADIUS_M * Math.PI) / 180;
export const WEST_END = -180 * STEPS_PER_DEGREE;
export const EAST_END = 180 * STEPS_PER_DEGREE;

export function onGrid(lng: number, lat: number): Point64 {
  const x = Math.round(lng * STEPS_PER_DEGREE);
  return { x: Math.min(EAST_END, Math.max(WEST_END, x)), y: Math.round(lat * STEPS_PER_DEGREE) };
}

/** Square metres on the earth; holes, which run the other way round, are negative. */
function ringArea(ring: Path64): number {
  const [first] = ring;
  if (!first) return 0;
  // Differences keep the digits that matter: a ring is small beside the earth.
  const heightOf = ({ y }: Point64) =>
    2 *
    Math.cos(((y + first.y) / 2) * RADIANS_PER_STEP) *
    Math.sin(((y - first.y) / 2) * RADIANS_PER_STEP);
  let sum = 0;
  let before = ring.at(-1)!;
  let heightBefore = heightOf(before);
  for (const point of ring) {
    const height = heightOf(point);
    sum += (before.x - point.x) * (heightBefore + height);
    before = point;
    heightBefore = height;
  }
  return (sum / 2) * RADIANS_PER_STEP * EARTH_RADIUS_M ** 2;
}

export function areaOf(paths: Paths64): number {
  return Math.max(
    0,
    paths.reduce((sum, ring) => sum + ringArea(ring), 0),
  );
}

/** Outlines counter-clockwise and holes clockwise, whatever way round they came. */
export function pathsOf({ geometry }: ExplorationCoverage): Paths64 {
  const polygons = geometry.type === 'Polygon' ? [geometry.coordinates] : geometry.coordinates;
  return polygons.flatMap((rings) =>
    rings.map((ring, index) => {
      const path = ring.slice(1).map(([lng, lat]) => onGrid(lng!, lat!));
      return ringArea(path) >= 0 === (index === 0) ? path : path.reverse();
    }),
  );
}

function ringOf(path: Path64): Position[] {
  const ring = path.map(({ x, y }): Position => [x / STEPS_PER_DEGREE, y / STEPS_PER_DEGREE]);
  return [...ring, ring[0]!];
}

/** One polygon for each outline with its holes. */
export function featureOf(polygons: Paths64[]): ExplorationCoverage | null {
  if (polygons.length === 0) return null;
  const coordinates: Polygon['coordinates'][] = polygons.map((rings) => rings.map(ringOf));
  return {
    type: 'Feature',
    properties: {},
    geometry:
      coordinates.length === 1
        ? { type: 'Polygon', coordinates: coordinates[0]! }
        : { type: 'MultiPolygon', coordinates },
  };
}
