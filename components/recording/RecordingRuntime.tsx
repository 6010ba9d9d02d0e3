import { useEffect } from 'react';

import { useSocialAuthIdentity } from '@/lib/account/identity';
import { startRecordingRuntime } from '@/lib/recording/recordingRuntime';
import { resetRideBinding } from '@/lib/recording/rideBinding';
import { useSessionStore } from '@/lib/stores/sessionStore';

/** Only who rides needs this part of the app. */
async function loadBinding(): Promise<void> {
  const { hydrateRideBinding } = await import('@/lib/recording/loadBinding');
  await hydrateRideBinding();
}

/** Keeps the ride's notification and its group current for as long as the app runs. */
export function RecordingRuntime() {
  const accountId = useSocialAuthIdentity() ?? null;
  const sessionId = useSessionStore((state) => state.sessionId);
  useEffect(() => {
    resetRideBinding();
    if (sessionId) void loadBinding().catch(() => undefined);
  }, [accountId, sessionId]);
  useEffect(() => startRecordingRuntime(accountId), [accountId]);
  return null;
}
