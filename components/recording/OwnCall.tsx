import { useOwnCall } from '@/lib/recording/ownCall';

import { GroupSosIncidents } from './GroupSosIncidents';

/** Where another group refuses a rider who still waits for help: the call that is to be closed. */
export function OwnCall({ except }: { except?: string }) {
  const group = useOwnCall();
  return group && group.id !== except ? <GroupSosIncidents group={group} /> : null;
}
