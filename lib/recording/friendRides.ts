import { whileAccount } from '@/lib/account/accountGuard';
import { callBackend } from '@/lib/account/callBackend';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { hasCode } from '@/lib/backend/failureText';
import { readableOf } from '@/lib/diagnostics/readableOf';
import { randomUuid } from '@/lib/platform/crypto';
import { keyValue } from '@/lib/platform/keyValue';
import { listConnections } from '@/lib/social/connections';

import { captureRider } from './groupCommand';
import { parseGroup, type RecordingGroup } from './groups';
import { parseRideInvitation, type RideInvitation } from './rideInvitations';

/*
 * A group with friends that is agreed on before anybody rides. As with the invitations of a running
 * ride, the wish is stored before it is sent, and goes out again as it was.
 */

interface FriendRideDraft {
  commandId: string;
  /** Accounts, in order. */
  friends: string[];
}

const draftKey = (accountId: string) => `recording-friends-draft:${accountId}`;

async function readDraft(accountId: string): Promise<FriendRideDraft | null> {
  const stored = await keyValue.getItem(draftKey(accountId));
  return stored ? (JSON.parse(stored) as FriendRideDraft) : null;
}

/** After these the server has made no group, and never will by this command. */
const REFUSALS = ['friends_only', 'invalid_friends', 'rate_limited', 'group_unavailable'];

export async function friendRideCommand(
  action: string,
  payload: Record<string, unknown> = {},
): Promise<unknown> {
  const { accountId: owner, refused } = captureRider();
  const args = { p_action: action, p_payload: payload, p_expected_owner: owner };
  return callBackend('recording_friends', args, (data) => data, {
    owner,
    refusal: refused().message,
  });
}

/** Friends who wait for this rider's answer. */
export async function incomingRideInvitations(): Promise<RideInvitation[]> {
  const answer = await friendRideCommand('incoming');
  if (!Array.isArray(answer)) throw new Error('Не удалось загрузить приглашения.');
  return readableOf(parseRideInvitation)(answer);
}

/** Whom the rider has asked without having heard that it worked; null when nothing is open. */
export async function pendingFriendRide(): Promise<{ id: string; name: string }[] | null> {
  const accountId = getSocialAuthIdentity();
  if (!accountId) return null;
  const isCurrent = whileAccount(accountId);
  const draft = await readDraft(accountId);
  if (!draft) return null;
  const connections = await listConnections().catch(() => []);
  if (!isCurrent()) return null;
  return draft.friends.map((id) => ({
    id,
    name: connections.find(({ peer }) => peer === id)?.name ?? 'Райдер',
  }));
}

let isCreating = false;

/** Asks friends to ride along and answers the new group; its draft stays until it is completed. */
export async function createFriendRide(friendIds: readonly string[]): Promise<RecordingGroup> {
  if (isCreating) throw new Error('Заезд уже создаётся.');
  isCreating = true;
  try {
    const account = captureRider();
    const friends = [...new Set(friendIds)].sort();
    if (friends.length === 0) throw new Error('Выберите друзей.');
    const stored = await readDraft(account.accountId);
    if (stored && JSON.stringify(stored.friends) !== JSON.stringify(friends)) {
      throw new Error(
        'Предыдущее приглашение могло отправиться. Верните прежний выбор друзей и повторите запуск.',
      );
    }
    const draft = { commandId: stored?.commandId ?? randomUuid(), friends };
    account.assertCurrent();
    await keyValue.setItem(draftKey(account.accountId), JSON.stringify(draft));
    account.assertCurrent();
    try {
      return parseGroup(await friendRideCommand('create', draft));
    } catch (error) {
      if (REFUSALS.some((code) => hasCode(error, code))) {
        await keyValue.removeItem(draftKey(account.accountId));
      }
      throw error;
    }
  } finally {
    isCreating = false;
  }
}

/** The ride of this command has begun: the next choice of friends is a new one. */
export async function completeFriendRideDraft(owner: string, commandId: string): Promise<void> {
  const draft = await readDraft(owner);
  if (draft?.commandId === commandId) await keyValue.removeItem(draftKey(owner));
}
