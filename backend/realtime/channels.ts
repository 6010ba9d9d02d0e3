import { replyTo, type Message } from './messages';

const REFUSAL = 'This backend has no change feeds yet. Ask for changes from time to time instead.';

/** Refuses each channel with its reason, so that nobody waits. */
export function answerMessage(message: Message, send: (answer: Message) => void): void {
  const [, , , event] = message;
  if (event === 'phx_join') send(replyTo(message, 'error', { reason: REFUSAL }));
  else if (event === 'heartbeat' || event === 'phx_leave') send(replyTo(message, 'ok'));
}
