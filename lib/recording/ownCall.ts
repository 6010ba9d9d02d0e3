import { captureAccount } from '@/lib/account/accountGuard';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { readableOf } from '@/lib/diagnostics/readableOf';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { subscribeNetworkState } from '@/lib/platform/network';

import { groupCommand } from './groupCommand';
import { parseGroup, useRecordingGroup, type RecordingGroup } from './groups';
import { useRideBinding } from './rideBinding';

/*
 * A call for help never closes by itself. It outlives the ride, and the app may have been closed
 * meanwhile: its author has to find it again, since no other group takes the rider before.
 */

const hasOwnCall = (group: RecordingGroup | null, accountId: string | null | undefined) =>
  group?.incidents.some((call) => call.authorId === accountId && !call.closedAt) ?? false;

/** The group in which the rider still waits for help, be it that of the ride or of an earlier one. */
export function useOwnCall(): RecordingGroup | null {
  const accountId = useSocialAuthIdentity();
  return useRecordingGroup(({ group }) => (hasOwnCall(group, accountId) ? group : null));
}

/** Asks the server for an open call of this rider, and makes its group the current one. */
export async function findOwnCall(): Promise<void> {
  const account = captureAccount();
  const isKnown = () => hasOwnCall(useRecordingGroup.getState().group, account.accountId);
  if (isKnown()) return;
  const groups = readableOf(parseGroup)(await groupCommand('list'));
  const group = groups.find((one) => hasOwnCall(one, account.accountId));
  const isBound = !!useRideBinding.getState().binding?.groupId;
  if (group && account.isCurrent() && !isBound) useRecordingGroup.getState().setGroup(group);
}

/** Looks for an open call once in each run of the app, as soon as the server answers. */
export function startOwnCallSearch(accountId: string | null): () => void {
  if (!accountId) return () => undefined;
  let isDone = false;
  const search = () => {
    if (isDone) return;
    isDone = true;
    findOwnCall().catch(() => (isDone = false));
  };
  search();
  const stops = [subscribeAppActivity(search), subscribeNetworkState(search)];
  return () => {
    for (const stop of stops) stop();
  };
}
