/** Estimates one slowly changing value from measurements of known variance. */
export class KalmanFilter1D {
  estimate = 0;
  variance = 1;

  constructor(private readonly processNoise = 0.00001) {}

  init(estimate: number): void {
    this.estimate = estimate;
    this.variance = 1;
  }

  update(measurement: number, measurementVariance: number): number {
    this.variance += this.processNoise;
    const gain = this.variance / (this.variance + measurementVariance);
    this.estimate += gain * (measurement - this.estimate);
    this.variance *= 1 - gain;
    return this.estimate;
  }

  getState(): { estimate: number; variance: number } {
    return { estimate: this.estimate, variance: this.variance };
  }
}

const METRES_PER_DEGREE = 111_320;

/** Square degrees, the variance of a latitude or longitude measured this accurately. */
export function positionVariance(accuracyM: number): number {
  return (accuracyM / METRES_PER_DEGREE) ** 2;
}
