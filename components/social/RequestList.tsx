/*
 * Shows pending friend requests of one direction, filtered by name, with a switch between received
 * and sent ones. All rows come from the shared connections object, which also supplies the
 * loading, error and busy state and carries out the changes. The side belongs to the parent, while
 * the search text lives here and therefore survives a change of side. Nothing is fetched for a
 * filter: it only narrows rows already held.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View, type TextInput } from 'react-native';

import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { SearchField } from '@/components/ui/SearchField';
import { Segments } from '@/components/ui/Segments';
import { EmptyState } from '@/components/ui/StateMessage';
import { StillList } from '@/components/ui/StillList';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { findsName } from '@/lib/social/nameSearch';
import type { Connections } from '@/lib/social/useConnections';

import { ConnectionBusy } from './ConnectionBusy';
import { ConnectionsError } from './ConnectionsError';
import { LoadingRiders } from './LoadingRiders';
import { PEOPLE_LIST } from './peopleList';
import { RequestActions } from './RequestActions';
import { RiderIdentity } from './RiderIdentity';

/** Who has asked: the other riders, or this one. */
export type RequestSide = 'incoming' | 'outgoing';

/**
 * Both tables must keep exactly the keys of RequestSide: this one feeds the segments, the next is
 * indexed by side for the empty title.
 */
const SIDES = { incoming: 'Входящие', outgoing: 'Отправленные' };
const NOTHING = { incoming: 'Нет входящих заявок', outgoing: 'Нет отправленных заявок' };

interface RequestListProps {
  side: RequestSide;
  onChangeSide: (side: RequestSide) => void;
  connections: Connections;
  onOpenRider: (id: string) => void;
}

/**
 * Busy is tracked by peer, so an action on one rider disables the buttons in that row and leaves
 * the others usable.
 */
export function RequestList({ side, onChangeSide, connections, onOpenRider }: RequestListProps) {
  const { rows, loading, refreshing, error, busyPeers, refresh, change } = connections;
  const input = useRef<TextInput>(null);
  const [search, setSearch] = useState('');
  // The comparison turns the side into a boolean: for 'outgoing' it is false, so only rows with
  // incoming false pass. Accepted connections share the same rows and drop out by status, which is
  // also how a request leaves the list after it is accepted.
  const requests = rows.filter(
    ({ status, incoming, name }) =>
      status === 'pending' && incoming === (side === 'incoming') && findsName(search, name),
  );
  // The choice string joins side and search, so it differs whenever either one does. For an empty
  // list, loading is looked at first, then an error, which leaves the space blank because
  // ConnectionsError sits in the header; only then is the list declared empty.
  return (
    <StillList
      {...PEOPLE_LIST}
      choice={`${side} ${search}`}
      data={requests}
      keyExtractor={({ peer }) => peer}
      renderItem={({ item }) => (
        <View style={PAGE}>
          <RiderIdentity
            rider={item}
            onOpen={() => onOpenRider(item.peer)}
            below={
              <RequestActions
                request={item}
                busy={busyPeers.includes(item.peer)}
                change={(action) => void change(item.peer, action)}
              />
            }
          >
            <ConnectionBusy busy={busyPeers.includes(item.peer)} />
          </RiderIdentity>
        </View>
      )}
      refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={() => void refresh()} />}
      ListHeaderComponent={
        <View style={sheet.header}>
          <Segments label="Заявки" options={SIDES} value={side} onChange={onChangeSide} />
          <SearchField
            ref={input}
            label="Поиск друзей и заявок по имени"
            clearLabel="Очистить имя"
            placeholder="Имя райдера"
            text={search}
            onChange={setSearch}
          />
          <ConnectionsError connections={connections} />
        </View>
      }
      ListEmptyComponent={
        loading ? (
          <LoadingRiders />
        ) : error ? null : (
          <EmptyState icon="addRider" title={NOTHING[side]} text="Здесь будут заявки в друзья." />
        )
      }
    />
  );
}

const sheet = StyleSheet.create({
  header: { ...PAGE, gap: SPACE.m, paddingVertical: SPACE.s },
});
