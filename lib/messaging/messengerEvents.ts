import type { MessengerMessage } from './messengerMessage';

/** What has changed: the outbox, a read mark, or a queued message that has arrived. */
export type MessengerEvent =
  | 'outbox'
  | 'read'
  | { type: 'confirmed'; owner: string; message: MessengerMessage; peer?: string };

type Listener = (event: MessengerEvent) => void;

const listeners = new Set<Listener>();

export function subscribeMessenger(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function announce(event: MessengerEvent = 'outbox'): void {
  for (const listener of [...listeners]) listener(event);
}
