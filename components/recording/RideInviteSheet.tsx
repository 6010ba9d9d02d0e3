/*
 * Lets the rider pick people and invite them to the running ride from a sheet. `useRideInvite`
 * holds the selection, the sending, the result and the error; the sheet passes changes from the
 * picker to it and draws what comes back. The footer switches between the invite button and a
 * confirmation, depending on who is selected and who was already invited. The group may still be
 * missing, and then the lists of members and invitations are simply left out.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet, Text, View, type ScrollView } from 'react-native';

import { ClubRiderPicker } from '@/components/clubs/ClubRiderPicker';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { COLORS } from '@/lib/config/palette';
import type { RecordingGroup } from '@/lib/recording/groups';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { OwnCall } from './OwnCall';
import { RideSheet } from './RideSheet';
import { SHARING_NOTE } from './sharingNote';
import { useRideInvite } from './useRideInvite';

/**
 * How many names the confirmation spells out before it cuts the list short.
 */
const NAMED = 3;
/**
 * Looked up by the status of an invitation. A status added to that type without a text here fails
 * type checking at the lookup.
 */
const STATUS = {
  accepted: 'Приглашение принято',
  pending: 'Приглашён · ждём ответа',
  declined: 'Отказался',
  expired: 'Приглашение истекло',
} as const;

/**
 * Expects at least one person; the caller checks that first. For four people it gives the total,
 * three names and the suffix: "Приглашения отправлены · 4: А, Б, В и ещё". For exactly three, the
 * names stand without the suffix.
 */
function sentText(people: readonly { name: string }[]): string {
  if (people.length === 1) return `Приглашение отправлено: ${people[0]!.name}`;
  const names = people.slice(0, NAMED).map(({ name }) => name);
  const more = people.length > NAMED ? ' и ещё' : '';
  return `Приглашения отправлены · ${people.length}: ${names.join(', ')}${more}`;
}

interface RideInviteSheetProps {
  visible: boolean;
  /** The group of the ride; without one the first invitation makes it. */
  group: RecordingGroup | null;
  onClose: () => void;
  onDismiss?: () => void;
}

/** Calls friends and members of own clubs to the running ride. */
export function RideInviteSheet({ visible, group, onClose, onDismiss }: RideInviteSheetProps) {
  const identity = useSocialAuthIdentity();
  const isPaused = useSessionStore((ride) => ride.isPaused);
  const invite = useRideInvite(visible, group);
  const { selection, busy, sent } = invite;
  // The rider is a member of the group too and is taken out, so a ride with nobody else shows no
  // list of companions.
  const others = (group?.members ?? []).filter(({ id }) => id !== identity);
  const invitations = group?.invitations ?? [];
  // The confirmation needs an empty selection as well as a result. Picking one more person after
  // sending therefore brings the invite button back, with `sent` still filled.
  const isSent = sent.length > 0 && selection.length === 0;
  const body = useRef<ScrollView>(null);
  // Why nobody could be called stands below the list, out of sight of the button.
  useEffect(() => {
    // Runs when the error text changes, so the same text twice in a row scrolls again just if it
    // was cleared in between. An empty error leaves the position alone.
    if (invite.error) body.current?.scrollToEnd();
  }, [invite.error]);

  return (
    <RideSheet
      visible={visible}
      bodyRef={body}
      avoidKeyboard
      title="Позвать в заезд"
      onClose={onClose}
      onDismiss={onDismiss}
      footer={
        isSent ? (
          <View style={sheet.footer}>
            <Text accessibilityLiveRegion="polite" style={sheet.sent}>
              {sentText(sent)}
            </Text>
            <Button title="Готово" onPress={onClose} />
          </View>
        ) : (
          <Button
            title={selection.length > 0 ? `Пригласить ${selection.length}` : 'Пригласить'}
            accessibilityLabel={`Пригласить ${selection.length}`}
            busy={busy}
            disabled={selection.length === 0}
            onPress={() => void invite.send()}
            style={sheet.footer}
          />
        )
      }
    >
      <Text style={TYPE.body}>
        {`Запись ${isPaused ? 'на паузе' : 'продолжается'}. Выберите друзей или участников своих клубов.`}
      </Text>
      {others.length > 0 ? (
        <View accessibilityLabel="Уже в заезде">
          <Text style={TYPE.strong}>Уже в заезде</Text>
          <Text style={TYPE.caption}>{others.map(({ name }) => name).join(', ')}</Text>
        </View>
      ) : null}
      {invitations.length > 0 ? (
        <View accessibilityLabel="Статусы приглашений">
          <Text style={TYPE.strong}>Уже приглашены</Text>
          {invitations.map(({ id, name, status }) => (
            <Text key={id} style={TYPE.caption}>{`${name} · ${STATUS[status]}`}</Text>
          ))}
        </View>
      ) : null}
      <ClubRiderPicker
        value={selection}
        onChange={invite.select}
        disabled={busy}
        context={invite.context}
        onContextChange={invite.browse}
        allowSelectAll={false}
        excludedIds={invite.excludedIds}
      />
      {group ? null : <Text style={TYPE.caption}>{SHARING_NOTE}</Text>}
      <ErrorText tone="warning" text={invite.error} />
      <OwnCall except={group?.id} onClose={invite.clearError} />
    </RideSheet>
  );
}

/**
 * Both forms of the footer use the same style, so the confirmation takes the room that the button
 * had.
 */
const sheet = StyleSheet.create({
  footer: { flex: 1, gap: SPACE.s },
  sent: { ...TYPE.body, color: COLORS.success },
});
