/** One GPS fix of a ride. */
export interface TrackPoint {
  /** Degrees. */
  lat: number;
  /** Degrees. */
  lng: number;
  /** Metres; 0 when not measured, from the barometer where there is one. */
  alt: number;
  /** Kilometres an hour. */
  speed: number;
  /** Degrees. */
  bearing: number;
  /** Metres. */
  accuracy: number;
  /** Epoch milliseconds of the fix, not of its arrival. */
  timestamp: number;
  /** True on the first point after a pause or a break, otherwise absent. */
  segmentStart?: boolean;
}
