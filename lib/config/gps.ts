export const GPS_CONFIG = {
  /** Milliseconds between fixes. */
  timeInterval: 1000,
  /** Metres between fixes; 0 takes every fix, so that a standing rider is seen standing. */
  distanceInterval: 0,
} as const;
