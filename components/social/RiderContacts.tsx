/*
 * Lists the riders matched from the phone book, under a contacts panel and a search field. The
 * riders and the sync state come from a shared store, which this list asks to sync when it comes
 * into view and to pause when it leaves. The search filters the riders already held and starts no
 * sync. What can be done with a rider is drawn by the caller.
 */
import { useEffect, useRef, useState, type ReactNode } from 'react';
import { FlatList, StyleSheet, View, type TextInput } from 'react-native';

import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { SearchField } from '@/components/ui/SearchField';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { useIsSeen } from '@/lib/platform/useIsSeen';
import { filterContactRiders, type FoundRider } from '@/lib/social/foundRider';
import { useRidersStore } from '@/lib/social/ridersStore';

import { ContactsPanel } from './ContactsPanel';
import { PEOPLE_LIST } from './peopleList';
import { RiderIdentity } from './RiderIdentity';
import { useOpenRider } from './useOpenRider';

interface RiderContactsProps {
  /**
   * Called for each row, and its result stands beside the part that opens the profile.
   */
  renderActions: (rider: FoundRider) => ReactNode;
}

/** Who of the phone book rides with VELQ. The phone book is looked at while the list is seen. */
export function RiderContacts({ renderActions }: RiderContactsProps) {
  const openRider = useOpenRider();
  const isSeen = useIsSeen();
  const { ownerId, contacts, contactsSyncing, syncContacts, pauseContacts } = useRidersStore();
  const input = useRef<TextInput>(null);
  // Spaces alone do not count as a search: with nothing found, the message about the name appears
  // only if something is left after trimming.
  const [search, setSearch] = useState('');

  // The cleanup runs when the list goes out of sight, unmounts or gets another owner, so the old
  // sync is paused before a new one starts. Without an owner, or unseen, nothing is started and
  // there is nothing to pause.
  useEffect(() => {
    if (!ownerId || !isSeen) return undefined;
    void syncContacts();
    return pauseContacts;
  }, [ownerId, isSeen, syncContacts, pauseContacts]);

  // Stays below the hooks, as React needs them to run in the same order on every render. Without
  // an owner the panel and the search are gone too.
  if (!ownerId) return null;
  return (
    <FlatList
      {...PEOPLE_LIST}
      data={filterContactRiders(contacts, search)}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => (
        <View style={PAGE}>
          <RiderIdentity rider={item} onOpen={() => openRider(item.id)}>
            {renderActions(item)}
          </RiderIdentity>
        </View>
      )}
      refreshControl={
        <PullToRefresh
          refreshing={contactsSyncing}
          onRefresh={() => void syncContacts(false, true)}
        />
      }
      ListHeaderComponent={
        <View style={sheet.header}>
          <ContactsPanel />
          <SearchField
            ref={input}
            label="Поиск знакомых по имени"
            placeholder="Имя райдера или контакта"
            text={search}
            onChange={setSearch}
          />
        </View>
      }
      ListEmptyComponent={
        search.trim() ? <EmptyState icon="search" title="По этому имени никого не нашли." /> : null
      }
    />
  );
}

const sheet = StyleSheet.create({
  header: { ...PAGE, gap: SPACE.m, paddingVertical: SPACE.s },
});
