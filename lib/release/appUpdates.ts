/*
 * Wires the update controller to the app: the installation, the release table, the key-value
 * storage, the link opener, the ride state and the clock. The one controller made here is shared
 * by all its users, and components follow its store through the hook.
 */
import { useStore } from 'zustand';

import { supabase } from '@/lib/backend/client';
import { keyValue } from '@/lib/platform/keyValue';
import { openUrl } from '@/lib/platform/links';
import { getInstallation } from '@/lib/platform/release';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { serverTime } from '@/lib/time/serverTime';

import { parseInstallation, type ReleaseChannel } from './release';
import { createUpdateController, type UpdateState } from './updateController';

/** Works without an account: the versions are for everybody. */
async function readRelease(channel: ReleaseChannel, signal: AbortSignal): Promise<unknown> {
  const { data, error } = await supabase
    .from('mobile_app_releases')
    .select('channel,version,build,url,enabled,expires_at,revision')
    .eq('channel', channel)
    .abortSignal(signal)
    .maybeSingle();
  // Thrown so that a failed request stays distinct from a channel without a row, for which the
  // data is null.
  if (error) throw error;
  return data;
}

export const appUpdates = createUpdateController({
  // The raw description is judged anew at each call; null means a copy that isn't updated.
  installation: async () => parseInstallation(await getInstallation()),
  read: readRelease,
  get: (key) => keyValue.getItem(key),
  set: (key, value) => keyValue.setItem(key, value),
  open: openUrl,
  // Read at the moment of the call, so a ride begun after start-up counts.
  recording: () => useSessionStore.getState().isRecording,
  now: serverTime,
});

export function useAppUpdates(): UpdateState {
  return useStore(appUpdates.store);
}
