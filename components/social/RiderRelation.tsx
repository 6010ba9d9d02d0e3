/*
 * Shows what the account can do about another rider, chosen from the connection state. A block
 * comes before all else and hides messages, invitations and friendship; otherwise the two ways to
 * make contact stand above one friendship part. Connection buttons go through relation.change, and
 * relation.running marks the pressed one busy and holds back the others. The new state comes back
 * through props, so nothing is kept here.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Icon, type IconName } from '@/components/ui/Icon';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { ConnectionAction, ConnectionState } from '@/lib/social/connections';
import type { RiderProfile } from '@/lib/social/riderApi';

import type { Relation } from './useRiderRelation';

interface RiderRelationProps {
  rider: RiderProfile;
  ownId: string;
  /**
   * Carries the change under way and the function that starts one.
   */
  relation: Relation;
  /**
   * Passed apart from relation, whose own state may be undefined: the parent renders this only
   * once the state is known.
   */
  state: ConnectionState;
}

/** How the account stands to a rider, and what can come of it. */
export function RiderRelation({ rider, ownId, relation, state }: RiderRelationProps) {
  const router = useRouter();
  // Builds a button for one connection change. While 'accept' runs, its button is busy and the one
  // for 'remove' is merely disabled, so a second change can't be started from here.
  const action = (title: string, does: ConnectionAction, kind?: 'accent') => (
    <Button
      title={title}
      kind={kind ?? 'secondary'}
      busy={relation.running === does}
      disabled={relation.running !== null}
      onPress={() => relation.change(does)}
    />
  );

  // Checked before friendship, so no friendship value can bring the contact buttons back. Only the
  // side that made the block is offered to lift it.
  if (state.blocked) {
    return (
      <View style={sheet.card}>
        <Status icon="lock" text="Личный контакт недоступен" />
        {state.blocked_by_me ? action('Разблокировать', 'unblock') : null}
      </View>
    );
  }
  // Any friendship other than accepted or pending offers a request. A pending one depends on who
  // asked: the requester can cancel, the other side can accept or decline. Cancelling and
  // declining are the same 'remove'.
  return (
    <View style={sheet.block}>
      <View style={sheet.pair}>
        <Button
          title="Написать"
          disabled={relation.running !== null}
          onPress={() => router.push({ pathname: '/messages/new', params: { peer: rider.id } })}
          style={sheet.half}
        />
        <Button
          title="Предложить выезд"
          kind="secondary"
          disabled={relation.running !== null}
          onPress={() =>
            router.push({
              pathname: '/event/create',
              params: { inviteeId: rider.id, inviteeName: rider.name, invitationOwner: ownId },
            })
          }
          style={sheet.half}
        />
      </View>
      {state.friendship === 'accepted' ? (
        <View style={sheet.card}>
          <Status icon="riders" text="У вас в друзьях" />
        </View>
      ) : state.friendship !== 'pending' ? (
        action('Добавить в друзья', 'request')
      ) : state.requester_id === ownId ? (
        <View style={sheet.card}>
          <Status icon="clock" text="Заявка в друзья отправлена" />
          {action('Отменить заявку', 'remove')}
        </View>
      ) : (
        <View style={sheet.card}>
          <Status icon="riders" text="Хочет добавить вас в друзья" />
          {action('Принять дружбу', 'accept', 'accent')}
          {action('Отклонить заявку', 'remove')}
        </View>
      )}
    </View>
  );
}

/**
 * The polite live region lets a screen reader announce the new text, say from a sent request to a
 * friendship, without cutting off what it is reading.
 */
function Status({ icon, text }: { icon: IconName; text: string }) {
  return (
    <View accessibilityLiveRegion="polite" style={sheet.status}>
      <Icon name={icon} color={COLORS.textSecondary} />
      <Text style={sheet.statusText}>{text}</Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  block: { gap: SPACE.m },
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  half: { flexGrow: 1 },
  card: {
    gap: SPACE.m,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  status: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  statusText: { ...TYPE.strong, flex: 1 },
});
