/*
 * Joins the directory, friends, requests and contacts of one account in a single screen. `People`
 * loads riders and connections once and passes them down, so switching sections swaps the list but
 * not the data. A press on a friendship control can lead to the requests, with the matching side
 * already chosen.
 */
import { useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';

import { useStepBack } from '@/components/ui/useCloseOnBack';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import { useConnections } from '@/lib/social/useConnections';
import { useRiderDirectory } from '@/lib/social/useRiderDirectory';

import { DirectoryList } from './DirectoryList';
import { FriendList } from './FriendList';
import { FriendshipControl } from './FriendshipControl';
import { PeopleHeader, type PeopleSection } from './PeopleHeader';
import { RequestList, type RequestSide } from './RequestList';
import { RiderContacts } from './RiderContacts';
import type { PlaceChoice } from './RiderFilterSheet';
import { useOpenRider } from './useOpenRider';

/** Where riders find each other. */
export function PeopleScreen() {
  // Without an identity only the background is drawn. The key mounts `People` anew for another
  // account, so section, place and side start over.
  const identity = useSocialAuthIdentity();
  return (
    <View style={sheet.screen}>
      {identity ? <People key={identity} ownerId={identity} /> : null}
    </View>
  );
}

function People({ ownerId }: { ownerId: string }) {
  const openRider = useOpenRider();
  // Both hooks sit above the choice of section: the filters and loaded rows outlast the lists,
  // which are unmounted on each switch.
  const directory = useRiderDirectory(ownerId);
  const connections = useConnections(ownerId);
  const [section, setSection] = useState<PeopleSection>('all');
  // Kept here for the same reason, as the sheet needs the place again after a visit to another
  // section.
  const [place, setPlace] = useState<PlaceChoice | null>(null);
  const [side, setSide] = useState<RequestSide>('incoming');

  const choose = (next: PeopleSection) => {
    // The field that has the focus may vanish with its section, so the keyboard is put away first.
    Keyboard.dismiss();
    setSection(next);
  };
  // Going back from the two inner sections leads to the friends; in the tabs this step is switched
  // off.
  useStepBack(section === 'requests' || section === 'contacts', () => choose('friends'));
  // Sets the side along with the section, so a press on a sent request opens the sent ones even if
  // the received ones were shown last.
  const openRequests = (next: RequestSide) => {
    setSide(next);
    choose('requests');
  };
  // Requests sent by the account are left out. The header and the friend list get this same number
  // and can't disagree.
  const waiting = connections.rows.filter((row) => row.status === 'pending' && row.incoming).length;
  // The props that the directory and the friend list have in common.
  const list = {
    connections,
    onOpenRider: openRider,
    // Also used for contacts, so a rider has the same control in whichever of these lists they
    // appear.
    renderFriendship: (riderId: string) => (
      <FriendshipControl
        riderId={riderId}
        connections={connections}
        onOpenRequests={openRequests}
      />
    ),
  };
  return (
    <>
      <PeopleHeader section={section} waiting={waiting} onChoose={choose} />
      {section === 'all' ? (
        <DirectoryList
          ownerId={ownerId}
          directory={directory}
          place={place}
          onChangePlace={setPlace}
          {...list}
        />
      ) : section === 'friends' ? (
        <FriendList
          waiting={waiting}
          onOpenRequests={() => openRequests('incoming')}
          onOpenContacts={() => choose('contacts')}
          {...list}
        />
      ) : section === 'requests' ? (
        <RequestList
          side={side}
          onChangeSide={setSide}
          connections={connections}
          onOpenRider={openRider}
        />
      ) : (
        <RiderContacts renderActions={({ id }) => list.renderFriendship(id)} />
      )}
    </>
  );
}

const sheet = StyleSheet.create({ screen: { flex: 1, backgroundColor: COLORS.background } });
