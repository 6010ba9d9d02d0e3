/** With a dark screen fixes come in bundles: only the newest one of each tells about the clocks. */
const ONE_DELIVERY_MS = 200;
const SAME_MS = 2000;
const ENOUGH_FIXES = 3;

/**
 * Finds out by how much the ride's clock runs before the one that dates the fixes. A single old
 * fix is a place that the phone remembered; several in a row that are equally old are new ones.
 */
export class ClockLead {
  /** Milliseconds; 0 until it is known. */
  ms = 0;
  private newestAt = -Infinity;
  private deliveredAt = -Infinity;
  private ages: number[] = [];

  begin(ms: number): void {
    this.ms = ms;
    this.newestAt = -Infinity;
    this.ages = [];
  }

  observe(fixAt: number, ageMs: number, steadyMs: number): void {
    // Each fix comes by two channels.
    if (fixAt <= this.newestAt) return;
    this.newestAt = fixAt;
    const isBundled = steadyMs - this.deliveredAt < ONE_DELIVERY_MS;
    this.deliveredAt = steadyMs;
    const before = isBundled ? this.ages.slice(0, -1) : this.ages;
    this.ages = [...before, ageMs].slice(-ENOUGH_FIXES);
    const least = Math.min(...this.ages);
    const isSteady = Math.max(...this.ages) - least <= SAME_MS;
    if (isSteady && this.ages.length === ENOUGH_FIXES) this.ms = Math.max(0, least);
  }
}
