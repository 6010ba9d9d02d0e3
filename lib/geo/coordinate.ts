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

export function isOnEarth({ latitude, longitude }: GeoPoint): boolean {
  // Not a number fails both comparisons.
  return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180;
}
