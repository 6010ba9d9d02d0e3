import { captureAccount } from '@/lib/account/accountGuard';
import { rideRPC } from '@/lib/account/rideRpc';
import { failureText } from '@/lib/backend/failureText';
import { isRecord } from '@/lib/backend/record';
import { MOST_CLUB_PEOPLE, type ClubPerson } from '@/lib/clubs/clubPeople';
import { mutateRideData, readRideData } from '@/lib/db/rideData';
import { readableOf } from '@/lib/diagnostics/readableOf';
import { randomUuid } from '@/lib/platform/crypto';

import { parseGroup, useRecordingGroup, type RecordingGroup } from './groups';

/*
 * Invitations are stored with the ride before they are sent. After a time-out or a crash the same
 * ones go out again under the same id, so that nobody is invited twice.
 */

export interface RideInvitation {
  id: string;
  title: string;
  ownerName: string;
  expiresAt: string;
  status?: string;
}

export function parseRideInvitation(value: unknown): RideInvitation {
  if (!isRecord(value)) throw new Error('Приглашение недоступно.');
  const { id, title, ownerName, expiresAt } = value;
  if (![id, title, ownerName, expiresAt].every((field) => typeof field === 'string')) {
    throw new Error('Некорректное приглашение.');
  }
  return value as unknown as RideInvitation;
}

export function invitationCommand(
  action: string,
  payload: Record<string, unknown> = {},
): Promise<unknown> {
  return rideRPC('recording_invitations', { p_action: action, p_payload: payload });
}

/** Invitations that wait for this rider's answer. */
export async function incomingInvitations(): Promise<RideInvitation[]> {
  const answer = await invitationCommand('incoming');
  if (!Array.isArray(answer)) throw new Error('Некорректный список приглашений');
  return readableOf(parseRideInvitation)(answer);
}

interface Recipient {
  id: string;
  source: 'friend' | 'club';
  clubId?: string;
}

export interface InvitationDraft {
  action: 'create' | 'add';
  /** For "create" it becomes the id of the new group. */
  groupId: string;
  commandId: string;
  recipients: Recipient[];
  /** As the picker gave them, to choose them again. */
  people: ClubPerson[];
}

const KIND = 'invitations';

export function pendingRideInvitations(
  ownerId: string,
  rideId: string,
): Promise<InvitationDraft | null> {
  return readRideData<InvitationDraft>(ownerId, rideId, KIND);
}

/** Deletes the ride's draft when the test holds for it. */
export async function settleInvitations(
  ownerId: string,
  rideId: string,
  isSettled: (draft: InvitationDraft) => boolean,
): Promise<void> {
  await mutateRideData<InvitationDraft>(ownerId, rideId, KIND, (draft) =>
    draft && isSettled(draft) ? null : draft,
  );
}

function recipientsOf(people: readonly ClubPerson[]): Recipient[] {
  const recipients = new Map(
    people.map(({ id, club_id: clubId }): [string, Recipient] => [
      id,
      clubId ? { id, source: 'club', clubId } : { id, source: 'friend' },
    ]),
  );
  return [...recipients.values()].sort((a, b) => a.id.localeCompare(b.id));
}

/**
 * Whether nothing is left to send again: the ride has found a group without the one that was to be
 * made, or the answer was lost, but the group shows that the invitations got through.
 */
function isSettled({ action, groupId, recipients }: InvitationDraft, rideGroup: string | null) {
  if (action === 'create') return rideGroup !== null;
  const { group } = useRecordingGroup.getState();
  if (group?.id !== groupId) return false;
  const known = new Set([...group.members, ...(group.invitations ?? [])].map(({ id }) => id));
  return recipients.every(({ id }) => known.has(id));
}

const isFinal = (error: unknown) =>
  failureText(
    error,
    [
      [
        ['recipient_unavailable', 'invalid_recipients', 'rate_limited', 'group_unavailable'],
        'final',
      ],
    ],
    null,
  ) !== null;

const sending = new Set<string>();

/** Invites people to the ride's group, or to a new one, and answers that group. */
export async function inviteToRide(
  rideId: string,
  groupId: string | null,
  people: readonly ClubPerson[],
): Promise<RecordingGroup> {
  const account = captureAccount();
  const { accountId } = account;
  const key = `${accountId}:${rideId}`;
  if (sending.has(key)) throw new Error('Приглашение уже отправляется.');
  sending.add(key);
  try {
    const recipients = recipientsOf(people);
    if (recipients.length === 0 || recipients.length > MOST_CLUB_PEOPLE) {
      throw new Error('Выберите от 1 до 100 участников.');
    }
    const draft = await mutateRideData<InvitationDraft>(accountId, rideId, KIND, (stored) => {
      account.assertCurrent();
      const isSame =
        stored !== null &&
        JSON.stringify(stored.recipients) === JSON.stringify(recipients) &&
        (!groupId || stored.groupId === groupId);
      if (isSame) return stored;
      if (stored && !isSettled(stored, groupId)) throw new Error('pending_command');
      return {
        action: groupId ? 'add' : 'create',
        groupId: groupId ?? randomUuid(),
        commandId: randomUuid(),
        recipients,
        people: [...people],
      };
    });
    account.assertCurrent();
    if (!draft) throw account.refused();
    const isThis = ({ commandId }: InvitationDraft) => commandId === draft.commandId;

    let answer: unknown;
    try {
      answer = await invitationCommand(draft.action, { ...draft });
    } catch (error) {
      if (isFinal(error)) await settleInvitations(accountId, rideId, isThis);
      throw error;
    }
    if (!isRecord(answer) || !('group' in answer)) {
      throw new Error('Некорректный ответ приглашения.');
    }
    const group = parseGroup(answer.group);
    // That of a new group stays until the ride is bound to it.
    if (draft.action === 'add') await settleInvitations(accountId, rideId, isThis);
    account.assertCurrent();
    return group;
  } finally {
    sending.delete(key);
  }
}
