/*
 * Shows a sheet with the actions on one club member and asks for confirmation before any of them
 * is reported. A button calls ask, which looks up the wording in QUESTIONS, and only the
 * confirming button of the alert calls onChoose. The command itself, its busy flag and its error
 * belong to the parent.
 */
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { ui } from '@/components/ui/filterStyles';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { Tap } from '@/components/ui/Tap';
import { SPACE } from '@/components/ui/tokens';
import type { ClubMember } from '@/lib/clubs/clubApi';
import { CLUB_ROLES } from '@/lib/clubs/clubLabels';
import { showAlert } from '@/lib/platform/alerts';

import { ClubButton } from './ClubButton';
import { ClubMemberRow } from './ClubMemberRow';

type MemberAction = 'promote' | 'demote' | 'remove';

/**
 * The Record type makes the compiler demand wording for each action, so a new one can't be added
 * without its question.
 */
const QUESTIONS: Record<
  MemberAction,
  { title: (name: string) => string; text: string; button: string }
> = {
  promote: {
    title: (name) => `Назначить ${name} администратором?`,
    text: 'Сможет редактировать клуб, приглашать друзей, принимать заявки и исключать обычных участников. Владение клубом остаётся у вас.',
    button: 'Назначить',
  },
  demote: {
    title: (name) => `Снять права у ${name}?`,
    text: 'Райдер останется участником клуба без доступа к управлению.',
    button: 'Снять права',
  },
  remove: {
    title: (name) => `Исключить ${name}?`,
    text: 'Райдер потеряет доступ к составу и чату клуба.',
    button: 'Исключить',
  },
};

interface ClubMemberActionsProps {
  /**
   * Removal is offered whatever this member's role is, so the caller must not pass someone the
   * viewer may not remove.
   */
  member: ClubMember;
  /** Roles are given by the owner only. */
  viewerOwns: boolean;
  /**
   * Turns off the action buttons and the closing button while a command runs.
   */
  busy: boolean;
  /**
   * Shown inside the sheet, so a failed command can be read and tried again there.
   */
  error: string;
  onClose: () => void;
  /** Opens the member's page. */
  onOpen: () => void;
  onChoose: (action: MemberAction) => void;
}

/** What can be done with one member. */
export function ClubMemberActions({
  member,
  viewerOwns,
  busy,
  error,
  onClose,
  onOpen,
  onChoose,
}: ClubMemberActionsProps) {
  const insets = useSafeAreaInsets();
  // Builds the press handler for one action. For 'remove' and a member named Анна the alert asks
  // «Исключить Анна?» and its confirming button is styled as destructive; the other actions get
  // the default style.
  const ask = (action: MemberAction) => () => {
    const { title, text, button } = QUESTIONS[action];
    showAlert(title(member.name), text, [
      { text: 'Отмена', style: 'cancel' },
      {
        text: button,
        style: action === 'remove' ? 'destructive' : 'default',
        onPress: () => onChoose(action),
      },
    ]);
  };
  // The first Tap fills the whole area behind the card, so a press outside the card closes the
  // sheet. Neither it nor onRequestClose looks at busy, so a parent that wants the sheet kept open
  // during a command has to ignore onClose then, as ClubMembers does.
  return (
    <OverlayModal label={member.name} onRequestClose={onClose} backdropColor="#0009">
      <View style={ui.modal}>
        <Tap
          accessibilityLabel="Закрыть действия"
          onPress={onClose}
          style={StyleSheet.absoluteFill}
        />
        <View style={[ui.sheet, sheet.card, { paddingBottom: insets.bottom + SPACE.l }]}>
          <ClubMemberRow person={member} detail={CLUB_ROLES[member.role]} onPress={onOpen} />
          <ErrorText urgent text={error} />
          {viewerOwns ? (
            member.role === 'admin' ? (
              <ClubButton disabled={busy} onPress={ask('demote')}>
                Снять права администратора
              </ClubButton>
            ) : (
              <ClubButton disabled={busy} onPress={ask('promote')}>
                Назначить администратором
              </ClubButton>
            )
          ) : null}
          <Button
            title="Исключить из клуба"
            kind="danger"
            disabled={busy}
            onPress={ask('remove')}
          />
          <ClubButton disabled={busy} onPress={onClose}>
            Закрыть
          </ClubButton>
        </View>
      </View>
    </OverlayModal>
  );
}

const sheet = StyleSheet.create({ card: { padding: SPACE.l, gap: SPACE.m } });
