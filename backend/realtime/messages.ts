/** What travels over a connection: `[join, ref, topic, event, payload]`, always as text. */
export type Message = readonly [
  join: string | null,
  ref: string | null,
  topic: string,
  event: string,
  payload: unknown,
];

export function readMessage(text: string): Message | null {
  try {
    const message: unknown = JSON.parse(text);
    if (!Array.isArray(message) || message.length !== 5) return null;
    const [join, ref, ...names] = message.slice(0, 4) as unknown[];
    const isReadable =
      [join, ref].every((id) => id === null || typeof id === 'string') &&
      names.every((name) => typeof name === 'string');
    return isReadable ? (message as unknown as Message) : null;
  } catch {
    return null;
  }
}

/** The answer to one message; the client knows it by `join` and `ref`. */
export function replyTo(
  [join, ref, topic]: Message,
  status: 'ok' | 'error',
  response: object = {},
): Message {
  return [join, ref, topic, 'phx_reply', { status, response }];
}
