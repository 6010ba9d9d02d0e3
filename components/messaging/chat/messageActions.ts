/*
 * Decides which entries the menu of a message has and what each one does. Queued messages get
 * actions on the outbox, those from the server get actions that depend on authorship, deletion and
 * the right to send. Commands that change a message on the server merge their result into
 * `conversation`, failures worth telling go to its `showError`, and replying, editing and
 * reporting are passed on to the screen.
 */
import type { Conversation } from '@/lib/messaging/conversation';
import { deleteMessage } from '@/lib/messaging/messageCommands';
import { messagePreview } from '@/lib/messaging/messagePayload';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';
import { discardMessenger, retryMessenger } from '@/lib/messaging/messenger';
import type { MessengerOutboxItem } from '@/lib/messaging/outbox';
import { showAlert } from '@/lib/platform/alerts';
import { copyText } from '@/lib/platform/clipboard';

import type { MessageAction } from '../kit/MessageMenu';
import type { ChatMessage } from './chatMessages';

interface ActionSettings {
  owner: string;
  canSend: boolean;
  conversation: Conversation;
  onReply: (message: MessengerMessage) => void;
  onEdit: (message: MessengerMessage) => void;
  onReport: (message: MessengerMessage) => void;
}

/** What the menu of a message offers. */
export function messageActions(message: ChatMessage, settings: ActionSettings): MessageAction[] {
  // The queue is asked first, as a queued item has no server message to act on. With neither
  // source the menu is empty.
  if (message.queued) return queuedActions(message.queued, settings);
  return message.domain ? serverActions(message.domain, settings) : [];
}

function queuedActions(
  { id, state }: MessengerOutboxItem,
  { owner, conversation }: ActionSettings,
): MessageAction[] {
  const retry: MessageAction = {
    label: 'Повторить',
    icon: 'refresh',
    // The rejection is swallowed here, so a retry that fails shows no message from this menu.
    onPress: () => void retryMessenger(owner, id).catch(() => {}),
  };
  const discard: MessageAction = {
    label: 'Удалить из очереди',
    icon: 'delete',
    destructive: true,
    onPress: () =>
      void discardMessenger(owner, id).catch(() =>
        conversation.showError('Дождитесь завершения текущей попытки и повторите.'),
      ),
  };
  // Removal is offered for a failed item alone; in any other state an attempt may be under way.
  // Should one begin while the menu is open, a refused removal ends in the error above.
  return state === 'failed' ? [retry, discard] : [retry];
}

function serverActions(
  message: MessengerMessage,
  { owner, canSend, conversation, onReply, onEdit, onReport }: ActionSettings,
): MessageAction[] {
  const isOwn = message.author.id === owner;
  const report: MessageAction = {
    label: 'Пожаловаться',
    icon: 'flag',
    onPress: () => onReport(message),
  };
  // Nothing is left to do with an own deleted message, but somebody else's can still be reported.
  if (message.deleted_at) return isOwn ? [] : [report];

  const reply: MessageAction = {
    label: 'Ответить',
    icon: 'reply',
    onPress: () => onReply(message),
  };
  const copy: MessageAction = {
    label: 'Скопировать',
    icon: 'copy',
    atOnce: true,
    onPress: () => void copyText(messagePreview(message.payload)).catch(() => {}),
  };
  const edit: MessageAction = { label: 'Изменить', icon: 'edit', onPress: () => onEdit(message) };
  const remove: MessageAction = {
    label: 'Удалить',
    icon: 'delete',
    destructive: true,
    onPress: () => askToDelete(owner, message, conversation),
  };
  // The order here is the order of the returned entries. An own message where sending is allowed
  // gives reply, copy, edit, delete; somebody else's in a read-only chat gives copy, report.
  // Deleting an own message does not depend on `canSend`.
  return [
    ...(canSend ? [reply] : []),
    copy,
    ...(canSend && isOwn ? [edit] : []),
    isOwn ? remove : report,
  ];
}

function askToDelete(owner: string, message: MessengerMessage, conversation: Conversation): void {
  // Runs after the confirmation. The message is merged once the server has answered, so on failure
  // the timeline stays as it was and the error is shown.
  const remove = async () => {
    try {
      conversation.merge([await deleteMessage(owner, message)]);
    } catch {
      conversation.showError('Не удалось удалить сообщение.');
    }
  };
  showAlert('Удалить сообщение?', 'Оно исчезнет из переписки.', [
    { text: 'Отмена', style: 'cancel' },
    { text: 'Удалить', style: 'destructive', onPress: () => void remove() },
  ]);
}
