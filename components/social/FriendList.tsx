/*
 * Shows the accepted friends with a search by name, plus the ways to requests and contacts. The
 * rows come from the shared `connections`, and the search narrows them on the device without
 * asking for new data. What a press leads to is decided by the parent through the callbacks. A
 * failed load is explained by the card in the header, so the empty place below it stays blank in
 * that case.
 */
import { useRef, useState, type ReactNode } from 'react';
import { FlatList, StyleSheet, View, type TextInput } from 'react-native';

import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { SearchField } from '@/components/ui/SearchField';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { findsName } from '@/lib/social/nameSearch';
import type { Connections } from '@/lib/social/useConnections';

import { ConnectionsError } from './ConnectionsError';
import { InviteFriend } from './InviteFriend';
import { LoadingRiders } from './LoadingRiders';
import { PEOPLE_LIST } from './peopleList';
import { RiderIdentity } from './RiderIdentity';

interface FriendListProps {
  /**
   * Shared with the other sections, so a change made there shows here without another load.
   */
  connections: Connections;
  /** Requests that wait for the rider's answer. */
  waiting: number;
  /**
   * Leads to requests from the first row of the header, which stays there even when `waiting` is
   * 0.
   */
  onOpenRequests: () => void;
  onOpenContacts: () => void;
  onOpenRider: (id: string) => void;
  /**
   * Gets the friend's `peer`, the id by which connections are stored, and returns what stands at
   * the end of the row.
   */
  renderFriendship: (riderId: string) => ReactNode;
}

/**
 * The callbacks are gathered in `actions`, apart from the two values that are read for display.
 */
export function FriendList({ connections, waiting, ...actions }: FriendListProps) {
  const { rows, loading, refreshing, error, refresh } = connections;
  const input = useRef<TextInput>(null);
  // Lives as long as the list is mounted; leaving for another section clears the typed name.
  const [search, setSearch] = useState('');
  // The status check keeps pending and blocked riders out whatever is typed. The number of waiting
  // requests comes from the parent, so the search doesn't alter it.
  const friends = rows.filter(
    ({ status, name }) => status === 'accepted' && findsName(search, name),
  );
  // An empty list has three meanings, tested in order: still loading, failed, or truly without
  // rows. In the last case the title tells a search without matches from an account without
  // friends, and the invitation is offered for both.
  return (
    <FlatList
      {...PEOPLE_LIST}
      data={friends}
      keyExtractor={({ peer }) => peer}
      renderItem={({ item }) => (
        <View style={PAGE}>
          <RiderIdentity rider={item} onOpen={() => actions.onOpenRider(item.peer)}>
            {actions.renderFriendship(item.peer)}
          </RiderIdentity>
        </View>
      )}
      refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={() => void refresh()} />}
      ListHeaderComponent={
        <View style={sheet.header}>
          <ListPanel>
            <ListRow
              icon="addRider"
              title="Заявки в друзья"
              accessibilityLabel={`Заявки в друзья, входящих: ${waiting}`}
              count={waiting}
              onPress={actions.onOpenRequests}
            />
          </ListPanel>
          <SearchField
            ref={input}
            label="Поиск друзей и заявок по имени"
            clearLabel="Очистить имя"
            placeholder="Найти друга"
            text={search}
            onChange={setSearch}
          />
          <ListPanel>
            <ListRow
              icon="contacts"
              title="Друзья из контактов"
              detail="Кто из знакомых уже в VELQ"
              onPress={actions.onOpenContacts}
            />
          </ListPanel>
          <ConnectionsError connections={connections} />
        </View>
      }
      ListEmptyComponent={
        loading ? (
          <LoadingRiders />
        ) : error ? null : (
          <EmptyState
            icon="riders"
            title={search ? 'Никого не нашли' : 'Пока нет друзей'}
            text="Найдите знакомых по имени или из контактов и добавьте в друзья."
          >
            <InviteFriend />
          </EmptyState>
        )
      }
    />
  );
}

/**
 * The header carries the page's side padding itself, as the rows do, since the padding isn't set
 * on the list.
 */
const sheet = StyleSheet.create({
  header: { ...PAGE, gap: SPACE.m, paddingVertical: SPACE.s },
});
