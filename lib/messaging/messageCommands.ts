/*
 * Sends a rider's changes to messages and conversations to the server. Edits, deletions and
 * reactions share one path, which names the expected owner, parses the message that comes back and
 * stores it in the local history. Commands on a conversation split by its kind, and typing uses
 * one call both to tell and to ask.
 */
import { changeConnection } from '@/lib/social/connections';

import { decideConversation } from './directMessages';
import { storeHistory } from './historyCache';
import type { MessengerContext } from './messagePayload';
import { messengerRPC, refArgs } from './messengerApi';
import { parseMessage, type MessengerContextMeta, type MessengerMessage } from './messengerMessage';

/* What riders do with messages and conversations that the server has. */

async function change(
  name: string,
  owner: string,
  { id, context }: MessengerMessage,
  args: Record<string, unknown>,
): Promise<MessengerMessage> {
  const ids = { ...refArgs(context), p_message_id: id, p_expected_owner: owner };
  const changed = await messengerRPC(name, { ...ids, ...args }, parseMessage);
  // The server has already made the change here, so a failure to store it rejects a command that
  // did take effect.
  await storeHistory(owner, [changed]);
  return changed;
}

export function editMessage(owner: string, message: MessengerMessage, text: string) {
  return change('messenger_edit', owner, message, { p_text: text });
}

export function deleteMessage(owner: string, message: MessengerMessage) {
  return change('messenger_edit', owner, message, { p_text: '', p_delete: true });
}

/** Adds the account's reaction, or takes it back. */
export function toggleReaction(owner: string, message: MessengerMessage, emoji: string) {
  const chosen = message.reactions.find((reaction) => reaction.emoji === emoji);
  // The direction comes from the copy passed in: with no such reaction yet, or one by others only,
  // p_selected is true; if the owner is among its users, it is false. An outdated copy can
  // therefore ask for the state that already holds.
  const isSelected = chosen?.userIds.includes(owner) ?? false;
  return change('messenger_react', owner, message, { p_emoji: emoji, p_selected: !isSelected });
}

export type ConversationCommand = 'accept' | 'reject' | 'mute' | 'unmute' | 'block' | 'unblock';

export async function commandConversation(
  owner: string,
  context: MessengerContext,
  meta: MessengerContextMeta | null,
  command: ConversationCommand,
): Promise<void> {
  if (context.kind === 'direct') {
    // Blocking concerns the other person rather than the chat, so it needs the peer's id from
    // meta. Without one the command ends quietly and nothing is sent.
    if (command !== 'block' && command !== 'unblock') {
      await decideConversation(context.id, command);
    } else if (meta?.peer_id) {
      await changeConnection(meta.peer_id, command);
    }
  } else if (command === 'mute' || command === 'unmute') {
    // Muting travels with the read position, so the last known one is sent along, or 0 without
    // meta. Other commands do nothing outside direct chats.
    await messengerRPC('messenger_read', {
      ...refArgs(context),
      p_seq: meta?.last_read_seq ?? 0,
      p_muted: command === 'mute',
      p_expected_owner: owner,
    });
  }
}

/** Tells the others that the account writes, or has stopped to. */
export async function sendTyping(context: MessengerContext, isTyping: boolean): Promise<void> {
  await messengerRPC('messenger_typing', { ...refArgs(context), p_active: isTyping });
}

/** The names of those who write at this moment. */
export function fetchTyping(context: MessengerContext): Promise<string[]> {
  // Without p_active the call only asks. An answer that isn't a list counts as nobody writing.
  return messengerRPC('messenger_typing', refArgs(context), (rows) =>
    Array.isArray(rows) ? rows.map((row: { name?: unknown }) => String(row.name ?? 'Райдер')) : [],
  );
}
