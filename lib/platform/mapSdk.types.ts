/** A position as the map's own location service measures it. */
export interface MapLocation {
  coords: {
    latitude: number;
    longitude: number;
    /** Metres. */
    accuracy?: number;
    /** The direction of travel in degrees from north. */
    course?: number;
  };
  timestamp?: number;
}
