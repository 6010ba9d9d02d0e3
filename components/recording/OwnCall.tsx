import { useOwnCall } from '@/lib/recording/ownCall';

import { GroupSosIncidents } from './GroupSosIncidents';

interface OwnCallProps {
  except?: string;
  /** The refusal no longer holds. */
  onClose: () => void;
}

/** Where another group refuses a rider who still waits for help: the call that is to be closed. */
export function OwnCall({ except, onClose }: OwnCallProps) {
  const group = useOwnCall();
  return group && group.id !== except ? (
    <GroupSosIncidents group={group} showMapAction={false} onAnswer={onClose} />
  ) : null;
}
