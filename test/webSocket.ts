import WebSocket from 'ws';

import { SUPABASE_URL } from '@/lib/config/settings';

/*
 * Import this before the app's client: Node 20 has no sockets for it. The app's own address then
 * leads to the port of the test's backend.
 */

let server = '';

class RedirectedSocket extends WebSocket {
  constructor(address: string | URL, protocols?: string | string[]) {
    super(String(address).replace(SUPABASE_URL.replace(/^http/, 'ws'), server), protocols);
  }
}
(globalThis as { WebSocket?: unknown }).WebSocket = RedirectedSocket;

/** Lets the app listen to a backend that was started with a port. */
export function connectSockets({ serverUrl }: { serverUrl: string }): void {
  server = serverUrl.replace(/^http/, 'ws');
}
