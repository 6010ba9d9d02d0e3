import type { Server } from 'node:http';

import { WebSocketServer, type WebSocket } from 'ws';

import type { Tokens } from '../auth/tokens';

const ADDRESS = '/realtime/v1/websocket';
const REFUSAL = 'This backend has no change feeds yet. Ask for changes from time to time instead.';

/** `[join, ref, topic, event, payload]`, as the client writes its messages. */
type Message = [
  join: string | null,
  ref: string | null,
  topic: string,
  event: string,
  payload: unknown,
];

function readMessage(text: string): Message | null {
  try {
    const message: unknown = JSON.parse(text);
    return Array.isArray(message) && message.length === 5 ? (message as Message) : null;
  } catch {
    return null;
  }
}

function serve(socket: WebSocket): void {
  socket.on('message', (data, isBinary) => {
    const message = isBinary ? null : readMessage(String(data));
    if (!message) return;
    const [join, ref, topic, event] = message;
    const reply = (status: 'ok' | 'error', response: object) =>
      socket.send(JSON.stringify([join, ref, topic, 'phx_reply', { status, response }]));
    if (event === 'phx_join') reply('error', { reason: REFUSAL });
    else if (event === 'heartbeat' || event === 'phx_leave') reply('ok', {});
  });
}

/** Takes the client's connection and refuses each channel with its reason, so that nobody waits. */
export function serveRealtime(server: Server, tokens: Tokens): { close(): void } {
  const sockets = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request, stream, head) => {
    const address = new URL(request.url ?? '/', 'http://localhost');
    const refuse = (status: string) => stream.end(`HTTP/1.1 ${status}\r\n\r\n`);
    if (address.pathname !== ADDRESS) return refuse('404 Not Found');
    tokens.verify(address.searchParams.get('apikey') ?? '').then(
      () => sockets.handleUpgrade(request, stream, head, serve),
      () => refuse('401 Unauthorized'),
    );
  });
  return {
    close() {
      for (const socket of sockets.clients) socket.terminate();
      sockets.close();
    },
  };
}
