import { Hono } from 'hono';
import { streamSSE } from 'hono/streaming';

import type { Push, PushService } from './pushService';

/**
 * The push service of trials: what goes to phones otherwise reaches the open page of a browser.
 */
export interface OpenPages extends PushService {
  /** Answers how to end it. */
  listen(token: string, show: (push: Push) => void): () => void;
}

export function createOpenPages(): OpenPages {
  const pages = new Map<string, (push: Push) => void>();
  return {
    listen(token, show) {
      pages.set(token, show);
      return () => {
        if (pages.get(token) === show) pages.delete(token);
      };
    },
    async send(pushes) {
      return pushes.map((push) => {
        const show = pages.get(push.token);
        show?.(push);
        // A phone without a network gets its pushes later, too.
        return { outcome: show ? 'sent' : 'later' };
      });
    },
    findGone: async () => [],
  };
}

const KEEP_ALIVE_MS = 25_000;

/** `/dev/pushes/TOKEN`: the pushes for one page, as they come. */
export function pushRoutes(pages: OpenPages): Hono {
  const app = new Hono();
  app.get('/:token', (c) =>
    streamSSE(c, async (stream) => {
      const stop = pages.listen(c.req.param('token'), ({ notification, title, body, data }) => {
        const shown = { id: notification, title, body, data };
        void stream.writeSSE({ event: 'push', data: JSON.stringify(shown) });
      });
      stream.onAbort(stop);
      while (!stream.aborted) {
        await stream.writeSSE({ event: 'waiting', data: '' });
        await stream.sleep(KEEP_ALIVE_MS);
      }
    }),
  );
  return app;
}
