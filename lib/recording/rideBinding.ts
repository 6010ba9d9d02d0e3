import { create } from 'zustand';

/** Which group a recording belongs to. */
export interface RideBinding {
  ownerId: string;
  sessionId: string;
  groupId: string | null;
}

interface RideBindingState {
  /** Of the current ride. */
  binding: RideBinding | null;
  /** Whether the binding has been looked up. */
  hydrated: boolean;
}

const UNKNOWN: RideBindingState = { binding: null, hydrated: false };

export const useRideBinding = create<RideBindingState>()(() => UNKNOWN);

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

/** For another account or ride. */
export function resetRideBinding(): void {
  useRideBinding.setState(UNKNOWN);
}

/** Looks up the binding of the current ride. There are no groups yet, so no ride has one. */
export async function hydrateRideBinding(): Promise<void> {
  useRideBinding.setState({ hydrated: true });
}
