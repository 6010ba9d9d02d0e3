export const GPS_CONFIG = {
  /** Milliseconds between fixes. */
  timeInterval: 1000,
  /** Metres between fixes; 0 takes every fix, so that a standing rider is seen standing. */
  distanceInterval: 0,
  /**
   * Milliseconds between deliveries with the screen off. Each is a job of its own, and Android holds
   * the jobs back of apps that ask for too many of them: one for every fix would be too many.
   */
  deliveryInterval: 5000,
} as const;
