interface ClockSnapshot {
  elapsedSec: number;
  activeSince: number | null;
  revision: number;
}

/** Counts the active seconds of a ride. It has no time of its own: callers say what time it is. */
export class RideClock {
  private elapsedSec = 0;
  private activeSince: number | null = null;
  private revision = 0;
  /** When the clock was last written down, epoch ms. */
  snapshotAt = 0;

  /** Stands still at the given seconds. */
  load(elapsedSec = 0, revision = 0): void {
    this.elapsedSec = elapsedSec;
    this.activeSince = null;
    this.revision = revision;
  }

  run(now: number): void {
    this.activeSince = now;
  }

  freeze(now: number): void {
    this.elapsedSec = this.activeSecAt(now);
    this.activeSince = null;
  }

  activeSecAt(now: number): number {
    if (this.activeSince === null) return this.elapsedSec;
    return this.elapsedSec + Math.max(0, now - this.activeSince) / 1000;
  }

  /** The next state to store. A higher revision always wins, however late it is written. */
  snapshot(now: number): ClockSnapshot {
    this.elapsedSec = this.activeSecAt(now);
    if (this.activeSince !== null) this.activeSince = now;
    this.snapshotAt = now;
    this.revision += 1;
    const { elapsedSec, activeSince, revision } = this;
    return { elapsedSec, activeSince, revision };
  }
}
