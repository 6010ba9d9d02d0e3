import type { Server } from 'node:http';

import { serve } from '@hono/node-server';

import { ConnectionLost } from './dev/trouble';

export type Answer = (request: Request) => Promise<Response>;

/** Opens a port; fails when it is taken. */
export function listen(answer: Answer, port: number, hostname: string): Promise<Server> {
  return new Promise((resolve, reject) => {
    const server = serve(
      {
        port,
        hostname,
        fetch: (request, { outgoing }) =>
          answer(request).catch((error: unknown) => {
            if (!(error instanceof ConnectionLost)) throw error;
            outgoing.destroy();
            return new Response(null);
          }),
      },
      () => resolve(server as Server),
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
