import { useEffect } from 'react';

import { useSocialAuthIdentity } from '@/lib/account/identity';
import { hydrateRideBinding } from '@/lib/recording/bindRide';
import { startRecordingRuntime } from '@/lib/recording/recordingRuntime';
import { resetRideBinding } from '@/lib/recording/rideBinding';
import { useSessionStore } from '@/lib/stores/sessionStore';

/** Keeps the ride's notification and its group current for as long as the app runs. */
export function RecordingRuntime() {
  const accountId = useSocialAuthIdentity() ?? null;
  const sessionId = useSessionStore((state) => state.sessionId);
  useEffect(() => {
    resetRideBinding();
    if (sessionId) void hydrateRideBinding();
  }, [accountId, sessionId]);
  useEffect(() => startRecordingRuntime(accountId), [accountId]);
  return null;
}
