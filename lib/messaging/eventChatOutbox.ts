import type { SocialEvent } from '@/lib/events/event';
import { eventHasEnded } from '@/lib/events/eventTiming';
import { wallTime } from '@/lib/platform/clock';

/* Event chats can't be written in yet, so there is nothing unsent on this device. */

/** Points the unsent event messages at the account. */
export function setSocialChatAccount(_accountId: string | null): void {}

/** Deletes the account's unsent event messages from this device. */
export function purgeSocialChatAccount(_accountId: string): void {}

export const socialChatOutbox = {
  /** Drops what was written for an event and not sent: the rider has left its company. */
  async discardEvent(_eventId: string): Promise<void> {},
};

/** Riders talk until the event is over; after that its chat can only be read. */
export function canSendEventMessage(event: SocialEvent, now = wallTime()): boolean {
  return event.status === 'published' && !eventHasEnded(event, now);
}
