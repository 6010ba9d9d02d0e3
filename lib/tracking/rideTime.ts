import { steadyTime, wallTime } from '@/lib/platform/clock';
import type { Fix } from '@/lib/platform/location';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { locationObjectToTrackPoint } from './fix';

/** Smaller corrections by the network neither harm a ride nor deserve a shift. */
const JUMP_MS = 5000;
/** A fix can't be measured later than now, but for a little inaccuracy of the clocks. */
const AHEAD_MS = 1000;

/**
 * The time of the ride that is being recorded, in epoch ms. It follows the device's clock but
 * never goes back: a ride whose clock is set back would otherwise end before it began and lose
 * every point until the clock has caught up.
 */
class RideTime {
  /** By how much the device's clock has been set back since the ride began. */
  private setBackMs = 0;
  private lastWall = wallTime();
  private lastSteady = steadyTime();
  private newestFixAt = 0;

  /** Begins with a ride. A ride that goes on continues after its last known moment. */
  begin(notBefore = 0): void {
    this.lastWall = wallTime();
    this.lastSteady = steadyTime();
    this.setBackMs = Math.max(0, notBefore - this.lastWall);
    this.newestFixAt = notBefore;
  }

  now(): number {
    const wall = wallTime();
    const steady = steadyTime();
    const missing = steady - this.lastSteady - (wall - this.lastWall);
    if (missing > JUMP_MS) this.setBackMs += missing;
    this.lastWall = wall;
    this.lastSteady = steady;
    return wall + this.setBackMs;
  }

  /**
   * The fix as a point in the ride's time. Most devices date fixes by satellite, whatever their
   * clock says; others by their clock. Only the latter fall behind when it is set back.
   */
  pointOf(fix: Fix): TrackPoint {
    const now = this.now();
    const shifted = fix.timestamp + this.setBackMs;
    const isBehind = fix.timestamp < this.newestFixAt && shifted <= now + AHEAD_MS;
    const timestamp = isBehind ? shifted : fix.timestamp;
    this.newestFixAt = Math.max(this.newestFixAt, timestamp);
    return { ...locationObjectToTrackPoint(fix), timestamp };
  }
}

export const rideTime = new RideTime();
