/*
 * Restores the binding of the running ride in steps: the stored record or a group id derived from
 * the recording context, then the outcome of an unfinished activation, then a snapshot of the
 * group to show. Calls for the same rider and ride share one running load. Checks after the waits
 * keep a late answer from showing up in the stores once the ride, the account or the binding
 * generation has changed.
 */
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { useSessionStore } from '@/lib/stores/sessionStore';

import {
  captureRide,
  dropPending,
  parseActive,
  readBinding,
  readJoining,
  storeBinding,
  withoutPending,
} from './bindingRecord';
import { groupCommand, isGroupGone } from './groupCommand';
import { parseGroup, useRecordingGroup } from './groups';
import { findOwnCall } from './ownCall';
import {
  bindingGeneration,
  legacyGroupId,
  useRideBinding,
  type PendingActivation,
  type RideBinding,
} from './rideBinding';
import { rideError } from './rideError';
import { invitationCommand } from './rideInvitations';

/* Finds out which group the ride belongs to, also after the app was killed while it was joining. */

/** Asks whether an activation that was cut off has reached the server. */
async function settlePending(
  binding: RideBinding & { pending: PendingActivation },
  isCurrent: () => boolean,
): Promise<RideBinding> {
  const { commandId, groupId } = binding.pending;
  const receipt = await invitationCommand('receipt', { commandId });
  if (!isCurrent()) return binding;
  // No receipt leaves two cases. If the group is gone, the activation can't succeed any more and
  // is dropped; otherwise it stays pending, and the rider is asked to repeat it.
  if (receipt === null) {
    if (await isGroupGone(groupId)) {
      await dropPending(binding.ownerId, binding.sessionId, groupId);
      return withoutPending(binding);
    }
    if (!isCurrent()) return binding;
    useRideBinding.setState({ error: 'Подключение не подтверждено. Повторите его в участниках.' });
    return binding;
  }
  const active = parseActive(receipt);
  // Thrown before anything is stored, so the pending activation is kept and the rider gets an
  // error.
  if (active.groupId !== groupId) throw new Error('group_conflict');
  // The confirmed fields come last to override the old ones, and storage has them before the store
  // shows them.
  const settled = { ...withoutPending(binding), ...active };
  await storeBinding(settled);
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
    const join = await readJoining(ownerId, sessionId);
    if (join && isCurrent()) useRideBinding.setState({ pendingInvitation: join.groupId });
    const stored = await readBinding(ownerId, sessionId);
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
    // Set before the server is asked, so without a connection the ride still has its stored
    // binding.
    useRideBinding.setState({ binding, hydrated: true });
    if (binding.pending) {
      binding = await settlePending({ ...binding, pending: binding.pending }, isCurrent);
      if (!isCurrent()) return;
      useRideBinding.setState({ binding });
    }
    await showGroup(binding.groupId, isCurrent);
  } catch (error) {
    // A failed read of storage also ends as hydrated, with the error to show.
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
  // `finally` runs its callback asynchronously, so the entry is deleted only after the line below
  // has set it. A later call then loads afresh.
  const load = loadBinding(captureRide()).finally(() => loads.delete(key));
  loads.set(key, load);
  return load;
}

/** A push may have led to another group: afterwards the rider's own one comes back. */
export async function returnToBoundGroup(): Promise<void> {
  const { binding } = useRideBinding.getState();
  const { group } = useRecordingGroup.getState();
  // With no bound group there is nothing to return to; if a group is on show, the rider's own open
  // call is looked for instead.
  if (!binding?.groupId) {
    if (group) await findOwnCall().catch(() => undefined);
    return;
  }
  if (binding.groupId === group?.id) return;
  // A binding that changes during the request makes its snapshot void. A failed request leaves the
  // group on show as it is.
  const generation = bindingGeneration();
  await showGroup(binding.groupId, () => bindingGeneration() === generation).catch(() => undefined);
}
