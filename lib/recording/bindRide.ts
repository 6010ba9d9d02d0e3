import { captureAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { rideRPC } from '@/lib/account/rideRpc';
import { hasCode } from '@/lib/backend/failureText';
import { isRecord } from '@/lib/backend/record';
import { mutateRideData, readRideData } from '@/lib/db/rideData';
import { randomUuid } from '@/lib/platform/crypto';
import { recordingLifecycle, useSessionStore } from '@/lib/stores/sessionStore';

import { groupCommand } from './groupCommand';
import { parseGroup, useRecordingGroup, type RecordingGroup } from './groups';
import { setGroupSharing, stopGroupSharing } from './groupSharing';
import {
  beginBindingWork,
  bindingGeneration,
  legacyGroupId,
  useRideBinding,
  type GroupActivation,
  type PendingActivation,
  type RideBinding,
} from './rideBinding';
import { rideError } from './rideError';
import { isSharingLocally, sharingMarker } from './sharingMarker';
import { invitationCommand, settleInvitations } from './rideInvitations';

/*
 * A ride moves to a group in two phases. First the decision is stored on the phone, then the server
 * is told; whatever is cut off in between is found again and finished or repeated as it was.
 */

const KIND = 'binding';
const JOIN_KIND = 'join';
/** After these the server has not moved the rider, and never will by this command. */
const REFUSALS = ['group_conflict', 'group_unavailable', 'open_sos'];

const changedRide = () => new Error('session_changed');

export function parseActive(value: unknown): GroupActivation {
  const isActivation =
    isRecord(value) &&
    (value.groupId === null || typeof value.groupId === 'string') &&
    Number.isSafeInteger(value.revision) &&
    (value.revision as number) >= 0;
  if (!isActivation) throw new Error('Некорректный ответ компании.');
  return value as unknown as GroupActivation;
}

async function activation(
  action: 'state' | 'activate',
  command?: PendingActivation,
): Promise<GroupActivation> {
  const parameters = { p_action: action, p_payload: command ?? {} };
  return parseActive(await rideRPC('recording_activate_group', parameters));
}

/** The account's running ride, with a test for after each wait; fails when there is none. */
function captureRide() {
  const { isRecording, sessionId, ownerId } = useSessionStore.getState();
  if (
    !getSocialAuthIdentity() ||
    !isRecording ||
    !sessionId ||
    ownerId !== getSocialAuthIdentity()
  ) {
    throw changedRide();
  }
  const account = captureAccount();
  const { generation } = recordingLifecycle();
  const isCurrent = () => {
    const ride = useSessionStore.getState();
    const lifecycle = recordingLifecycle();
    return (
      account.isCurrent() &&
      ride.isRecording &&
      ride.sessionId === sessionId &&
      lifecycle.generation === generation &&
      !lifecycle.finishing
    );
  };
  return { account, ownerId: account.accountId, sessionId, isCurrent };
}

const store = (binding: RideBinding) =>
  mutateRideData<RideBinding>(binding.ownerId, binding.sessionId, KIND, () => binding);

function withoutPending({ pending: _, ...binding }: RideBinding): RideBinding {
  return binding;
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
    const stored = await readRideData<RideBinding>(ownerId, sessionId, KIND);
    let pending = stored?.pending;
    if (pending && pending.groupId !== group.id) throw new Error('pending_command');
    if (!pending) {
      const before = await activation('state');
      assertCurrent();
      pending = {
        commandId: randomUuid(),
        groupId: group.id,
        expectedPreviousGroupId: before.groupId,
        expectedRevision: before.revision,
      };
      const groupId = stored?.groupId ?? null;
      await store({ ownerId, sessionId, groupId, revision: before.revision, generation, pending });
    }
    assertCurrent();
    await stopGroupSharing().catch(() => undefined);
    assertCurrent();

    const active = await activation('activate', pending);
    const confirmed = await activation('state');
    if (confirmed.groupId !== active.groupId || confirmed.revision !== active.revision) {
      throw new Error('group_conflict');
    }
    const binding = { ownerId, sessionId, ...active, generation };
    await store(binding);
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
        await mutateRideData<RideBinding>(ownerId, sessionId, KIND, (known) =>
          known ? withoutPending(known) : null,
        );
        // The ride stays where it was, and so must the rider on the map of that group.
        if (sharedBefore && !isSharingLocally()) {
          await setGroupSharing(sharedBefore.groupId, true).catch(() => undefined);
        }
      }
    }
    throw error;
  } finally {
    if (isLatest()) useRideBinding.setState({ busy: false });
  }
}

/** Asks whether an activation that was cut off has reached the server. */
async function settlePending(
  binding: RideBinding & { pending: PendingActivation },
  isCurrent: () => boolean,
): Promise<RideBinding> {
  const { commandId, groupId } = binding.pending;
  const receipt = await invitationCommand('receipt', { commandId });
  if (!isCurrent()) return binding;
  if (receipt === null) {
    useRideBinding.setState({ error: 'Подключение не подтверждено. Повторите его в участниках.' });
    return binding;
  }
  const active = parseActive(receipt);
  if (active.groupId !== groupId) throw new Error('group_conflict');
  const settled = { ...withoutPending(binding), ...active };
  await store(settled);
  return settled;
}

async function loadBinding(ride: ReturnType<typeof captureRide>): Promise<void> {
  const { ownerId, sessionId } = ride;
  const generation = bindingGeneration();
  const isCurrent = () => {
    const { isRecording, sessionId: loadedId } = useSessionStore.getState();
    return (
      bindingGeneration() === generation &&
      ride.account.isCurrent() &&
      isRecording &&
      loadedId === sessionId
    );
  };
  try {
    const join = await readRideData<{ groupId: string }>(ownerId, sessionId, JOIN_KIND);
    if (join && isCurrent()) useRideBinding.setState({ pendingInvitation: join.groupId });
    const stored = await readRideData<RideBinding>(ownerId, sessionId, KIND);
    if (!isCurrent()) return;
    const { group } = useRecordingGroup.getState();
    const context = useSessionStore.getState().recordingContext;
    let binding = stored ?? {
      ownerId,
      sessionId,
      groupId: legacyGroupId(context, group ? [group] : []),
      revision: 0,
      generation: 0,
    };
    useRideBinding.setState({ binding, hydrated: true });
    if (binding.pending) {
      binding = await settlePending({ ...binding, pending: binding.pending }, isCurrent);
      if (!isCurrent()) return;
      useRideBinding.setState({ binding });
    }
    await showGroup(binding.groupId, isCurrent);
  } catch (error) {
    if (isCurrent()) useRideBinding.setState({ error: rideError(error), hydrated: true });
  }
}

async function showGroup(groupId: string | null, isCurrent: () => boolean): Promise<void> {
  if (!groupId) return;
  const group = parseGroup(await groupCommand('snapshot', { groupId }));
  if (isCurrent()) useRecordingGroup.getState().setGroup(group);
}

const loads = new Map<string, Promise<void>>();

/** Looks up the binding of the current ride; never fails. The rider stays hidden until they share. */
export async function hydrateRideBinding(): Promise<void> {
  const { isRecording, sessionId, ownerId } = useSessionStore.getState();
  if (!isRecording || !sessionId || !ownerId || ownerId !== getSocialAuthIdentity()) return;
  const key = `${ownerId}:${sessionId}`;
  const running = loads.get(key);
  if (running) return running;
  const load = loadBinding(captureRide()).finally(() => loads.delete(key));
  loads.set(key, load);
  return load;
}

/** A push may have led to another group: afterwards the ride's own one comes back. */
export async function returnToBoundGroup(): Promise<void> {
  const { binding } = useRideBinding.getState();
  if (!binding?.groupId || binding.groupId === useRecordingGroup.getState().group?.id) return;
  const generation = bindingGeneration();
  await showGroup(binding.groupId, () => bindingGeneration() === generation).catch(() => undefined);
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
      await store(left);
      if (!isCurrent()) return;
      useRideBinding.setState({ binding: left });
    }
    useRecordingGroup.setState({ group: null });
  } finally {
    if (bindingGeneration() === generation) useRideBinding.setState({ busy: false });
  }
}

async function forgetJoining(ownerId: string, sessionId: string, groupId: string): Promise<void> {
  await mutateRideData<{ groupId: string }>(ownerId, sessionId, JOIN_KIND, (join) =>
    join?.groupId === groupId ? null : join,
  );
  const { sessionId: loadedId } = useSessionStore.getState();
  if (
    getSocialAuthIdentity() === ownerId &&
    loadedId === sessionId &&
    useRideBinding.getState().pendingInvitation === groupId
  ) {
    useRideBinding.setState({ pendingInvitation: null });
  }
}

/** Accepts an invitation and binds the running ride to its group. */
export async function joinRideInvitation(groupId: string): Promise<void> {
  const { account, ownerId, sessionId, isCurrent } = captureRide();
  await mutateRideData(ownerId, sessionId, JOIN_KIND, () => ({ groupId }));
  account.assertCurrent();
  useRideBinding.setState({ pendingInvitation: groupId });
  try {
    const group = parseGroup(await invitationCommand('accept', { groupId }));
    if (!isCurrent()) throw changedRide();
    await attachRideGroup(group);
  } catch (error) {
    const isGone = ['invitation_unavailable', 'group_unavailable'].some((c) => hasCode(error, c));
    if (isGone) await forgetJoining(ownerId, sessionId, groupId);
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
