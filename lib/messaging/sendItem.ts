import { UNAUTHORIZED, whileAccount } from '@/lib/account/accountGuard';
import { fieldsOf } from '@/lib/backend/record';
import { isRefusedForGood } from '@/lib/backend/refusals';

import type { MessengerContext } from './messagePayload';
import { errorCode } from './messagingErrors';
import { fetchHistory, messengerRPC, refArgs } from './messengerApi';
import { parseMessage, type MessengerMessage } from './messengerMessage';
import type { MessengerOutboxItem } from './outbox';

/** A gateway, an overloaded database or an expired token spoke, and none of them knows the message. */
function saysNothingOfMessage(error: unknown): boolean {
  const isFromServer = !(error instanceof Error) || 'code' in error;
  return errorCode(error).includes(UNAUTHORIZED) || (isFromServer && !isRefusedForGood(error));
}

/**
 * As long as the account is the same, only an answer about the message itself may stop it. All else
 * counts as no network, also a session that can't be renewed now: the message is sent later.
 */
export async function asPassingFailure<Result>(
  isCurrent: () => boolean,
  work: () => Promise<Result>,
): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    if (isCurrent() && saysNothingOfMessage(error)) throw new Error('network', { cause: error });
    throw error;
  }
}

/** The older functions answer no message, so that it is looked for in the history. */
async function sendText({
  owner,
  id,
  context,
  peer,
  payload,
}: MessengerOutboxItem): Promise<MessengerMessage> {
  let chat: MessengerContext = context;
  if (context.kind === 'direct') {
    const args = { p_peer: peer, p_id: id, p_body: payload.text, p_expected_owner: owner };
    const conversation = await messengerRPC('dm_send', args, (answer) =>
      String(fieldsOf(answer).conversation_id),
    );
    chat = { kind: 'direct', id: conversation };
  } else {
    const args = { p_event_id: context.id, p_id: id, p_body: payload.text };
    await messengerRPC('social_send_message', args);
  }
  const echo = (await fetchHistory(owner, chat, { around: id })).find((other) => other.id === id);
  if (!echo) throw new Error('history_sync_failed');
  return echo;
}

/** Answers the message as the server has stored it. */
export function sendItem(item: MessengerOutboxItem): Promise<MessengerMessage> {
  return asPassingFailure(whileAccount(item.owner), () => {
    if (item.peer || item.legacy) return sendText(item);
    const args = {
      ...refArgs(item.context),
      p_message_id: item.id,
      p_payload: item.payload,
      p_expected_owner: item.owner,
    };
    return messengerRPC('messenger_send', args, parseMessage);
  });
}
