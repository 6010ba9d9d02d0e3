/*
 * Lists the account's friends, friend requests and blocked riders under three tabs. One
 * `useConnections` call supplies rows, errors and busy peers, and the chosen tab decides which
 * rows reach the list. An item turns a press into an action, and the list adds the row's peer
 * before passing it to `change`, so items never name the rider they act on. While a peer is in
 * `busyPeers`, its row shows a spinner and its actions are blocked.
 */
import { useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { AccountGate } from '@/components/ui/AccountGate';
import { Button } from '@/components/ui/Button';
import { IconButton } from '@/components/ui/IconButton';
import { Notice } from '@/components/ui/Notice';
import { PullToRefresh } from '@/components/ui/PullToRefresh';
import { Segments } from '@/components/ui/Segments';
import { SkeletonRows } from '@/components/ui/Skeleton';
import { EmptyState } from '@/components/ui/StateMessage';
import { StillList } from '@/components/ui/StillList';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { COLORS } from '@/lib/config/palette';
import { showAlert } from '@/lib/platform/alerts';
import { useReopening } from '@/lib/platform/useReopening';
import type { ConnectionAction, ConnectionRow } from '@/lib/social/connections';
import { useConnections } from '@/lib/social/useConnections';

import { ConnectionBusy } from './ConnectionBusy';
import { RequestActions } from './RequestActions';
import { RiderIdentity } from './RiderIdentity';
import { useOpenRider } from './useOpenRider';

/**
 * The values double as keys of `STATUS`, `EMPTY` and the segment options, so a new tab needs an
 * entry in each of them.
 */
type Tab = 'friends' | 'requests' | 'blocked';

/**
 * `as const` keeps the literal types, so the comparison with a row's status is checked by the
 * compiler instead of being one between plain strings.
 */
const STATUS = { friends: 'accepted', requests: 'pending', blocked: 'blocked' } as const;

/**
 * Shown only once loading has ended without an error; until then an empty list says nothing about
 * the account.
 */
const EMPTY: Record<Tab, string> = {
  friends: 'Пока нет друзей. Добавьте знакомых из раздела «Райдеры».',
  requests: 'Нет заявок в друзья.',
  blocked: 'Вы никого не заблокировали.',
};

/**
 * Keyed by owner, so a change of account mounts the list anew and the tab chosen by the previous
 * account is dropped with the rest of its state.
 */
export function ConnectionsScreen() {
  return (
    <AccountGate title="Друзья и заявки">
      {(owner) => <Connections key={owner} owner={owner} />}
    </AccountGate>
  );
}

/** Requests that wait for the account's answer come first. */
function rowsOf(tab: Tab, rows: readonly ConnectionRow[]): ConnectionRow[] {
  // Both requests received and requests sent have the status `pending`, so the requests tab holds
  // the two kinds together.
  const shown = rows.filter(({ status }) => status === STATUS[tab]);
  if (tab !== 'requests') return shown;
  // Two passes keep the given order inside each group: sent A, received B, sent C, received D
  // becomes B, D, A, C.
  return [...shown.filter((row) => row.incoming), ...shown.filter((row) => !row.incoming)];
}

/**
 * Must stay mounted under one owner, since the hooks below take it as the account whose
 * connections are read and changed.
 */
function Connections({ owner }: { owner: string }) {
  const { section } = useLocalSearchParams<{ section?: string }>();
  // Only `requests` is recognised in the route; a missing or different value, `blocked` included,
  // opens the friends.
  const opening: Tab = section === 'requests' ? 'requests' : 'friends';
  const [tab, setTab] = useState<Tab>(opening);
  // `useState` reads its argument on the first render only, so a route that changes later would
  // not move the tab without this call.
  useReopening(() => setTab(opening));
  const pageEnd = usePageEnd();
  const { rows, error, loading, refreshing, busyPeers, refresh, retry, change } =
    useConnections(owner);
  // Counts received requests alone: with two received and three sent, the segment reads "Заявки ·
  // 2" while its tab lists five rows.
  const waiting = rows.filter(({ status, incoming }) => status === 'pending' && incoming).length;
  return (
    <StillList
      choice={tab}
      style={sheet.screen}
      contentContainerStyle={[sheet.content, pageEnd]}
      data={rowsOf(tab, rows)}
      keyExtractor={({ peer }) => peer}
      refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={() => void refresh()} />}
      ListHeaderComponent={
        <View style={sheet.header}>
          <Segments
            label="Связи"
            options={{
              friends: 'Друзья',
              requests: waiting > 0 ? `Заявки · ${waiting}` : 'Заявки',
              blocked: 'Блокировки',
            }}
            value={tab}
            onChange={setTab}
          />
          {tab === 'blocked' ? (
            <Text style={TYPE.caption}>Разблокировка не восстанавливает дружбу автоматически.</Text>
          ) : null}
          {error ? (
            <Notice
              icon="alert"
              tone="danger"
              text={error}
              action={{ title: 'Повторить', onPress: () => void retry() }}
            />
          ) : null}
        </View>
      }
      ListEmptyComponent={
        loading ? <SkeletonRows /> : error ? null : <EmptyState icon="riders" title={EMPTY[tab]} />
      }
      renderItem={({ item }) => (
        <ConnectionItem
          row={item}
          busy={busyPeers.includes(item.peer)}
          change={(action) => void change(item.peer, action)}
        />
      )}
    />
  );
}

interface ConnectionItemProps {
  row: ConnectionRow;
  busy: boolean;
  change: (action: ConnectionAction) => void;
}

/**
 * `rowsOf` lets through three statuses, so a row that is neither accepted nor pending is a blocked
 * one here.
 */
function ConnectionItem({ row, busy, change }: ConnectionItemProps) {
  const openRider = useOpenRider();
  const open = () => openRider(row.peer);
  // Nothing changes until the destructive button is pressed; cancelling has no handler and leaves
  // the friendship as it was.
  const askToRemove = () =>
    showAlert(row.name, 'Удалить из друзей?', [
      { text: 'Отмена', style: 'cancel' },
      { text: 'Удалить', style: 'destructive', onPress: () => change('remove') },
    ]);
  if (row.status === 'accepted') {
    return (
      <RiderIdentity rider={row} onOpen={open}>
        <ConnectionBusy busy={busy} />
        <IconButton
          icon="more"
          label={`Действия друга: ${row.name}`}
          disabled={busy}
          onPress={askToRemove}
        />
      </RiderIdentity>
    );
  }
  // Pending and blocked riders have their actions below the identity, leaving the end of the row
  // to the spinner. Unblocking runs at once, without the question that removal asks.
  return (
    <RiderIdentity
      rider={row}
      onOpen={open}
      below={
        row.status === 'pending' ? (
          <>
            <Text style={sheet.state}>
              {row.incoming ? 'Входящая заявка' : 'Заявка отправлена'}
            </Text>
            <RequestActions request={row} busy={busy} change={change} />
          </>
        ) : (
          <Button
            title="Разблокировать"
            kind="secondary"
            disabled={busy}
            onPress={() => change('unblock')}
            style={sheet.unblock}
          />
        )
      }
    >
      <ConnectionBusy busy={busy} />
    </RiderIdentity>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, flexGrow: 1, paddingTop: SPACE.l },
  header: { gap: SPACE.m, paddingBottom: SPACE.s },
  state: { ...TYPE.caption, paddingBottom: SPACE.s },
  unblock: { alignSelf: 'flex-end', marginBottom: SPACE.m },
});
