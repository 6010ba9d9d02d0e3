import { secureStore } from '@/lib/platform/secureStore';
import { takeTurns } from '@/lib/platform/turns';

import { isEventId } from './eventUrl';

/*
 * The event that a link or a push pointed at before the rider could open it: it waits here, over a
 * restart too, until the rider has signed in and is set up.
 */

const KEY = 'social_pending_event';

type Listener = (eventId: string | null) => void;

const listeners = new Set<Listener>();
let pending: string | null = null;
/** Saving and acknowledging may race each other: they apply in the order they were called. */
const inTurn = takeTurns();

function publish(eventId: string | null): void {
  pending = eventId;
  for (const listener of [...listeners]) listener(eventId);
}

export function subscribePendingEvent(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export async function savePendingEventId(eventId: string): Promise<void> {
  if (!isEventId(eventId)) throw new Error('Некорректная ссылка события');
  const id = eventId.toLowerCase();
  await inTurn(async () => {
    await secureStore.setItem(KEY, id);
    publish(id);
  });
}

export function hydratePendingEventId(): Promise<string | null> {
  return inTurn(async () => {
    const stored = await secureStore.getItem(KEY);
    pending = isEventId(stored) ? stored : null;
    return pending;
  });
}

/** Forgets the event once it is open. A newer one that was saved meanwhile stays. */
export async function acknowledgePendingEventId(eventId: string): Promise<boolean> {
  if (!isEventId(eventId)) return false;
  return inTurn(async () => {
    const stored = await secureStore.getItem(KEY);
    if (stored?.toLowerCase() !== eventId.toLowerCase()) return false;
    await secureStore.removeItem(KEY);
    publish(null);
    return true;
  });
}

/** Takes the pending event out, whatever it is. */
export function consumePendingEventId(): Promise<string | null> {
  return inTurn(async () => {
    const eventId = pending ?? (await secureStore.getItem(KEY));
    await secureStore.removeItem(KEY);
    publish(null);
    return isEventId(eventId) ? eventId : null;
  });
}
