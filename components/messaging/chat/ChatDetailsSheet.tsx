/*
 * Presents a conversation's picture, its actions and, for groups, its members in one sheet. It
 * holds no state and carries out nothing itself: each row calls back to the owner of the sheet,
 * which closes it and does the work. What is offered depends on the kind of chat, on whether a
 * conversation exists and on the loaded meta.
 */
import { StyleSheet, View } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { Disclosure } from '@/components/ui/Disclosure';
import { Icon } from '@/components/ui/Icon';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { RiderRow } from '@/components/ui/RiderRow';
import { Sheet } from '@/components/ui/Sheet';
import { COLORS } from '@/lib/config/palette';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import type { MessengerContextMeta } from '@/lib/messaging/messengerMessage';

interface ChatDetailsSheetProps {
  title: string;
  /**
   * Null while the details are not known. The member count is then 0, the mute row offers to turn
   * notifications off, and the block row is missing.
   */
  meta: MessengerContextMeta | null;
  /**
   * Compared with the member ids to mark the reader's own row with "Вы".
   */
  owner: string;
  /**
   * Decides the wording and the icons, and whether the sheet has a member list or a block row.
   */
  kind: MessengerContext['kind'];
  /** Off for someone to whom nobody has written yet. */
  hasContext: boolean;
  onClose: () => void;
  /** None for a rider whose account is deleted. */
  onProfile: (() => void) | null;
  onSearch: () => void;
  onMedia: () => void;
  /**
   * Serves both directions. The sheet words the row from `meta.muted`, and the caller has to
   * choose the command from the same flag, or the text and the effect would part.
   */
  onMute: () => void;
  /**
   * Like onMute, one callback for blocking and unblocking, worded from `meta.blocked_by_me`.
   */
  onBlock: () => void;
  onRules: () => void;
  /**
   * Gets the id of the tapped member, which may be the reader's own.
   */
  onMember: (id: string) => void;
}

/**
 * `chat` is the subtitle of the sheet and `page` the title of the row that leads to the rider,
 * event or club. A new kind needs an entry here, since both are looked up without a fallback.
 */
const KINDS = {
  team: { chat: 'Чат клуба', page: 'О клубе' },
  event: { chat: 'Групповой чат', page: 'Мероприятие' },
  direct: { chat: 'Личная переписка', page: 'Профиль райдера' },
} as const;

/** All that can be done with a conversation as a whole. */
export function ChatDetailsSheet({
  title,
  meta,
  owner,
  kind,
  hasContext,
  onClose,
  onProfile,
  onSearch,
  onMedia,
  onMute,
  onBlock,
  onRules,
  onMember,
}: ChatDetailsSheetProps) {
  // True for events and clubs. It brings in the member list and rules out the block row, which
  // concerns a single rider.
  const isGroup = kind !== 'direct';
  // An empty array stands in for missing meta, so the count and the list below need no check of
  // their own.
  const members = meta?.members ?? [];
  // The rules row is outside every condition, so it can be reached before a conversation exists.
  // The block row needs `meta.peer_id`: without it there is nobody to name. It is marked as
  // dangerous for blocking but plain for unblocking.
  return (
    <Sheet
      title={title}
      subtitle={KINDS[kind].chat}
      maxHeight={85}
      closeLabel="Закрыть меню"
      backdropLabel="Закрыть сведения о чате"
      onClose={onClose}
    >
      <View style={sheet.avatar}>
        {isGroup && !meta?.avatar_url ? (
          <View style={sheet.group}>
            <Icon name="riders" size={32} color={COLORS.textSecondary} />
          </View>
        ) : (
          <Avatar uri={meta?.avatar_url} name={title} size={72} initials={1} />
        )}
      </View>
      <ListPanel>
        {onProfile ? (
          <ListRow
            title={KINDS[kind].page}
            icon={kind === 'event' ? 'calendar' : isGroup ? 'riders' : 'rider'}
            onPress={onProfile}
          />
        ) : null}
        {hasContext ? (
          <>
            <ListRow title="Поиск сообщений" icon="search" onPress={onSearch} />
            <ListRow title="Фото и видео" icon="picture" onPress={onMedia} />
            <ListRow
              title={meta?.muted ? 'Включить уведомления' : 'Отключить уведомления'}
              icon={meta?.muted ? 'muted' : 'bell'}
              onPress={onMute}
            />
          </>
        ) : null}
      </ListPanel>
      {isGroup ? (
        <Disclosure title={`Участники · ${members.length}`}>
          {members.map((member) => (
            <RiderRow
              key={member.id}
              rider={member}
              detail={member.id === owner ? 'Вы' : ''}
              label={`Профиль: ${member.name}`}
              onPress={() => onMember(member.id)}
            />
          ))}
        </Disclosure>
      ) : null}
      <ListPanel>
        <ListRow title="Правила и поддержка" icon="shield" onPress={onRules} />
        {!isGroup && meta?.peer_id ? (
          <ListRow
            title={meta.blocked_by_me ? 'Разблокировать райдера' : 'Заблокировать райдера'}
            icon="block"
            tone={meta.blocked_by_me ? 'plain' : 'danger'}
            onPress={onBlock}
          />
        ) : null}
      </ListPanel>
    </Sheet>
  );
}

/**
 * The group badge copies the measures of the avatar it replaces: 72 wide, with a radius of 36 for
 * a circle.
 */
const sheet = StyleSheet.create({
  avatar: { alignItems: 'center' },
  group: {
    width: 72,
    height: 72,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 36,
    backgroundColor: COLORS.surfaceLight,
  },
});
