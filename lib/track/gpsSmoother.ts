import { watchPressure } from '@/lib/platform/barometer';

import { KalmanFilter1D, positionVariance } from './kalmanFilter';
import { hasAltitude } from './missingAltitudes';
import type { TrackPoint } from './trackPoint';

const BAROMETER_INTERVAL_MS = 1000;
const STANDARD_PRESSURE = 1013.25;
const SCALE_M = 44_330;
const EXPONENT = 5.255;

const CALIBRATION_FIXES = 10;
const CALIBRATION_ACCURACY_M = 15;

/** A reading says nothing about a fix that was measured longer before or after it. */
const READING_FRESH_MS = 10_000;
/** How quickly the level between barometer and satellites follows their difference. */
const LEVEL_RATE = 0.1;

function altitudeAt(pressure: number, seaLevelPressure: number): number {
  return SCALE_M * (1 - (pressure / seaLevelPressure) ** (1 / EXPONENT));
}

/** Smooths a ride while it is recorded: positions by filters, altitude by the barometer. */
export class GpsSmoother {
  private readonly latFilter = new KalmanFilter1D();
  private readonly lngFilter = new KalmanFilter1D();
  private initialized = false;

  private endBarometer: (() => void) | null = null;
  private stopped = false;
  private lastPressure: number | null = null;
  private baroAltitude: number | null = null;
  private readAt = -Infinity;

  private calibrationAlts: number[] = [];
  private seaLevelPressure: number | null = null;
  /** Whether the altitude held was read against the calibrated reference. */
  private altitudeCalibrated = false;
  /** Metres from the satellites' altitude to the barometer's. */
  levelM = 0;

  constructor(private readonly now: () => number = Date.now) {}

  /** A device without a barometer, or with a broken one, records the satellites' altitude. */
  async startBarometer(): Promise<void> {
    this.stopped = false;
    try {
      const end = await watchPressure(BAROMETER_INTERVAL_MS, (pressure) => this.read(pressure));
      if (this.stopped) end?.();
      else this.endBarometer = end;
    } catch (error) {
      console.warn('[GPS] Барометр недоступен:', error);
    }
  }

  private read(pressure: number): void {
    if (!(pressure > 0 && pressure < Infinity)) return;
    this.lastPressure = pressure;
    this.baroAltitude = altitudeAt(pressure, this.seaLevelPressure ?? STANDARD_PRESSURE);
    this.altitudeCalibrated = this.seaLevelPressure !== null;
    this.readAt = this.now();
  }

  process(point: TrackPoint): TrackPoint {
    const variance = positionVariance(point.accuracy);
    if (!this.initialized) {
      this.latFilter.init(point.lat);
      this.lngFilter.init(point.lng);
      this.initialized = true;
    }
    const lat = this.latFilter.update(point.lat, variance);
    const lng = this.lngFilter.update(point.lng, variance);
    this.calibrate(point);
    return { ...point, lat, lng, alt: this.baroAltitude ?? point.alt };
  }

  private calibrate(point: TrackPoint): void {
    if (this.seaLevelPressure !== null || this.lastPressure === null) return;
    if (point.accuracy >= CALIBRATION_ACCURACY_M) return;
    this.calibrationAlts.push(point.alt);
    if (this.calibrationAlts.length < CALIBRATION_FIXES) return;
    this.calibrationAlts.sort((a, b) => a - b);
    const median = this.calibrationAlts[CALIBRATION_FIXES / 2]!;
    this.seaLevelPressure = this.lastPressure / (1 - median / SCALE_M) ** EXPONENT;
  }

  /**
   * The altitude that a ride keeps for a good fix. Any change of level between two points would
   * count as climb, so the barometer enters only once calibrated; and while it is silent, as
   * Android keeps it with the screen off, the satellites' altitude is brought to its level.
   */
  rideAltitude(point: TrackPoint): number {
    const { alt } = this.process(point);
    const fresh = Math.abs(point.timestamp - this.readAt) <= READING_FRESH_MS;
    const hasLevel = this.altitudeCalibrated && fresh;
    if (!hasAltitude(point)) return hasLevel ? alt : point.alt;
    if (!hasLevel) return point.alt + this.levelM;
    this.levelM += LEVEL_RATE * (alt - point.alt - this.levelM);
    return alt;
  }

  /** Lets the position begin anew after a break or a poor fix; the barometer stays calibrated. */
  restart(): void {
    this.initialized = false;
  }

  /** Forgets everything but the barometer itself. */
  reset(): void {
    this.restart();
    this.lastPressure = null;
    this.baroAltitude = null;
    this.readAt = -Infinity;
    this.calibrationAlts = [];
    this.seaLevelPressure = null;
    this.altitudeCalibrated = false;
    this.levelM = 0;
  }

  stop(): void {
    this.stopped = true;
    this.endBarometer?.();
    this.endBarometer = null;
    this.reset();
  }
}
