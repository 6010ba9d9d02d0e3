/** [longitude, latitude] in degrees. */
export type Coordinate = [number, number];

/** The same by name. */
export interface GeoPoint {
  latitude: number;
  longitude: number;
}

/** The north-east and the south-west corner of an area. */
export interface MapBounds {
  ne: Coordinate;
  sw: Coordinate;
}

const isWithin = (degrees: unknown, most: number) =>
  typeof degrees === 'number' && Math.abs(degrees) <= most;

/** Also for what comes from outside, where a point may be anything. */
export function isOnEarth<Point extends { latitude?: unknown; longitude?: unknown }>(
  point: Point,
): point is Point & GeoPoint {
  return isWithin(point.latitude, 90) && isWithin(point.longitude, 180);
}

/**
 * The area that a map shows around its centre. Maps bring both edges back into ±180°, so an area
 * that goes once round the earth comes as a sliver on the far side: it leaves out its own centre.
 */
export function boundsAround([longitude]: Coordinate, { ne, sw }: MapBounds): MapBounds {
  const [west, east] = [sw[0], ne[0]];
  const isInside =
    west < east ? west < longitude && longitude < east : west < longitude || longitude < east;
  return isInside && west !== east ? { ne, sw } : { ne: [180, ne[1]], sw: [-180, sw[1]] };
}
