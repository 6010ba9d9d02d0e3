import { create } from 'zustand';

import { INITIAL_SESSION, type SessionStore } from './sessionState';

export type * from './sessionState';

async function unavailable(): Promise<never> {
  throw new Error('Запись заезда ещё не готова');
}

export const useSessionStore = create<SessionStore>()((set, get) => ({
  ...INITIAL_SESSION,
  startSession: unavailable,
  pauseSession: () => {},
  resumeSession: async () => {},
  stopSession: async () => null,
  recoverSession: async () => false,
  reconcileAccount: async () => {},
  dismissRecoveryNotice: (sessionId) => {
    if (get().sessionId === sessionId) set({ recoveryNotice: false });
  },
  tick: () => {},
  reset: () => {},
}));

/**
 * Changes whenever a phase of the ride ends. Work for a ride takes `generation` first and drops
 * its result when that has changed or a finish runs.
 */
export function recordingLifecycle(): { generation: number; finishing: boolean } {
  return { generation: 0, finishing: false };
}

/** Resolves when everything recorded so far is stored; fails when something can't be. */
export async function flushRecordingPersistence(): Promise<void> {}
