import type { MessengerContext } from './messagePayload';
import type { MessengerMessage } from './messengerMessage';

/** What has changed: the outbox, a read mark, a queued message that has arrived, a chat that is lost. */
export type MessengerEvent =
  | 'outbox'
  | 'read'
  | { type: 'confirmed'; owner: string; message: MessengerMessage; peer?: string }
  | { type: 'lost'; owner: string; context: MessengerContext };

type Listener = (event: MessengerEvent) => void;

const listeners = new Set<Listener>();

export function subscribeMessenger(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function announce(event: MessengerEvent = 'outbox'): void {
  for (const listener of [...listeners]) listener(event);
}
