export const GPS_CONFIG = {
  /** Milliseconds between fixes. */
  timeInterval: 1000,
  /** Metres between fixes; 0 takes every fix, so that a standing rider is seen standing. */
  distanceInterval: 0,
  /**
   * Milliseconds between deliveries with the screen off. Each is a job of its own, and Android runs 75
   * jobs of an app in ten minutes, from version 16 on also beside a service like that of a ride. Those
   * beyond wait, and the company sees the rider late.
   */
  deliveryInterval: 10_000,
} as const;
