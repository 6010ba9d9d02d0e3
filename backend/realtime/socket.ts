import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';

import { WebSocketServer, type WebSocket } from 'ws';

import type { Tokens } from '../auth/tokens';
import type { Changes } from './changes';
import { openChannels } from './channels';
import { readMessage, type Message } from './messages';

const ADDRESS = '/realtime/v1/websocket';

/** A client's longest message is a join with its tables and a token. */
const MAX_MESSAGE_BYTES = 64 * 1024;
/** Whoever reads so slowly is better off with a new connection than with old news. */
const MAX_UNREAD_BYTES = 1024 * 1024;
/** Clients send a heartbeat every 25 s. A phone that lost its network says nothing any more. */
const MAX_SILENCE_MS = 60_000;
const MAX_CONNECTIONS = 2000;
/** Many phones of one mobile network share an address. */
const MAX_CONNECTIONS_FROM_ONE_ADDRESS = 500;

interface Connection {
  readonly address: string | undefined;
  heardAt: number;
}

export interface Realtime {
  close(): void;
}

/** Holds the connections of all clients. What they say is answered in `channels.ts`. */
export function serveRealtime(server: Server, tokens: Tokens, changes: Changes): Realtime {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_MESSAGE_BYTES });
  const connections = new Map<WebSocket, Connection>();

  function hasRoomFor(address: string | undefined): boolean {
    const neighbours = [...connections.values()].filter((other) => other.address === address);
    return (
      connections.size < MAX_CONNECTIONS && neighbours.length < MAX_CONNECTIONS_FROM_ONE_ADDRESS
    );
  }

  function serve(socket: WebSocket, request: IncomingMessage, key: string): void {
    const connection = { address: request.socket.remoteAddress, heardAt: Date.now() };
    const send = (message: Message) => {
      if (socket.bufferedAmount > MAX_UNREAD_BYTES) socket.terminate();
      else if (socket.readyState === socket.OPEN) socket.send(JSON.stringify(message));
    };
    const channels = openChannels(changes, tokens, key, send);
    // A broken frame or a lost network ends this one connection; `close` follows by itself.
    socket.on('error', () => socket.terminate());
    socket.on('close', () => {
      connections.delete(socket);
      channels.close();
    });
    connections.set(socket, connection);
    socket.on('message', (data, isBinary) => {
      connection.heardAt = Date.now();
      const message = isBinary ? null : readMessage(String(data));
      if (message) channels.receive(message).catch(() => socket.terminate());
    });
  }

  async function accept(request: IncomingMessage, stream: Duplex, head: Buffer): Promise<void> {
    const refuse = (status: string) => {
      const answer = `HTTP/1.1 ${status}\r\nConnection: close\r\nContent-Length: 0\r\n\r\n`;
      stream.end(answer, () => stream.destroy());
    };
    const target = request.url ?? '';
    const address = URL.canParse(target, 'http://localhost')
      ? new URL(target, 'http://localhost')
      : null;
    if (address?.pathname !== ADDRESS) return refuse('404 Not Found');
    const key = address.searchParams.get('apikey') ?? '';
    const isKnown = await tokens.verify(key).then(Boolean, () => false);
    if (!isKnown) return refuse('401 Unauthorized');
    if (!hasRoomFor(request.socket.remoteAddress)) return refuse('503 Service Unavailable');
    sockets.handleUpgrade(request, stream, head, (socket) => serve(socket, request, key));
  }

  server.on('upgrade', (request, stream, head) => {
    // First of all: the network may go at any moment, also while the key is being checked.
    stream.on('error', () => stream.destroy());
    accept(request, stream, head).catch((error: unknown) => {
      console.error('[Realtime]', error);
      stream.destroy();
    });
  });

  const inspection = setInterval(() => {
    const limit = Date.now() - MAX_SILENCE_MS;
    for (const [socket, { heardAt }] of connections) if (heardAt < limit) socket.terminate();
  }, MAX_SILENCE_MS / 4);

  return {
    close() {
      clearInterval(inspection);
      for (const socket of connections.keys()) socket.terminate();
      sockets.close();
    },
  };
}
