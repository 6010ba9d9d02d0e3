import { callBackend } from '@/lib/account/callBackend';
import type { SocialEvent } from '@/lib/events/event';
import { eventHasEnded } from '@/lib/events/eventTiming';
import { ownerTexts } from '@/lib/platform/ownerTexts';
import { serverTime } from '@/lib/time/serverTime';

import { ChatOutbox, parseEventQueue, type EventChatMessage } from './chatOutbox';
import { cacheEventMessages } from './eventChatHistory';

/*
 * What earlier versions had not sent in the chats of events. The messenger takes it over once for
 * each account; until then it waits here.
 */

const stored = ownerTexts('velq-event-chat', 'event_outbox');
let selected: string | null = null;

async function send(message: EventChatMessage, userId: string): Promise<EventChatMessage> {
  const args = { p_event_id: message.event_id, p_id: message.id, p_body: message.body };
  const row = await callBackend(
    'social_send_message',
    args,
    (answer) => answer as EventChatMessage,
    { owner: userId, refusal: 'Аккаунт изменился.' },
  );
  await cacheEventMessages(userId, message.event_id, [row]);
  return row;
}

export const socialChatOutbox = new ChatOutbox(
  {
    selectAccount: (userId) => void (selected = userId),
    read: () => (selected ? stored.read(selected) : null),
    write(text) {
      if (!selected) throw new Error('Аккаунт изменился.');
      stored.write(selected, text);
    },
    clear() {
      if (selected) stored.remove(selected);
    },
  },
  send,
);

/** Points the unsent event messages at the account. */
export function setSocialChatAccount(accountId: string | null): void {
  socialChatOutbox.setAccount(accountId);
}

/** Deletes the account's unsent event messages from this device. */
export function purgeSocialChatAccount(accountId: string): void {
  stored.remove(accountId);
  if (selected !== accountId) return;
  socialChatOutbox.setAccount(null);
  socialChatOutbox.setAccount(accountId);
}

export function readLegacyEventQueue(accountId: string) {
  const text = stored.read(accountId);
  const queue = parseEventQueue(text, accountId);
  if (queue.userId !== undefined && queue.userId !== accountId) throw new Error('account_changed');
  return queue;
}

export function clearLegacyEventQueue(accountId: string): void {
  stored.remove(accountId);
}

/** Riders talk until the event is over; after that its chat can only be read. */
export function canSendEventMessage(event: SocialEvent, now = serverTime()): boolean {
  return event.status === 'published' && !eventHasEnded(event, now);
}
