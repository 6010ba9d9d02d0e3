/** [longitude, latitude] in degrees. */
export type Coordinate = [number, number];

/** The north-east and the south-west corner of an area. */
export interface MapBounds {
  ne: Coordinate;
  sw: Coordinate;
}
