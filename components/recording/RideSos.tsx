import { useOwnCall } from '@/lib/recording/ownCall';
import { useParticipantsPanel } from '@/lib/recording/participantsPanel';

import { GroupRideControls } from './GroupRideControls';
import { OpenSosButton } from './SosButton';
import { useBoundGroup } from './useBoundGroup';

/** On the ride screens: help from the ride's group, or the way to a call that is open from before. */
export function RideSos({ compact = false }: { compact?: boolean }) {
  const group = useBoundGroup();
  const calledFrom = useOwnCall();
  const open = () => useParticipantsPanel.getState().open();
  if (group) return <GroupRideControls compact={compact} group={group} onOpenSos={open} />;
  return calledFrom ? <OpenSosButton compact={compact} onPress={open} /> : null;
}
