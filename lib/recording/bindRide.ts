import { captureAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { rideRPC } from '@/lib/account/rideRpc';
import { hasCode } from '@/lib/backend/failureText';
import { randomUuid } from '@/lib/platform/crypto';
import { useSessionStore } from '@/lib/stores/sessionStore';

import {
  captureRide,
  changedRide,
  dropJoining,
  dropPending,
  parseActive,
  readBinding,
  storeBinding,
  storeJoining,
} from './bindingRecord';
import { groupCommand, isGroupGone } from './groupCommand';
import { parseGroup, useRecordingGroup, type RecordingGroup } from './groups';
import { setGroupSharing, stopGroupSharing } from './groupSharing';
import {
  beginBindingWork,
  bindingGeneration,
  useRideBinding,
  type GroupActivation,
  type PendingActivation,
} from './rideBinding';
import { findOwnCall } from './ownCall';
import { rideError } from './rideError';
import {
  invitationCommand,
  parseRideInvitation,
  settleInvitations,
  type RideInvitation,
} from './rideInvitations';
import { isSharingLocally, sharingMarker } from './sharingMarker';

/*
 * A ride moves to a group in two phases. First the decision is stored on the phone, then the server
 * is told; whatever is cut off in between is found again and finished or repeated as it was.
 */

/** After these the server has not moved the rider, and never will by this command. */
const REFUSALS = ['group_conflict', 'group_unavailable', 'open_sos'];

type Ride = ReturnType<typeof captureRide>;

async function activation(
  action: 'state' | 'activate',
  command?: PendingActivation,
): Promise<GroupActivation> {
  const parameters = { p_action: action, p_payload: command ?? {} };
  return parseActive(await rideRPC('recording_activate_group', parameters));
}

/** The first phase: what the server will be told is on the phone before anything changes. */
async function decide(
  { ownerId, sessionId }: Ride,
  groupId: string,
  assertCurrent: () => void,
): Promise<PendingActivation> {
  const stored = await readBinding(ownerId, sessionId);
  if (stored?.pending?.groupId === groupId) return stored.pending;
  if (stored?.pending && !(await isGroupGone(stored.pending.groupId))) {
    throw new Error('pending_command');
  }
  const { groupId: previous, revision } = await activation('state');
  assertCurrent();
  const pending = {
    commandId: randomUuid(),
    groupId,
    expectedPreviousGroupId: previous,
    expectedRevision: revision,
  };
  const generation = bindingGeneration();
  const boundTo = stored?.groupId ?? null;
  await storeBinding({ ownerId, sessionId, groupId: boundTo, revision, generation, pending });
  return pending;
}

/** The second phase. */
async function activate(pending: PendingActivation): Promise<GroupActivation> {
  const active = await activation('activate', pending);
  const confirmed = await activation('state');
  if (confirmed.groupId !== active.groupId || confirmed.revision !== active.revision) {
    throw new Error('group_conflict');
  }
  return active;
}

/** Binds the running ride to this group and shows the rider to its members. */
export async function attachRideGroup(group: RecordingGroup): Promise<void> {
  if (useRideBinding.getState().busy) throw new Error('Подключение уже выполняется.');
  const ride = captureRide();
  const { ownerId, sessionId } = ride;
  const generation = beginBindingWork();
  const isLatest = () => bindingGeneration() === generation;
  const isCurrent = () => isLatest() && ride.isCurrent();
  const assertCurrent = () => {
    if (!isCurrent()) throw changedRide();
  };
  const sharedBefore = sharingMarker();
  useRideBinding.setState({ busy: true, error: '' });

  try {
    const pending = await decide(ride, group.id, assertCurrent);
    assertCurrent();
    await stopGroupSharing().catch(() => undefined);
    assertCurrent();
    const binding = { ownerId, sessionId, ...(await activate(pending)), generation };
    await storeBinding(binding);
    assertCurrent();
    useRideBinding.setState({ binding, hydrated: true });
    useRecordingGroup.getState().setGroup(group);
    await setGroupSharing(group.id, true);
    if (!isCurrent()) {
      await stopGroupSharing().catch(() => undefined);
      throw changedRide();
    }
    await settleInvitations(ownerId, sessionId, ({ groupId }) => groupId === group.id);
  } catch (error) {
    if (isCurrent()) {
      useRideBinding.setState({ error: rideError(error) });
      if (REFUSALS.some((code) => hasCode(error, code))) {
        await dropPending(ownerId, sessionId, group.id);
        // The ride stays where it was, and so must the rider on the map of that group.
        if (sharedBefore && !isSharingLocally()) {
          await setGroupSharing(sharedBefore.groupId, true).catch(() => undefined);
        }
        if (hasCode(error, 'open_sos')) await findOwnCall().catch(() => undefined);
      }
    }
    throw error;
  } finally {
    if (isLatest()) useRideBinding.setState({ busy: false });
  }
}

/** Leaves the current group, or closes it for all. */
export async function leaveRideGroup(close = false): Promise<void> {
  if (useRideBinding.getState().busy) throw new Error('Подключение уже выполняется.');
  const { group } = useRecordingGroup.getState();
  if (!group || !getSocialAuthIdentity()) return;
  const account = captureAccount();
  const { binding } = useRideBinding.getState();
  const generation = beginBindingWork();
  const isCurrent = () => account.isCurrent() && bindingGeneration() === generation;
  useRideBinding.setState({ busy: true });
  try {
    await groupCommand(close ? 'close' : 'leave', { groupId: group.id });
    if (!isCurrent()) return;
    if (binding?.ownerId === account.accountId) {
      const left = { ...binding, groupId: null, generation };
      await storeBinding(left);
      if (!isCurrent()) return;
      useRideBinding.setState({ binding: left });
    }
    useRecordingGroup.setState({ group: null });
  } finally {
    if (bindingGeneration() === generation) useRideBinding.setState({ busy: false });
  }
}

async function forgetJoining(ownerId: string, sessionId: string, groupId: string): Promise<void> {
  await dropJoining(ownerId, sessionId, groupId);
  const { sessionId: loadedId } = useSessionStore.getState();
  if (
    getSocialAuthIdentity() === ownerId &&
    loadedId === sessionId &&
    useRideBinding.getState().pendingInvitation === groupId
  ) {
    useRideBinding.setState({ pendingInvitation: null, error: '' });
  }
}

/** Ends a joining of the running ride when the server says that there is nothing left to join. */
async function forgetGone(error: unknown, groupId: string): Promise<void> {
  const isGone = ['invitation_unavailable', 'group_unavailable'].some((c) => hasCode(error, c));
  const { sessionId, ownerId } = useSessionStore.getState();
  if (!isGone || !sessionId || !ownerId || ownerId !== getSocialAuthIdentity()) return;
  await dropPending(ownerId, sessionId, groupId);
  await forgetJoining(ownerId, sessionId, groupId);
}

/** What the rider is invited to. */
export async function previewRideInvitation(groupId: string): Promise<RideInvitation> {
  try {
    return parseRideInvitation(await invitationCommand('preview', { groupId }));
  } catch (error) {
    await forgetGone(error, groupId);
    throw error;
  }
}

/** Accepts an invitation and binds the running ride to its group. */
export async function joinRideInvitation(groupId: string): Promise<void> {
  const { account, ownerId, sessionId, isCurrent } = captureRide();
  await storeJoining(ownerId, sessionId, groupId);
  account.assertCurrent();
  useRideBinding.setState({ pendingInvitation: groupId });
  try {
    const group = parseGroup(await invitationCommand('accept', { groupId }));
    if (!isCurrent()) throw changedRide();
    await attachRideGroup(group);
  } catch (error) {
    await forgetGone(error, groupId);
    throw error;
  }
  await forgetJoining(ownerId, sessionId, groupId);
}

/** Says no, and ends a joining of the running ride that had begun. */
export async function declineRideInvitation(groupId: string): Promise<void> {
  const { accountId } = captureAccount();
  await invitationCommand('decline', { groupId });
  const { sessionId, ownerId } = useSessionStore.getState();
  if (sessionId && ownerId === accountId) await forgetJoining(accountId, sessionId, groupId);
}
