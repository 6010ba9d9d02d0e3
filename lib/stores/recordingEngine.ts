import type { StoreApi } from 'zustand';

import { checkpointSessionClock } from '@/lib/db/sessions';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import type { DiagnosticData, DiagnosticEventName } from '@/lib/diagnostics/events';
import { recordDiagnostic } from '@/lib/diagnostics/journal';
import { every } from '@/lib/platform/clock';
import { takeTurns } from '@/lib/platform/turns';
import { GpsSmoother } from '@/lib/track/gpsSmoother';
import { ObservedTime } from '@/lib/track/observedTime';
import { pauseGpsHold } from '@/lib/tracking/gpsHold';
import { rideTime } from '@/lib/tracking/rideTime';
import { stopTracking } from '@/lib/tracking/tracking';

import { Phase } from './phase';
import { RideClock } from './rideClock';
import { INITIAL_SESSION, type SessionState } from './sessionState';
import { TrackedWrites, type RideKey } from './trackedWrites';

const TICK_MS = 1000;

/**
 * What the recording knows besides the store: the state that all of its steps share. The steps
 * themselves are functions of the files beside this one.
 */
export class RecordingEngine {
  readonly clock = new RideClock();
  readonly writes = new TrackedWrites({
    onFailure: (ride, error) => {
      const problem = diagnosticError(error);
      this.report('session_storage_error', problem, ride);
      if (problem.errorCode === 'disk-full') this.update({ isStorageFull: true });
    },
    onStored: () => {
      if (this.session.isStorageFull) this.update({ isStorageFull: false });
    },
  });
  /** How much of the loaded ride's time GPS has seen. */
  observed = new ObservedTime(0);
  smoother: GpsSmoother | null = null;
  /** The next point follows a pause. */
  segmentStartPending = false;
  /** The stored track has points that came too late for the one in memory. */
  hasLatePoints = false;
  /** Epoch ms of the last look into the queue of the background task. */
  drainedAt = 0;
  /** Epoch ms of the first attempt to finish the ride; a repeated one keeps it. */
  finishedAt: number | null = null;

  /** Grows with every start of GPS: it takes back what was to stop GPS before. */
  gpsStarts = 0;

  /** Grows when a phase of the ride ends, so that work of that phase can tell. */
  generation = 0;
  readonly starting = new Phase();
  readonly resuming = new Phase();
  readonly finishing = new Phase();
  readonly draining = new Phase();
  /** The recovery that runs, and for whom. */
  recovery: { account: string | null; result: Promise<boolean> } | null = null;
  /** Account switches run one after another. */
  readonly inSwitchTurn = takeTurns();

  private endTicking: (() => void) | null = null;

  constructor(
    private readonly store: Pick<StoreApi<SessionState>, 'getState' | 'setState'>,
    private readonly onTick: () => void,
  ) {}

  get session(): SessionState {
    return this.store.getState();
  }

  update(changes: Partial<SessionState>): void {
    this.store.setState(changes);
  }

  /** The loaded ride, running or paused. */
  loadedRide(): RideKey | null {
    const { isRecording, sessionId, ownerId } = this.session;
    return isRecording && sessionId ? { sessionId, ownerId } : null;
  }

  isLoaded(sessionId: string): boolean {
    return this.loadedRide()?.sessionId === sessionId;
  }

  report(
    event: DiagnosticEventName,
    data?: DiagnosticData,
    ride: { sessionId: string | null; ownerId: string | null } = this.session,
  ): void {
    if (ride.ownerId) void recordDiagnostic(ride.ownerId, ride.sessionId, event, data);
  }

  /** Whole active seconds up to now, as far as GPS backs them. */
  shownSeconds(): number {
    const now = rideTime.now();
    return Math.floor(this.observed.bound(this.clock.activeSecAt(now), now));
  }

  /** Stores the clock, directly: for the moments from which a recovery must be able to go on. */
  async checkpointClock(sessionId: string): Promise<void> {
    const { elapsedSec, activeSince, revision } = this.clock.snapshot(rideTime.now());
    await checkpointSessionClock(sessionId, elapsedSec, activeSince, revision);
  }

  persistClock(ride: RideKey): void {
    const { elapsedSec, activeSince, revision } = this.clock.snapshot(rideTime.now());
    this.writes.start(ride, 'активного времени', () =>
      checkpointSessionClock(ride.sessionId, elapsedSec, activeSince, revision),
    );
  }

  /** The ride stands still from now on, on the screen and after a restart of the app. */
  freeze(ride: RideKey): void {
    pauseGpsHold(ride.sessionId);
    this.clock.freeze(rideTime.now());
    this.update({ isPaused: true, elapsed: this.shownSeconds() });
    this.persistClock(ride);
    this.startTicking();
  }

  /** Stops GPS of a paused ride without making anyone wait. */
  releaseGps(ride: RideKey, reason: string): void {
    const { gpsStarts } = this;
    this.writes.start(ride, `остановки GPS ${reason}`, async () => {
      if (gpsStarts === this.gpsStarts) await stopTracking(ride.sessionId);
    });
  }

  async startSmoother(): Promise<void> {
    this.smoother = new GpsSmoother(() => rideTime.now());
    await this.smoother.startBarometer();
  }

  startTicking(): void {
    this.endTicking ??= every(TICK_MS, this.onTick);
  }

  stopTicking(): void {
    this.endTicking?.();
    this.endTicking = null;
  }

  endSmoother(): void {
    this.smoother?.stop();
    this.smoother = null;
  }

  /** Makes the working state that of another ride. */
  beginRide(observed: ObservedTime): void {
    this.observed = observed;
    this.segmentStartPending = false;
    this.hasLatePoints = false;
    this.finishedAt = null;
  }

  /** Lets go of the ride in memory. What is stored stays. */
  unload(): void {
    this.stopTicking();
    this.endSmoother();
    this.update(INITIAL_SESSION);
  }
}
