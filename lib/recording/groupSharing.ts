import { whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { hasCode } from '@/lib/backend/failureText';
import { steadyTime } from '@/lib/platform/clock';
import { measuredAt } from '@/lib/time/fixTime';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { listenToRides } from '@/lib/tracking/rideListener';
import { rideTime } from '@/lib/tracking/rideTime';

import {
  callGroup,
  captureRider,
  clearUnavailableGroup,
  groupCommand,
  writeSharing,
  type GroupPayload,
} from './groupCommand';
import {
  isCurrentGroup,
  isGroupLost,
  ownMember,
  parseGroup,
  renewGroup,
  useRecordingGroup,
} from './groups';
import { pendingHides, removePendingHide } from './pendingHides';
import { useRideBinding } from './rideBinding';
import { isSharingLocally, markSharing, sharingSerial } from './sharingMarker';

/* The rider's position on the maps of the group. */

const SPACING_MS = 5000;
const OLDEST_MS = 30_000;
const TIMEOUT_MS = 10_000;
const NOT_SENT = 'Не удалось передать геопозицию участникам. Повторим при следующем GPS-обновлении';

let sending: { startedAt: number; ended: Promise<void> } | null = null;
/** The newest position that the server has, and in which turn of sharing it got there. */
let accepted = { serial: -1, at: 0 };

/** Whether this rider's position still goes to the group that is current now. */
function whileSharing(): (() => boolean) | null {
  const accountId = getSocialAuthIdentity();
  const groupId = useRecordingGroup.getState().group?.id;
  if (!accountId || !groupId || !isSharingLocally(groupId)) return null;
  const serial = sharingSerial();
  const isSameAccount = whileAccount(accountId);
  return () =>
    serial === sharingSerial() &&
    isSameAccount() &&
    isCurrentGroup(groupId) &&
    isSharingLocally(groupId);
}

/** With the screen off no timer ends a request that hangs: later positions don't wait for it. */
const isUnderWay = () => sending !== null && steadyTime() - sending.startedAt < TIMEOUT_MS;

async function send(point: TrackPoint, isCurrent: () => boolean): Promise<void> {
  const account = captureRider();
  const { id: groupId } = useRecordingGroup.getState().group!;
  const { binding } = useRideBinding.getState();
  const serial = sharingSerial();
  try {
    await callGroup(account, 'position', {
      groupId,
      ...(binding?.groupId === groupId && { groupRevision: binding.revision }),
      lat: point.lat,
      lng: point.lng,
      accuracy: point.accuracy,
      measuredAt: measuredAt(point.timestamp, rideTime.nowOfFixes()),
    });
    if (!isCurrent()) return;
    accepted = { serial, at: Math.max(accepted.at, point.timestamp) };
    if (useRecordingGroup.getState().error === NOT_SENT) useRecordingGroup.setState({ error: '' });
  } catch (error) {
    if (!isCurrent()) return;
    clearUnavailableGroup(error, groupId);
    // The rider has hidden by another phone, or ended a ride there.
    if (hasCode(error, 'sharing_off')) markSharing(null);
    if (isCurrent()) useRecordingGroup.setState({ error: NOT_SENT });
  }
}

/**
 * Offers a fix to the ride group of the recording; never fails. There is no queue: a position that
 * could not be sent is old news when the next one comes.
 */
export async function publishGroupPoint(point: TrackPoint): Promise<void> {
  const isCurrent = whileSharing();
  if (!isCurrent) return;
  while (sending && isUnderWay()) await sending.ended;
  if (!isCurrent() || !ownMember()?.sharing) return;

  // The first position after a change of sharing goes out at once.
  if (accepted.serial !== sharingSerial()) accepted = { serial: sharingSerial(), at: 0 };
  if (point.timestamp <= accepted.at + SPACING_MS) return;
  if (rideTime.nowOfFixes() - point.timestamp > OLDEST_MS) return;

  const attempt = { startedAt: steadyTime(), ended: send(point, isCurrent) };
  sending = attempt;
  await attempt.ended;
  if (sending === attempt) sending = null;
}

/** Hides the rider here at once; fails when the server couldn't be told, which is made up for. */
export async function stopGroupSharing(): Promise<void> {
  markSharing(null);
  accepted = { serial: -1, at: 0 };
  const { group } = useRecordingGroup.getState();
  if (!group) return;
  const ownId = getSocialAuthIdentity();
  const members = group.members.map((member) =>
    member.id === ownId ? { ...member, sharing: false } : member,
  );
  useRecordingGroup.setState({ group: { ...group, members } });
  await groupCommand('sharing', { groupId: group.id, enabled: false });
}

/**
 * Enters a group by the given command and, unless told otherwise, shows the rider there. Who has
 * turned to something else on the way is in the group, but hidden.
 */
export async function enterRecordingGroup(
  action: string,
  payload: GroupPayload,
  share = true,
  stillWanted = () => true,
): Promise<void> {
  const account = captureRider();
  const isCurrent = () => account.isCurrent() && stillWanted();
  const { setGroup } = useRecordingGroup.getState();
  await stopGroupSharing();
  if (!isCurrent()) return;
  const group = parseGroup(await groupCommand(action, payload));
  if (!isCurrent()) return;
  if (!share) {
    setGroup(group);
    return;
  }
  const { id: groupId } = group;
  const shown = await groupCommand('sharing', { groupId, enabled: true }).catch(
    (error: unknown) => {
      if (isCurrent()) setGroup(group);
      throw error;
    },
  );
  if (isCurrent()) setGroup(shown);
  else if (account.isCurrent()) await groupCommand('sharing', { groupId, enabled: false });
}

let isSwitching = false;
let retrying: Promise<void> | null = null;

export async function setGroupSharing(groupId: string, enabled: boolean): Promise<void> {
  if (isSwitching) return;
  isSwitching = true;
  try {
    const account = captureRider();
    await retrying?.catch(() => undefined);
    account.assertCurrent();
    renewGroup(await groupCommand('sharing', { groupId, enabled }));
  } finally {
    isSwitching = false;
  }
}

async function repeatHides(): Promise<void> {
  const account = captureRider();
  const serial = sharingSerial();
  const isCurrent = () => account.isCurrent() && serial === sharingSerial();
  for (const groupId of await pendingHides(account.accountId)) {
    if (!isCurrent()) return;
    if (isCurrentGroup(groupId)) useRecordingGroup.setState({ pendingHide: groupId });
    let answer: unknown = null;
    try {
      answer = await writeSharing(account, { groupId, enabled: false });
    } catch (error) {
      if (!isCurrent()) return;
      // A group that is gone shows nobody.
      if (!isGroupLost(error) || hasCode(error, 'account_changed')) continue;
    }
    if (!isCurrent()) return;
    await removePendingHide(account.accountId, groupId);
    if (!account.isCurrent()) return;
    if (useRecordingGroup.getState().pendingHide === groupId) {
      useRecordingGroup.setState({ pendingHide: null });
    }
    if (answer) renewGroup(answer);
  }
}

/** Sends again what the server hasn't confirmed: that it must hide this rider's position. */
export function retryPendingGroupHide(): Promise<void> {
  if (isSwitching || !getSocialAuthIdentity()) return Promise.resolve();
  retrying ??= repeatHides().finally(() => (retrying = null));
  return retrying;
}

listenToRides({
  onPoint: publishGroupPoint,
  needsPausedGps: () => isSharingLocally(),
  onFinish: stopGroupSharing,
});
