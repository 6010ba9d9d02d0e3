import { useRef, useState } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, View, type TextInput } from 'react-native';

import { Button } from '@/components/ui/Button';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { SearchField } from '@/components/ui/SearchField';
import { Segments } from '@/components/ui/Segments';
import { EmptyState } from '@/components/ui/StateMessage';
import { PAGE, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { ConnectionRow } from '@/lib/social/connections';
import { findsName } from '@/lib/social/nameSearch';
import type { Connections } from '@/lib/social/useConnections';

import { ConnectionsError } from './ConnectionsError';
import { LoadingRiders } from './LoadingRiders';
import { PEOPLE_LIST } from './peopleList';
import { RiderIdentity } from './RiderIdentity';

/** Who has asked: the other riders, or this one. */
export type RequestSide = 'incoming' | 'outgoing';

const SIDES = { incoming: 'Входящие', outgoing: 'Отправленные' };
const NOTHING = { incoming: 'Нет входящих заявок', outgoing: 'Нет отправленных заявок' };

interface RequestListProps {
  side: RequestSide;
  onChangeSide: (side: RequestSide) => void;
  connections: Connections;
  onOpenRider: (id: string) => void;
}

export function RequestList({ side, onChangeSide, connections, onOpenRider }: RequestListProps) {
  const { rows, loading, refreshing, error, refresh } = connections;
  const input = useRef<TextInput>(null);
  const [search, setSearch] = useState('');
  const requests = rows.filter(
    ({ status, incoming, name }) =>
      status === 'pending' && incoming === (side === 'incoming') && findsName(search, name),
  );
  return (
    <FlatList
      {...PEOPLE_LIST}
      data={requests}
      keyExtractor={({ peer }) => peer}
      renderItem={({ item }) => (
        <View style={PAGE}>
          <RiderIdentity
            rider={item}
            onOpen={() => onOpenRider(item.peer)}
            below={<RequestActions request={item} connections={connections} />}
          />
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

interface RequestActionsProps {
  request: ConnectionRow;
  connections: Connections;
}

function RequestActions({ request, connections }: RequestActionsProps) {
  const { peer, name, incoming } = request;
  const busy = connections.busyPeers.includes(peer);
  return (
    <View style={sheet.actions}>
      {busy ? <ActivityIndicator color={COLORS.accent} /> : null}
      <Button
        title={incoming ? 'Отклонить' : 'Отменить заявку'}
        accessibilityLabel={`${incoming ? 'Отклонить' : 'Отменить'} заявку: ${name}`}
        kind="secondary"
        disabled={busy}
        onPress={() => void connections.change(peer, 'remove')}
      />
      {incoming ? (
        <Button
          title="Принять"
          accessibilityLabel={`Принять заявку: ${name}`}
          disabled={busy}
          onPress={() => void connections.change(peer, 'accept')}
        />
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  header: { ...PAGE, gap: SPACE.m, paddingVertical: SPACE.s },
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: SPACE.s,
    paddingBottom: SPACE.m,
  },
});
