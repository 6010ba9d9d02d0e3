import { steadyTime, wallTime } from '@/lib/platform/clock';
import type { Fix } from '@/lib/platform/location';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { ClockLead } from './clockLead';
import { locationObjectToTrackPoint } from './fix';

/** Smaller corrections by the network neither harm a ride nor deserve a shift. */
const JUMP_MS = 5000;
/** A fix can't be measured later than now, but for a little inaccuracy of the clocks. */
const AHEAD_MS = 1000;
/** More than the phone delivers at once while the app also watches. */
const MOST_DATED = 100;

/** What another run of the app has to know to go on in the same time. */
export interface ClockShift {
  /** By how much the device's clock has been set back since the ride began. */
  setBackMs: number;
  /** By how much the ride's clock runs before the one that dates the fixes. */
  leadMs: number;
}

const NO_SHIFT: ClockShift = { setBackMs: 0, leadMs: 0 };

/**
 * The time of the ride that is being recorded, in epoch ms. It follows the device's clock but
 * never goes back: a ride whose clock is set back would otherwise end before it began and lose
 * every point until the clock has caught up.
 */
class RideTime {
  /** Called with the shift when the device's clock has been set back. */
  onSetBack: (shift: ClockShift) => void = () => undefined;

  private setBackMs = 0;
  /** In the ride's time. */
  private setBackAt = 0;
  private lastWall = wallTime();
  private lastSteady = steadyTime();
  private readonly lead = new ClockLead();
  /** Fixes since the last set-back have shown that they aren't dated by the device's clock. */
  private isDatedBySatellite = false;
  /** The newest fixes with the time they were given: each comes by two channels. */
  private readonly dated = new Map<string, number>();

  /** Begins with a ride. A ride that goes on continues after its last known moment. */
  begin(notBefore = 0, known = NO_SHIFT): void {
    this.lastWall = wallTime();
    this.lastSteady = steadyTime();
    this.setBackMs = Math.max(0, known.setBackMs, notBefore - this.lastWall);
    this.setBackAt = this.lastWall + this.setBackMs;
    this.isDatedBySatellite = false;
    this.dated.clear();
    this.lead.begin(known.leadMs);
  }

  now(): number {
    const wall = wallTime();
    const steady = steadyTime();
    const missing = steady - this.lastSteady - (wall - this.lastWall);
    this.lastWall = wall;
    this.lastSteady = steady;
    if (missing > JUMP_MS) {
      this.setBackMs += missing;
      this.setBackAt = wall + this.setBackMs;
      this.isDatedBySatellite = false;
      this.onSetBack({ setBackMs: this.setBackMs, leadMs: this.lead.ms });
    }
    return wall + this.setBackMs;
  }

  /** Now by the clock that dates the fixes: what the age of a fix is measured against. */
  nowOfFixes(): number {
    return this.now() - this.lead.ms;
  }

  /**
   * The fix as a point in the ride's time. Most devices date fixes by satellite, whatever their
   * clock says; others by their clock. Only the latter fall behind when it is set back, and then
   * by as much as the clock: shifted by that, a fix of the former would lie in the future.
   */
  pointOf(fix: Fix): TrackPoint {
    const key = [fix.timestamp, fix.latitude, fix.longitude].join();
    const timestamp = this.dated.get(key) ?? this.date(fix);
    this.dated.set(key, timestamp);
    const [oldest] = this.dated.keys();
    if (this.dated.size > MOST_DATED) this.dated.delete(oldest!);
    return { ...locationObjectToTrackPoint(fix), timestamp };
  }

  private date(fix: Fix): number {
    const now = this.now();
    const leastAgeMs = this.lead.ms - AHEAD_MS;
    const shifted = fix.timestamp + this.setBackMs;
    const isBehind = !this.isDatedBySatellite && shifted <= now - leastAgeMs;
    // One that was measured before the clock was set says nothing.
    if (!isBehind && fix.timestamp > this.setBackAt - leastAgeMs) this.isDatedBySatellite = true;
    const timestamp = isBehind ? shifted : fix.timestamp;
    this.lead.observe(timestamp, now - timestamp, this.lastSteady);
    return timestamp;
  }
}

export const rideTime = new RideTime();
