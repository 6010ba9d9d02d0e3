import { create } from 'zustand';

import { subscribeSocialAuthIdentity } from '@/lib/account/identity';

/* Riders who record together. Nobody can open a group yet, so the store stays empty. */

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

export interface RecordingGroup {
  id: string;
  ownerId: string;
  title: string;
  eventId?: string | null;
  members: GroupMember[];
  incidents: GroupIncident[];
}

interface RecordingGroupState {
  /** The group of the current recording. */
  group: RecordingGroup | null;
  /** What the group screens tell the rider; empty when all is well. */
  error: string;
}

const NONE: RecordingGroupState = { group: null, error: '' };

export const useRecordingGroup = create<RecordingGroupState>()(() => NONE);

subscribeSocialAuthIdentity(() => useRecordingGroup.setState(NONE));

/** Tells the group that this rider is there and what the rider does. */
export async function updateGroupPresence(
  _groupId: string,
  _activity: GroupActivity,
): Promise<void> {}

/** Sends again what the server hasn't confirmed: that it must hide this rider's position. */
export async function retryPendingGroupHide(): Promise<void> {}
