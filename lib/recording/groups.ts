import { create } from 'zustand';

import { getSocialAuthIdentity, subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { hasCode } from '@/lib/backend/failureText';
import { isRecord } from '@/lib/backend/record';
import { wallTime } from '@/lib/platform/clock';

/* Riders who record together, as the server last told. */

export type GroupActivity = 'ready' | 'recording' | 'paused' | 'finished';

export interface GroupMember {
  /** The account. */
  id: string;
  name: string;
  /** Whether the group may see this member's position. */
  sharing: boolean;
  lat?: number | null;
  lng?: number | null;
  /** Of the position, as ISO-8601 text. */
  measuredAt?: string | null;
  lastSeenAt?: string | null;
  activity?: GroupActivity | null;
}

/** A call for help. */
export interface GroupIncident {
  id: string;
  authorId: string;
  /** Accounts of the members who come to help. */
  responders: string[];
  /** Absent while help is still needed. */
  closedAt?: string;
  lat?: number;
  lng?: number;
  measuredAt?: string;
}

export interface GroupInvitation {
  /** The account of whoever is invited. */
  id: string;
  name: string;
  status: 'pending' | 'accepted' | 'declined' | 'expired';
}

export interface RecordingGroup {
  id: string;
  ownerId: string;
  title: string;
  eventId?: string | null;
  members: GroupMember[];
  incidents: GroupIncident[];
  invitations?: GroupInvitation[];
}

const STATUSES: readonly unknown[] = ['pending', 'accepted', 'declined', 'expired'];
const isText = (value: unknown): value is string => typeof value === 'string';

function isListOf(value: unknown, isItem: (item: Record<string, unknown>) => boolean): boolean {
  return Array.isArray(value) && value.every((item) => isRecord(item) && isItem(item));
}

/** Fails with the rider's text for anything that isn't a group. */
export function parseGroup(value: unknown): RecordingGroup {
  if (!isRecord(value)) throw new Error('Группа недоступна.');
  const { id, ownerId, title, members, incidents, invitations = [] } = value;
  const isGroup =
    [id, ownerId, title].every(isText) &&
    isListOf(
      members,
      (one) => isText(one.id) && isText(one.name) && typeof one.sharing === 'boolean',
    ) &&
    isListOf(
      incidents,
      (one) => isText(one.id) && isText(one.authorId) && Array.isArray(one.responders),
    ) &&
    isListOf(
      invitations,
      (one) => isText(one.id) && isText(one.name) && STATUSES.includes(one.status),
    );
  if (!isGroup) throw new Error('Некорректный ответ группы.');
  return value as unknown as RecordingGroup;
}

interface GroupState {
  /** The group of the current recording, or the one that a push led to. */
  group: RecordingGroup | null;
  /** When the server told of it, in epoch ms. */
  updatedAt: number;
  /** What the group screens tell the rider; empty when all is well. */
  error: string;
  /** The group that the server may still show this rider to, although the rider has said no. */
  pendingHide: string | null;
}

interface RecordingGroupStore extends GroupState {
  /** Takes an answer of the server; one that is no group fails and changes nothing. */
  setGroup(answer: unknown): void;
}

const NONE: GroupState = { group: null, updatedAt: 0, error: '', pendingHide: null };

export const useRecordingGroup = create<RecordingGroupStore>()((set) => ({
  ...NONE,
  setGroup: (answer) => set({ group: parseGroup(answer), updatedAt: wallTime(), error: '' }),
}));

subscribeSocialAuthIdentity(() => useRecordingGroup.setState(NONE));

/** This rider, as the current group sees them. */
export function ownMember(): GroupMember | undefined {
  const ownId = getSocialAuthIdentity();
  return useRecordingGroup.getState().group?.members.find(({ id }) => id === ownId);
}

export function isCurrentGroup(groupId: unknown): boolean {
  return groupId !== undefined && useRecordingGroup.getState().group?.id === groupId;
}

/** Takes an answer about a group that is still the current one; another never takes its place. */
export function renewGroup(answer: unknown): RecordingGroup {
  const group = parseGroup(answer);
  if (isCurrentGroup(group.id)) useRecordingGroup.getState().setGroup(group);
  return group;
}

/** Whether the server says that this rider has no access to the group any more. */
export function isGroupLost(error: unknown): boolean {
  return ['group_unavailable', 'forbidden', 'account_changed'].some((code) => hasCode(error, code));
}
