/*
 * Picks the one control that fits how the account stands with a rider: a label, a way to the
 * profile or requests, a spinner, or the button that sends a request. The choice is derived anew
 * from `connections` on each render, so the control changes as soon as the shared rows do.
 */
import { ActivityIndicator, StyleSheet, Text } from 'react-native';

import { IconButton } from '@/components/ui/IconButton';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Connections } from '@/lib/social/useConnections';

import { useOpenRider } from './useOpenRider';

interface FriendshipControlProps {
  riderId: string;
  connections: Connections;
  /** Shows the requests that wait for an answer of one side. */
  onOpenRequests: (side: 'incoming' | 'outgoing') => void;
}

/** How the account stands with a rider, and the next step from there. */
export function FriendshipControl({
  riderId,
  connections,
  onOpenRequests,
}: FriendshipControlProps) {
  const openRider = useOpenRider();
  // Before the rows are known, every rider would look like a stranger and be offered a request,
  // friends included.
  if (connections.loading) return null;
  // No row means no connection of any kind; the branches below rely on this order, the settled
  // states first.
  const row = connections.rows.find(({ peer }) => peer === riderId);
  if (row?.status === 'blocked') return <Text style={sheet.blocked}>Недоступен</Text>;
  if (row?.status === 'accepted') {
    return (
      <IconButton
        icon="chevron"
        color={COLORS.textSecondary}
        label="Открыть профиль друга"
        onPress={() => openRider(riderId)}
      />
    );
  }
  // Tested after the blocked and accepted states, so `incoming` matters only for a request that is
  // still open.
  if (row?.incoming) {
    return (
      <IconButton
        icon="addRider"
        color={COLORS.accent}
        label="Ответить на заявку"
        onPress={() => onOpenRequests('incoming')}
      />
    );
  }
  // What remains is a request sent by the account, so it leads to the outgoing side.
  if (row) {
    return (
      <IconButton
        icon="clock"
        color={COLORS.textSecondary}
        label="Заявка отправлена"
        onPress={() => onOpenRequests('outgoing')}
      />
    );
  }
  // Reached only without a row: it fills the time between the press and the new row, and keeps a
  // second request from being sent.
  if (connections.busyPeers.includes(riderId)) {
    return (
      <ActivityIndicator
        accessibilityLabel="Отправляем заявку"
        color={COLORS.accent}
        style={sheet.busy}
      />
    );
  }
  return (
    <IconButton
      icon="addRider"
      label="Добавить в друзья"
      onPress={() => void connections.change(riderId, 'request')}
    />
  );
}

/**
 * The spinner takes the least size of a touch target, so it doesn't shrink to the indicator's own
 * size.
 */
const sheet = StyleSheet.create({
  blocked: { ...TYPE.caption, paddingHorizontal: SPACE.s },
  busy: { width: TARGET.least, height: TARGET.least },
});
