import { captureAccount, whileAccount, type AccountGuard } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { rideRPC } from '@/lib/account/rideRpc';
import { hasCode } from '@/lib/backend/failureText';
import { takeTurns } from '@/lib/platform/turns';

import {
  isCurrentGroup,
  isGroupLost,
  ownMember,
  renewGroup,
  useRecordingGroup,
  type GroupActivity,
} from './groups';
import { addPendingHide, removePendingHide } from './pendingHides';
import { useRideBinding } from './rideBinding';
import { beginSharingChange, markSharing, sharingMarker } from './sharingMarker';

export type GroupPayload = { groupId?: string } & Record<string, unknown>;

/** An attempt that takes longer is repeated sooner by whoever waits than by the network. */
const TIMEOUT_MS = 10_000;

export function captureRider(): AccountGuard {
  if (!getSocialAuthIdentity()) throw new Error('Войдите в аккаунт.');
  return captureAccount(undefined, 'Аккаунт изменился.');
}

/** One request about a group, without what it means for this device. */
export function callGroup(
  account: AccountGuard,
  action: string,
  payload: GroupPayload,
): Promise<unknown> {
  const args = { p_action: action, p_payload: payload, p_expected_owner: account.accountId };
  return callBackend('recording_group', args, (data) => data, {
    owner: account.accountId,
    refusal: account.refused().message,
    timeoutMs: TIMEOUT_MS,
  });
}

const inTurn = takeTurns();

/** "On" and "off" never overtake each other. */
export function writeSharing(account: AccountGuard, payload: GroupPayload): Promise<unknown> {
  return inTurn(() => {
    account.assertCurrent();
    return callGroup(account, 'sharing', payload);
  });
}

/** Forgets a group that the server has closed to this rider; the ride isn't bound to it any more. */
export function clearUnavailableGroup(error: unknown, groupId: unknown): void {
  if (!isGroupLost(error)) return;
  const { binding } = useRideBinding.getState();
  if (binding && binding.groupId === groupId) {
    useRideBinding.setState({ binding: { ...binding, groupId: null } });
  }
  if (!isCurrentGroup(groupId)) return;
  markSharing(null);
  useRecordingGroup.setState({
    group: null,
    updatedAt: 0,
    error: 'Покатушка больше недоступна',
  });
}

/** What shows the rider carries the revision of the binding: by it an outdated phone is told. */
function withRevision(accountId: string, action: string, payload: GroupPayload): GroupPayload {
  if (action !== 'position' && !(action === 'sharing' && payload.enabled === true)) return payload;
  const { binding } = useRideBinding.getState();
  const isBound = binding?.ownerId === accountId && binding.groupId === payload.groupId;
  return isBound && binding.revision > 0
    ? { ...payload, groupRevision: binding.revision }
    : payload;
}

async function changeSharing(
  account: AccountGuard,
  action: string,
  payload: GroupPayload,
): Promise<unknown> {
  const { accountId } = account;
  const { groupId } = payload;
  const isSharing = action === 'sharing';
  const isOn = isSharing && payload.enabled === true;
  const isLatest = beginSharingChange();
  const before = sharingMarker();
  if (!isOn) markSharing(null);
  if (isSharing && !isOn && groupId) {
    useRecordingGroup.setState({ pendingHide: groupId });
    await addPendingHide(accountId, groupId);
    account.assertCurrent();
  }
  const answer = await (
    isSharing ? writeSharing(account, payload) : callGroup(account, action, payload)
  ).catch((error: unknown) => {
    // Who has called for help can't leave, and must not vanish from the map by trying to.
    if (isLatest() && hasCode(error, 'open_sos')) markSharing(before);
    throw error;
  });
  if (isSharing && groupId && isLatest()) {
    if (isOn) markSharing({ accountId, groupId });
    await removePendingHide(accountId, groupId);
    if (account.isCurrent()) useRecordingGroup.setState({ pendingHide: null });
  }
  account.assertCurrent();
  return answer;
}

/** Carries out an action of a ride group and answers what the server says. */
export async function groupCommand(action: string, payload: GroupPayload = {}): Promise<unknown> {
  const account = captureRider();
  const sent = withRevision(account.accountId, action, payload);
  try {
    return await (['sharing', 'leave', 'close'].includes(action)
      ? changeSharing(account, action, sent)
      : callGroup(account, action, sent));
  } catch (error) {
    if (account.isCurrent()) clearUnavailableGroup(error, payload.groupId);
    throw error;
  }
}

/** Whether the server has closed this group, for all or for this rider. */
export async function isGroupGone(groupId: string): Promise<boolean> {
  try {
    await groupCommand('snapshot', { groupId });
    return false;
  } catch (error) {
    if (hasCode(error, 'group_unavailable')) return true;
    throw error;
  }
}

/** Loads the current group anew. */
export async function refreshGroup(groupId: string): Promise<void> {
  renewGroup(await groupCommand('snapshot', { groupId }));
}

/** Tells the group that this rider is there and what the rider does, and hears of the others. */
export async function updateGroupPresence(groupId: string, activity: GroupActivity): Promise<void> {
  const accountId = getSocialAuthIdentity();
  if (!accountId) return;
  const isSameAccount = whileAccount(accountId);
  const isCurrent = () => isSameAccount() && isCurrentGroup(groupId);
  const marker = sharingMarker();
  let answer: unknown;
  try {
    const parameters = { p_group_id: groupId, p_activity: activity };
    answer = await rideRPC('recording_group_presence', parameters);
  } catch (error) {
    if (!isCurrent()) return;
    clearUnavailableGroup(error, groupId);
    useRecordingGroup.setState({ error: 'Не удалось обновить связь с участниками' });
    return;
  }
  if (!isCurrent()) return;
  renewGroup(answer);
  // Another phone of the rider may have hidden them: this one must not say that it shows them.
  if (marker?.groupId === groupId && marker === sharingMarker() && !ownMember()?.sharing) {
    markSharing(null);
  }
}
