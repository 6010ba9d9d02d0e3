import { create } from 'zustand';

import { reconcileAccount } from './accountSwitch';
import { finishRide } from './finishRide';
import { pauseRide, resumeRide } from './pauseRide';
import { RecordingEngine } from './recordingEngine';
import { recoverUnlessStarting } from './recoverRide';
import { tick } from './ridePoints';
import { INITIAL_SESSION, type SessionStore } from './sessionState';
import { startRide } from './startRide';

export type * from './sessionState';

/** The ride that is being recorded, one at a time, and what can be done with it. */
export const useSessionStore = create<SessionStore>()(() => ({
  ...INITIAL_SESSION,
  startSession: (options) => startRide(engine, options),
  pauseSession: () => pauseRide(engine),
  resumeSession: (options) => resumeRide(engine, options),
  stopSession: () => finishRide(engine),
  recoverSession: () => recoverUnlessStarting(engine),
  reconcileAccount: (accountId) => reconcileAccount(engine, accountId),
  dismissRecoveryNotice: (sessionId) => {
    if (engine.session.sessionId === sessionId) engine.update({ recoveryNotice: false });
  },
  tick: () => tick(engine),
  reset: () => {
    if (!engine.session.isRecording && !engine.starting.isRunning) engine.unload();
  },
}));

const engine: RecordingEngine = new RecordingEngine(useSessionStore, () => tick(engine));

/**
 * Changes whenever a phase of the ride ends. Work for a ride takes `generation` first and drops
 * its result when that has changed or a finish runs.
 */
export function recordingLifecycle(): { generation: number; finishing: boolean } {
  return { generation: engine.generation, finishing: engine.finishing.isRunning };
}

/** Resolves when everything recorded so far is stored; fails when something can't be. */
export async function flushRecordingPersistence(): Promise<void> {
  const { sessionId } = engine.session;
  if (sessionId) await engine.writes.retry(sessionId);
}
