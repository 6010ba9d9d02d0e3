import { useIsFocused } from 'expo-router/react-navigation';

import { getSocialAuthEpoch, useSocialAuthIdentity } from '@/lib/account/identity';
import { returnToBoundGroup } from '@/lib/recording/loadBinding';
import { useParticipantsPanel } from '@/lib/recording/participantsPanel';

import { Participants } from './Participants';

/** Shows the participants on whichever ride screen is in front when somebody asks for them. */
export function RideParticipantsSheet() {
  const isFocused = useIsFocused();
  const identity = useSocialAuthIdentity();
  const { request, close } = useParticipantsPanel();
  const isMeant = request?.owner === identity && request?.epoch === getSocialAuthEpoch();
  if (!isFocused || !request || !isMeant) return null;
  return (
    <Participants
      key={`${request.owner}:${request.serial}`}
      owner={request.owner}
      eventId={request.eventId}
      onClose={() => {
        close();
        void returnToBoundGroup();
      }}
    />
  );
}
