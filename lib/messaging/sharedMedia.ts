import type { MessengerContext } from './messagePayload';
import { messengerRPC, refArgs } from './messengerApi';
import { parseMessages, type MessengerMessage } from './messengerMessage';

/** A page with fewer messages is the last one. */
export const SHARED_MEDIA_PAGE = 20;

/** Messages of the conversation that carry files, newest first. */
export function fetchSharedMedia(
  context: MessengerContext,
  before?: number,
): Promise<MessengerMessage[]> {
  const args = { ...refArgs(context), ...(before !== undefined && { p_before: before }) };
  return messengerRPC('messenger_shared_media', args, parseMessages);
}
