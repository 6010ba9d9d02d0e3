/*
 * Shows who takes part in an event and lets the rider edit their own transport and the author
 * remove, revoke or invite people. The sheet switches between the list and the transport form, and
 * rights follow from the author, the kind of event and the current time. Changes to other people
 * go through a confirmation, then `act`, which runs one action at a time, and then `update`, which
 * has the parent and the invitations read again. A tapped profile opens only after the sheet has
 * been dismissed.
 */
import { router } from 'expo-router';
import { useRef, useState } from 'react';
import { Text, View } from 'react-native';

import { RideSheet } from '@/components/recording/RideSheet';
import { Action } from '@/components/ui/Action';
import { ErrorText } from '@/components/ui/ErrorText';
import { TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import type { SocialEvent } from '@/lib/events/event';
import {
  invitePerson,
  removeEventParticipant,
  type EventMemberRow,
  type TransportRow,
} from '@/lib/events/eventCompany';
import { eventParticipationEnded, isDayRide } from '@/lib/events/eventTiming';
import { showAlert } from '@/lib/platform/alerts';
import { useNow } from '@/lib/time/useNow';

import { InvitedRiders, useInvitedRiders } from './InvitedRiders';
import { OwnParticipation, type SelfParticipation } from './OwnParticipation';
import { ParticipantRow, RowMenu } from './ParticipantRow';
import { TransportForm } from './TransportForm';

interface EventParticipantsSheetProps {
  event: SocialEvent;
  owner: string;
  /** The own row first. */
  people: readonly EventMemberRow[];
  /** They are the company; otherwise those who say in public that they go. */
  privateGroup: boolean;
  membersBusy: boolean;
  membersError: boolean;
  /**
   * There are further pages, so the number of people loaded so far is a lower bound.
   */
  more: boolean;
  transport?: readonly TransportRow[];
  /** The author joins the own outing. */
  onJoin?: () => Promise<void>;
  selfParticipation?: SelfParticipation;
  /**
   * The next page is asked for with false; the retry after an error passes nothing.
   */
  onLoadMembers: (isFirst?: boolean) => void;
  onClose: () => void;
  onChanged: () => void;
}

/** All who go, with what the rider and the author can change about it. */
export function EventParticipantsSheet(props: EventParticipantsSheetProps) {
  const { event, owner, people, privateGroup, transport = [], selfParticipation } = props;
  const { membersBusy, membersError, more, onJoin, onLoadMembers, onClose, onChanged } = props;
  const isAuthor = event.author_id === owner;
  // The time moves on while the sheet is open, so an event can end and lose its controls without
  // being reopened.
  const now = useNow('minute');
  const isPast = event.status === 'cancelled' || eventParticipationEnded(event, now);
  // Needed for removing, revoking and inviting again. An author of another kind of event still
  // sees the invited riders, but without those actions.
  const canManage = isAuthor && isDayRide(event) && !isPast;
  // `selfParticipation` is required as well, so an author who does not ride along has no transport
  // to edit.
  const canSetTransport = privateGroup && !!selfParticipation && !isPast;

  const [failure, setFailure] = useState('');
  const [isMenuOpen, setMenuOpen] = useState(false);
  const [isFormOpen, setFormOpen] = useState(false);
  // One id for the whole list, so unfolding a second row folds the first.
  const [unfolded, setUnfolded] = useState<string>();
  const { busy, run } = useOneAtATime();
  /** Whose profile opens once the sheet is gone. */
  const chosen = useRef('');
  const [isOurs] = useState(() => whileAccount(owner));

  // Invitations are the author's business; other riders pass null in place of the event id.
  const invitations = useInvitedRiders(isAuthor ? event.id : null);

  // Only notes the id and asks to close. Navigation waits for `onDismiss`, so the new page does
  // not open under a sheet that is still leaving.
  const openProfile = (id: string) => {
    chosen.current = id;
    onClose();
  };
  // Clears the last failure, runs the action and turns any rejection into the given text. Because
  // callers chain `update` onto the request, a rejection there gives the same text, even though
  // the change itself may have gone through.
  const act = (action: () => Promise<void>, failureText: string) =>
    void run(async () => {
      setFailure('');
      await action().catch(() => {
        if (isOurs()) setFailure(failureText);
      });
    });
  // For steps that take something away: `go` is marked destructive, and nothing runs until it is
  // pressed.
  const ask = (title: string, text: string, stay: string, go: string, onConfirm: () => void) =>
    showAlert(title, text, [
      { text: stay, style: 'cancel' },
      { text: go, style: 'destructive', onPress: onConfirm },
    ]);
  // Runs after a successful change and also from the refresh button under a failure. The parent
  // rereads its own data through `onChanged`, while the invitations belong to this sheet and are
  // reloaded here. If the account has changed, neither happens.
  const update = async () => {
    if (!isOurs()) return;
    onChanged();
    await invitations.reload();
  };
  // Offered for others' rows only, and never for the author's; a rider's own row leads to the
  // participation menu instead.
  const remove = ({ profile_id: id, name }: EventMemberRow) =>
    ask(
      'Убрать из участников?',
      `${name} потеряет доступ к чату и точке встречи. Личная запись заезда сохранится.`,
      'Оставить',
      'Убрать',
      () =>
        act(
          () => removeEventParticipant(event.id, id).then(update),
          'Не удалось подтвердить удаление. Обновите список перед повтором.',
        ),
    );
  // The final `true` turns the invitation call into a withdrawal; `inviteAgain` makes the same
  // call without it.
  const revoke = (id: string, name: string) =>
    ask(
      'Отозвать приглашение?',
      `${name} больше не сможет использовать это приглашение.`,
      'Вернуться',
      'Отозвать',
      () =>
        act(
          () => invitePerson(event.id, id, true).then(update),
          'Не удалось подтвердить отзыв. Обновите список перед повтором.',
        ),
    );

  // Uses `showAlert` directly, since `ask` would mark the confirming button as destructive.
  const inviteAgain = (id: string, name: string) =>
    showAlert('Пригласить снова?', `${name} сможет вернуться в выезд.`, [
      { text: 'Не сейчас', style: 'cancel' },
      {
        text: 'Пригласить',
        onPress: () =>
          act(
            () => invitePerson(event.id, id).then(update),
            'Не удалось пригласить. Обновите список перед повтором.',
          ),
      },
    ]);

  // Transport is known to the company alone, so in the public list each lookup gives undefined,
  // whatever rows were passed.
  const transportOf = (id: string) =>
    privateGroup ? transport.find((row) => row.profile_id === id) : undefined;
  const ownTransport = transportOf(owner);
  // Checked on each render: if the event ends or the rider drops out while the form is open, the
  // sheet falls back to the list.
  const isForm = isFormOpen && canSetTransport;

  return (
    <RideSheet
      visible
      title={isForm ? 'Моя перевозка' : 'Участники'}
      maxHeight={85}
      contentKey={isForm ? 'form' : 'list'}
      onClose={onClose}
      onDismiss={() => {
        // An ordinary close leaves `chosen` empty, so no route is pushed.
        if (chosen.current && isOurs()) router.push(`/rider/${chosen.current}`);
      }}
    >
      {isForm ? (
        <TransportForm
          key={ownTransport?.updated_at ?? 'new'}
          eventId={event.id}
          userId={owner}
          value={ownTransport}
          onCancel={() => setFormOpen(false)}
          onSaved={() => {
            // The form closes in any case; only the reread depends on the account. The new
            // `updated_at` then changes the form's key, so the next opening starts from the saved
            // values and not from old fields.
            setFormOpen(false);
            if (isOurs()) onChanged();
          }}
        />
      ) : (
        <>
          {privateGroup ? null : (
            <Text style={TYPE.caption}>Здесь видны только публичные отметки участия.</Text>
          )}
          {canManage && !selfParticipation && onJoin ? (
            <View>
              <Text style={TYPE.caption}>Вы организатор, но не участвуете.</Text>
              <Action
                title="Поеду"
                disabled={busy}
                onPress={() => act(onJoin, 'Не удалось подтвердить участие. Попробуйте ещё раз.')}
              />
            </View>
          ) : null}
          <Text accessibilityRole="header" style={TYPE.title}>
            {`${isPast ? 'Планировали поехать' : 'Подтвердили'} · ${people.length}${more ? '+' : ''}`}
          </Text>
          {people.map((person) => {
            const id = person.profile_id;
            // The own row gets the participation menu, which a single `isMenuOpen` flag can serve
            // because no other row has it. Others get a remove button when the author may manage,
            // except on the author's own row.
            const isOwn = id === owner;
            return (
              <ParticipantRow
                key={id}
                person={person}
                isOwn={isOwn}
                isAuthor={id === event.author_id}
                isPast={isPast}
                transport={transportOf(id)}
                isUnfolded={unfolded === id}
                onUnfold={() => setUnfolded(unfolded === id ? undefined : id)}
                onOpen={() => openProfile(id)}
                onEditTransport={isOwn && canSetTransport ? () => setFormOpen(true) : undefined}
                menu={
                  isOwn && selfParticipation ? (
                    <RowMenu
                      label="Моё участие"
                      expanded={isMenuOpen}
                      disabled={busy}
                      onPress={() => setMenuOpen(!isMenuOpen)}
                    />
                  ) : canManage && id !== event.author_id ? (
                    <RowMenu
                      label={`Убрать из участников: ${person.name}`}
                      disabled={busy}
                      onPress={() => remove(person)}
                    />
                  ) : null
                }
              >
                {isOwn && isMenuOpen && selfParticipation ? (
                  <OwnParticipation
                    participation={selfParticipation}
                    isAuthor={isAuthor}
                    isPast={isPast}
                    hasTransport={!!ownTransport && ownTransport.mode !== 'skip'}
                    busy={busy}
                    onEditTransport={canSetTransport ? () => setFormOpen(true) : undefined}
                    act={act}
                    ask={ask}
                  />
                ) : null}
              </ParticipantRow>
            );
          })}
          {membersBusy ? <Text style={TYPE.caption}>Загружаем участников…</Text> : null}
          {membersError ? (
            <View>
              <ErrorText text="Не удалось загрузить участников." />
              <Action title="Обновить список" onPress={() => onLoadMembers()} />
            </View>
          ) : people.length === 0 && !membersBusy ? (
            <Text style={TYPE.caption}>Пока никто не подтвердил участие.</Text>
          ) : null}
          {more ? (
            <Action
              title="Показать ещё"
              disabled={membersBusy}
              onPress={() => onLoadMembers(false)}
            />
          ) : null}
          {isAuthor ? (
            <InvitedRiders
              invitations={invitations}
              people={people}
              busy={busy}
              onOpen={openProfile}
              onRevoke={canManage ? revoke : undefined}
              onInvite={canManage ? inviteAgain : undefined}
            />
          ) : null}
          {failure ? (
            <View>
              <ErrorText text={failure} />
              <Action
                title="Обновить список"
                onPress={() => {
                  // The message goes away at once, before the reread has finished.
                  setFailure('');
                  void update();
                }}
              />
            </View>
          ) : null}
        </>
      )}
    </RideSheet>
  );
}
