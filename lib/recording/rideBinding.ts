import { create } from 'zustand';

import type { RecordingContext } from '@/lib/db/recordingContext';

import type { RecordingGroup } from './groups';

/** The group that a rider rides with, whatever phone said so. */
export interface GroupActivation {
  groupId: string | null;
  /** Grows with every change. */
  revision: number;
}

/** What is sent to make a group the active one; a repeated attempt sends the very same. */
export interface PendingActivation {
  commandId: string;
  groupId: string;
  expectedPreviousGroupId: string | null;
  expectedRevision: number;
}

/** Which group a recording belongs to. */
export interface RideBinding extends GroupActivation {
  ownerId: string;
  sessionId: string;
  /** The piece of work that wrote it. */
  generation: number;
  /** Decided, but not confirmed by the server. */
  pending?: PendingActivation;
}

interface RideBindingState {
  /** Of the current ride. */
  binding: RideBinding | null;
  /** The ride is joining or leaving a group. */
  busy: boolean;
  /** What went wrong last; empty when all is well. */
  error: string;
  /** Whether the binding has been looked up. */
  hydrated: boolean;
  /** The group of an invitation that is accepted, while the ride isn't bound to it yet. */
  pendingInvitation: string | null;
}

const UNKNOWN: RideBindingState = {
  binding: null,
  busy: false,
  error: '',
  hydrated: false,
  pendingInvitation: null,
};

export const useRideBinding = create<RideBindingState>()(() => UNKNOWN);

let generation = 0;

/** The generation of the newest piece of work; older ones change nothing any more. */
export const bindingGeneration = () => generation;

export function beginBindingWork(): number {
  generation += 1;
  return generation;
}

/** For another account or ride. */
export function resetRideBinding(): void {
  beginBindingWork();
  useRideBinding.setState(UNKNOWN);
}

export function bindingMatches(
  binding: RideBinding | null,
  ownerId: string | null,
  sessionId: string | null,
  groupId?: string,
): boolean {
  return (
    binding !== null &&
    ownerId !== null &&
    binding.ownerId === ownerId &&
    binding.sessionId === sessionId &&
    binding.groupId !== null &&
    (groupId === undefined || binding.groupId === groupId)
  );
}

/** The group of a ride that was started for it, before rides were bound to groups. */
export function legacyGroupId(
  context: RecordingContext,
  groups: readonly RecordingGroup[],
): string | null {
  if (context.kind === 'quick_group') return context.id;
  if (context.kind !== 'event') return null;
  return groups.find(({ eventId }) => eventId === context.id)?.id ?? null;
}
