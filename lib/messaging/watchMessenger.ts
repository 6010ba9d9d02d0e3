/*
 * Follows changes to one conversation, whether direct, event or team, by subscribing to the table
 * that holds its messages and passing on only its own rows.
 */
import { whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthEpoch } from '@/lib/account/identity';

import { followChanges } from './changeFeed';
import { contextKey, type MessengerContext } from './messagePayload';

const TABLES: Record<MessengerContext['kind'], [table: string, column: string]> = {
  direct: ['dm_messages', 'conversation_id'],
  event: ['social_messages', 'event_id'],
  team: ['club_messages', 'club_id'],
};

/** Calls back whenever something in the conversation may have changed. */
export function watchMessenger(
  owner: string,
  context: MessengerContext,
  callback: () => void,
): () => void {
  const [table, column] = TABLES[context.kind];
  // The feed's name carries owner, conversation and auth epoch, so a subscription made under
  // another epoch never shares a name with this one.
  return followChanges({
    name: `messenger:${owner}:${contextKey(context)}:${getSocialAuthEpoch()}`,
    tables: [{ table, filter: `${column}=eq.${context.id}` }],
    isCurrent: whileAccount(owner),
    onChange: callback,
  });
}
