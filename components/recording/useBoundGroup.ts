import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useRecordingGroup, type RecordingGroup } from '@/lib/recording/groups';
import { bindingMatches, useRideBinding } from '@/lib/recording/rideBinding';
import { useSessionStore } from '@/lib/stores/sessionStore';

/** The group that the running ride belongs to; another one has no place on its screens. */
export function useBoundGroup(): RecordingGroup | null {
  const identity = useSocialAuthIdentity() ?? null;
  const rideId = useSessionStore((state) => (state.isRecording ? state.sessionId : null));
  const group = useRecordingGroup((state) => state.group);
  const binding = useRideBinding((state) => state.binding);
  return group && rideId && bindingMatches(binding, identity, rideId, group.id) ? group : null;
}
