/*
 * Shows the riders of a group in a sheet, with their SOS calls, open invitations, sharing controls
 * and the ways to join or leave. The useParticipants hook supplies the group, the flags and the
 * actions, and the code here picks the blocks to show from them. Inviting replaces this sheet with
 * a second one, and closing that one ends the whole panel. Choosing a member leaves a focus
 * request in a shared store and closes the panel.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { SkeletonRows } from '@/components/ui/Skeleton';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { groupMemberStatus, hasMemberPosition } from '@/lib/recording/groupPresentation';
import { useRecordingGroup, type RecordingGroup } from '@/lib/recording/groups';
import { useRecordingMapFocus } from '@/lib/recording/mapFocus';
import { useIsSharing } from '@/lib/recording/sharingMarker';

import { GroupRideControls } from './GroupRideControls';
import { GroupSosIncidents } from './GroupSosIncidents';
import { OwnCall } from './OwnCall';
import { ParticipantRow } from './ParticipantRow';
import { RideInviteSheet } from './RideInviteSheet';
import { RideSheet } from './RideSheet';
import { SHARING_NOTE } from './sharingNote';
import { useParticipants } from './useParticipants';

/**
 * Has no text for "accepted", because People leaves such invitations out before it looks here.
 */
const INVITATION = {
  pending: 'Ждём ответа',
  declined: 'Отказался',
  expired: 'Приглашение истекло',
} as const;

interface ParticipantsProps {
  owner: string;
  /** The event whose group is wanted; otherwise that of the ride. */
  eventId: string | null;
  onClose: () => void;
}

/** Riders of one company: who is there, who needs help, and the way in and out. */
export function Participants({ owner, eventId, onClose }: ParticipantsProps) {
  const company = useParticipants({ owner, eventId, onClose });
  const { group, isBound, isRecording, loading, busy, error } = company;
  // Two sheets never lie over each other: the second one comes when the first has gone.
  const [stage, setStage] = useState<'people' | 'closing' | 'invite' | 'done'>('people');
  // Also true while no group is known. It changes only the invite button: with nobody but the
  // owner in the list it is the primary action, with one more member a secondary one.
  const isAlone = !group?.members.some(({ id }) => id !== owner);
  // Joining needs something to join, an event or a group, and is held back while loading or while
  // a reload is offered. With neither event nor group, the hint to invite friends takes its place
  // once loading has ended.
  const canConnect =
    !isBound && (eventId !== null || group !== null) && !loading && !company.reload;

  // The invite button sets "closing", which hides the first sheet; its dismissal then turns
  // "closing" into "invite" and opens the second. The stage is checked there so that an ordinary
  // dismissal from "people" opens nothing.
  return (
    <>
      <RideSheet
        visible={stage === 'people'}
        title={group ? `Участники · ${group.members.length}` : 'Участники'}
        maxHeight={68}
        onClose={onClose}
        onDismiss={() => setStage((now) => (now === 'closing' ? 'invite' : now))}
      >
        {group?.title ? (
          <Text numberOfLines={2} style={TYPE.title}>
            {group.title}
          </Text>
        ) : null}
        <ErrorText text={error} />
        {company.reload ? (
          <Button title="Обновить" kind="secondary" disabled={busy} onPress={company.reload} />
        ) : null}
        {loading ? (
          <View accessible accessibilityLabel="Загружаем участников…">
            <Text style={TYPE.caption}>Загружаем участников…</Text>
            <SkeletonRows count={3} />
          </View>
        ) : null}
        {group ? (
          <GroupSosIncidents
            group={group}
            onMap={onClose}
            showMapAction={isBound}
            onAnswer={company.show}
          />
        ) : null}
        <OwnCall except={group?.id} onClose={company.clearError} />
        {isBound && isRecording ? (
          <Button
            title={isAlone ? 'Пригласить участников' : 'Пригласить ещё'}
            icon="addRider"
            kind={isAlone ? 'primary' : 'secondary'}
            disabled={busy}
            onPress={() => setStage('closing')}
          />
        ) : null}
        {isBound && group ? <GroupRideControls sharingOnly group={group} /> : null}
        {group ? <People {...{ group, owner, isBound, now: company.now, onClose }} /> : null}
        {isBound && !isRecording ? (
          <Text style={TYPE.caption}>
            Запись завершена. Чтобы пригласить людей в новый заезд, начните его на карте.
          </Text>
        ) : null}
        {canConnect ? (
          <View style={sheet.connect}>
            <Text style={TYPE.body}>
              {`Подключитесь к компании, чтобы видеть участников на карте. ${
                isRecording ? 'Текущая запись продолжится.' : 'Будет начата GPS-запись заезда.'
              }`}
            </Text>
            <Text style={TYPE.caption}>{SHARING_NOTE}</Text>
            <Button
              title={isRecording ? 'Подключиться к участникам' : 'Начать заезд с участниками'}
              busy={busy}
              onPress={company.connect}
            />
          </View>
        ) : null}
        {!group && !eventId && !loading ? (
          <Text style={TYPE.body}>Пригласите друзей с карты активного заезда.</Text>
        ) : null}
        {isBound ? (
          <Management isOwner={group?.ownerId === owner} busy={busy} onLeave={company.leave} />
        ) : null}
      </RideSheet>
      <RideInviteSheet
        visible={stage === 'invite'}
        group={isBound ? group : null}
        onClose={() => setStage('done')}
        onDismiss={() => {
          // Closing the invitations sets "done" first; the panel ends only here, when that sheet
          // has gone.
          if (stage === 'done') onClose();
        }}
      />
    </>
  );
}

interface PeopleProps {
  group: RecordingGroup;
  owner: string;
  isBound: boolean;
  /**
   * The moment handed to the status and position checks, so that all rows are judged against the
   * same time.
   */
  now: number;
  onClose: () => void;
}

/**
 * Lists the members first and then the invitations that are not accepted yet.
 */
function People({ group, owner, isBound, now, onClose }: PeopleProps) {
  // The store keeps the id of the group concerned, so a pending hide in another group doesn't
  // count here.
  const isHiding = useRecordingGroup(({ pendingHide }) => pendingHide === group.id);
  const isSharing = useIsSharing(group.id);
  // Writes the request before closing. It goes through getState because this list only sends
  // requests and need not render again when they change.
  const focus = (id: string) => {
    useRecordingMapFocus.getState().focus({ groupId: group.id, kind: 'member', id });
    onClose();
  };
  return (
    <View>
      {group.members.length === 0 ? (
        <Text style={TYPE.caption}>Участники ещё не подключились.</Text>
      ) : null}
      {group.members.map((member) => {
        const isSelf = member.id === owner;
        // A row can be pressed only by a bound rider, and only for a member who has a position to
        // show at this moment.
        return (
          <ParticipantRow
            key={member.id}
            member={member}
            isSelf={isSelf}
            status={groupMemberStatus(member, isSelf, isSharing, isHiding, now)}
            onPress={isBound && hasMemberPosition(member, now) ? () => focus(member.id) : undefined}
          />
        );
      })}
      {(group.invitations ?? []).map(({ id, name, status }) =>
        status === 'accepted' ? null : (
          <Text key={id} style={[TYPE.caption, sheet.invitation]}>
            {`${name} · ${INVITATION[status]}`}
          </Text>
        ),
      )}
    </View>
  );
}

interface ManagementProps {
  isOwner: boolean;
  busy: boolean;
  /**
   * True closes the group for everyone, false takes out only this rider.
   */
  onLeave: (isClosing: boolean) => void;
}

/**
 * Keeps both leaving actions folded away until asked for, and offers closing the group to its
 * owner alone. The sign at the end of the title changes with the state, so a fixed accessibility
 * label keeps it out of what is read aloud.
 */
function Management({ isOwner, busy, onLeave }: ManagementProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={sheet.management}>
      <Button
        title={`Управление группой ${isOpen ? '−' : '⋯'}`}
        accessibilityLabel="Управление группой"
        kind="secondary"
        expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
      />
      {isOpen ? (
        <ListPanel>
          {isOwner ? (
            <ListRow
              title="Закрыть группу для всех"
              tone="danger"
              opens={false}
              disabled={busy}
              onPress={() => onLeave(true)}
            />
          ) : null}
          <ListRow
            title="Выйти из группы"
            tone="danger"
            opens={false}
            disabled={busy}
            onPress={() => onLeave(false)}
          />
        </ListPanel>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  connect: { gap: SPACE.m },
  invitation: { paddingVertical: SPACE.s },
  management: { gap: SPACE.s },
});
