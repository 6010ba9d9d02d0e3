/*
 * Explains why writing is not possible and, to the one who was asked, offers the decision. Both
 * the words and the buttons are derived from `meta` at each render, with no state kept here. A
 * press merely reports the choice through `onDecide`; the panel changes once the parent passes a
 * new `meta` or `busy`.
 */
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Button } from '@/components/ui/Button';
import { COLUMN, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MessengerContextMeta } from '@/lib/messaging/messengerMessage';

interface RequestPanelProps {
  owner: string;
  meta: MessengerContextMeta;
  /** Whether the account may write to others at all. */
  canChat: boolean;
  /**
   * Disables both buttons, so that a second decision can't be made while the parent sets this.
   */
  busy: boolean;
  onDecide: (decision: 'accept' | 'reject') => void;
}

/** Whoever was asked decides, also after having said no. */
function canDecide(owner: string, meta: MessengerContextMeta): boolean {
  // Without a known requester nobody can decide, and a block outweighs the status. For a request
  // from B to A that is pending or rejected, A gets true and B gets false; any other status gives
  // false to both.
  const { requester_id: requester, blocked, status } = meta;
  return (
    !!requester &&
    requester !== owner &&
    !blocked &&
    (status === 'pending' || status === 'rejected')
  );
}

/**
 * The cases are tried in order: pending, then rejected without a block, then everything else as
 * read-only.
 */
function wordsOf(owner: string, meta: MessengerContextMeta): [title: string, text: string] {
  if (meta.status === 'pending') {
    return meta.requester_id === owner
      ? ['Запрос отправлен', 'Вы сможете писать после принятия запроса.']
      : [
          'Принять запрос на переписку?',
          'После принятия вы сможете обмениваться сообщениями и медиа.',
        ];
  }
  // A blocked chat falls through to the read-only words, since `canDecide` refuses it too and a
  // promise that the request may still be allowed would be wrong.
  if (meta.status === 'rejected' && !meta.blocked) {
    return [
      'Запрос на переписку отклонён',
      canDecide(owner, meta)
        ? 'Вы можете разрешить переписку, если передумали.'
        : 'Получатель сможет разрешить переписку, если передумает.',
    ];
  }
  return ['Чат доступен только для чтения', 'Отправка сообщений в этом чате недоступна.'];
}

/** Takes the place of the composer where the rider can't write. */
export function RequestPanel({ owner, meta, canChat, busy, onDecide }: RequestPanelProps) {
  // The padding is the larger of 12 and the inset: an inset of 34 gives 34, none gives 12.
  const insets = useSafeAreaInsets();
  const [title, text] = wordsOf(owner, meta);
  // A pending request shows both buttons, a rejected one just the button that allows it after all.
  // `canChat` holds back accepting but not refusing, so an account that may not write can still
  // turn a request down.
  return (
    <View style={[sheet.panel, { paddingBottom: Math.max(12, insets.bottom) }]}>
      <Text accessibilityRole="header" style={TYPE.title}>
        {title}
      </Text>
      <Text style={sheet.text}>{text}</Text>
      {canDecide(owner, meta) ? (
        <View style={sheet.buttons}>
          {meta.status === 'pending' ? (
            <Button
              title="Отклонить"
              kind="secondary"
              disabled={busy}
              onPress={() => onDecide('reject')}
              style={sheet.button}
            />
          ) : null}
          <Button
            title={meta.status === 'rejected' ? 'Разрешить переписку' : 'Принять'}
            disabled={busy || !canChat}
            onPress={() => onDecide('accept')}
            style={sheet.button}
          />
        </View>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  panel: {
    ...COLUMN,
    gap: SPACE.xs,
    paddingHorizontal: SPACE.l,
    paddingTop: SPACE.m,
    borderTopWidth: 1,
    borderTopColor: COLORS.surfaceLight,
  },
  text: { ...TYPE.body, color: COLORS.textSecondary },
  buttons: { flexDirection: 'row', gap: SPACE.m, marginTop: SPACE.s },
  button: { flex: 1 },
});
