import type { Server } from 'node:http';

import { serve, type HttpBindings } from '@hono/node-server';

import { ConnectionLost } from './dev/trouble';

/** `connection` is missing when a request comes from within the process. */
export type Answer = (request: Request, connection?: HttpBindings) => Promise<Response>;

/** Opens a port; fails when it is taken. */
export function listen(answer: Answer, port: number, hostname: string): Promise<Server> {
  return new Promise((resolve, reject) => {
    const server = serve(
      {
        port,
        hostname,
        fetch: (request, connection) =>
          answer(request, connection as HttpBindings).catch((error: unknown) => {
            if (!(error instanceof ConnectionLost)) throw error;
            connection.outgoing.destroy();
            return new Response(null);
          }),
      },
      () => {
        server.off('error', reject);
        // Out of file handles, say: those who are connected go on.
        server.on('error', (error) => console.error('[Port]', error.message));
        resolve(server as Server);
      },
    );
    server.once('error', reject);
  });
}

/** `fetch` without a network. A caller that gives up gets its own reason at once. */
export function inProcessFetch(answer: Answer): typeof fetch {
  return async (input, init) => {
    const { signal, ...rest } = init ?? {};
    signal?.throwIfAborted();
    const response = answer(new Request(input, rest));
    if (!signal) return response;
    return new Promise<Response>((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason as Error), { once: true });
      response.then(resolve, reject);
    });
  };
}
