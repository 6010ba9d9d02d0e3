import type { EventTarget } from '@/lib/db/eventTarget';
import type { SessionType } from '@/lib/db/localSession';
import { PERSONAL, type RecordingContext } from '@/lib/db/recordingContext';
import type { TrackPoint } from '@/lib/track/trackPoint';

/** What a recovery found, kept up to date while that ride goes on. */
export type RecoveryStatus = 'paused' | 'interrupted' | 'resumed';

/** The ride that is loaded in this run of the app. */
export interface SessionState {
  /** Null on rides that were never recovered. */
  recoveryStatus: RecoveryStatus | null;
  /** Whether the rider still has to be told about the recovery. */
  recoveryNotice: boolean;
  recordingContext: RecordingContext;
  /** Epoch ms; 0 before the first ride. */
  startedAt: number;
  /** A ride is loaded, running or paused. */
  isRecording: boolean;
  /** Also true while the ride finishes. */
  isPaused: boolean;
  /** Still names the ride after its finish. */
  sessionId: string | null;
  ownerId: string | null;
  motorcycleId: string | null;
  sessionType: SessionType;
  /** Every point taken, in order, good and poor alike. A new list with every change. */
  points: readonly TrackPoint[];
  /** km/h of the newest point; 0 when that point is too poor to tell. */
  currentSpeed: number;
  /** km/h. */
  maxSpeed: number;
  /** Metres. */
  distance: number;
  /** Whole active seconds, as shown. */
  elapsed: number;
  /** Metres; null before the first point. */
  gpsAccuracy: number | null;
  /** The phone has no room for what is recorded; it is stored as soon as there is some. */
  isStorageFull: boolean;
}

export interface StartOptions {
  /** False where no permission dialog may appear. */
  interactivePermissions?: boolean;
  type?: SessionType;
  /** Null for none; the primary motorcycle when absent. */
  motorcycleId?: string | null;
  recordingContext?: RecordingContext;
  initialEvent?: EventTarget;
}

export interface ResumeOptions {
  interactivePermissions?: boolean;
}

export interface SessionActions {
  /**
   * True once a ride of the rider records, be it a new one or an unfinished one that was found.
   * False when location was denied or another start or a finish runs. Fails with a message for
   * the rider.
   */
  startSession(options?: StartOptions): Promise<boolean>;
  pauseSession(): void;
  /** Never fails: a ride that can't go on stays paused, with the status "interrupted". */
  resumeSession(options?: ResumeOptions): Promise<void>;
  /** The finished ride's id, or null when there was nothing to finish. */
  stopSession(): Promise<string | null>;
  /** Loads the rider's unfinished ride, if there is one. True when a ride is loaded afterwards. */
  recoverSession(): Promise<boolean>;
  /** Unloads a ride that isn't this account's; it stays unfinished for its owner. */
  reconcileAccount(accountId: string | null): Promise<void>;
  dismissRecoveryNotice(sessionId: string): void;
  tick(): void;
  /** Forgets a finished ride; does nothing while a ride is loaded or starts. */
  reset(): void;
}

export type SessionStore = SessionState & SessionActions;

export const INITIAL_SESSION: SessionState = {
  recoveryStatus: null,
  recoveryNotice: false,
  recordingContext: PERSONAL,
  startedAt: 0,
  isRecording: false,
  isPaused: false,
  sessionId: null,
  ownerId: null,
  motorcycleId: null,
  sessionType: 'free',
  points: [],
  currentSpeed: 0,
  maxSpeed: 0,
  distance: 0,
  elapsed: 0,
  gpsAccuracy: null,
  isStorageFull: false,
};
