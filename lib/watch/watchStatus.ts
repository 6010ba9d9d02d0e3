import { useAccountState } from '@/lib/account/accountState';
import { getSocialAuthEpoch, getSocialAuthIdentity } from '@/lib/account/identity';
import { hasRideAccess } from '@/lib/account/rideAccess';
import { WATCH_PROTOCOL } from '@/lib/heartRate/heartBatch';
import { wallTime } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { useRecordingGps } from '@/lib/tracking/recordingGps';

import type { WatchStatus } from './watchProtocol';

/** The account that the watch may act for; empty until all of it is known. */
function currentOwner(): string {
  const identity = getSocialAuthIdentity();
  const { initialized, loading, userId, profile } = useAccountState.getState();
  if (!identity || !initialized || loading || !hasRideAccess(identity)) return '';
  return userId === identity && profile?.id === identity ? identity : '';
}

function currentRide(ownerId: string) {
  const session = useSessionStore.getState();
  if (!ownerId || session.ownerId !== ownerId || !session.isRecording || !session.sessionId) {
    return { sessionId: '', phase: 'idle', elapsed: 0, distance: 0, gps: 'stopped' } as const;
  }
  const { sessionId, isPaused, elapsed, distance } = session;
  const phase = isPaused ? 'paused' : 'recording';
  const gps = useRecordingGps.getState().background;
  return { sessionId, phase, elapsed, distance, gps } as const;
}

/** Tells how things are. Each change of the account makes what the watch holds worthless. */
export function createWatchStatus(): () => WatchStatus {
  let holder = '';
  let token = '';
  return () => {
    const ownerId = currentOwner();
    const next = `${ownerId}:${getSocialAuthEpoch()}`;
    if (next !== holder) {
      holder = next;
      token = ownerId ? randomUuid() : '';
    }
    const ride = currentRide(ownerId);
    return { version: WATCH_PROTOCOL, token, ownerId, ...ride, updatedAt: wallTime() };
  };
}
