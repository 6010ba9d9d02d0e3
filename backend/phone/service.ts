import { Hono, type Context } from 'hono';
import { cors } from 'hono/cors';

import { SUPPORT_EMAIL } from '../settings';
import { pageRoutes } from '../web/pages';
import { createPhoneChecks, type PhoneCheckOptions } from './checks';
import { phoneRoutes } from './routes';

interface PhoneServiceOptions extends PhoneCheckOptions {
  readonly callSecret: string;
  readonly supportEmail?: string;
  /** Behind a proxy that names the sender in `X-Forwarded-For`. */
  readonly trustProxy?: boolean;
}

/** The last entry is the one that our own proxy wrote; those before it are the sender's word. */
function forwardedFor(context: Context): string | null {
  return context.req.header('x-forwarded-for')?.split(',').at(-1)?.trim() || null;
}

/** What a hosted project lacks: sign-in by a call, and the public pages. */
export function createPhoneService(options: PhoneServiceOptions): Hono {
  const { callSecret, supportEmail = SUPPORT_EMAIL, trustProxy = false } = options;
  const app = new Hono();
  app.use('/api/*', cors({ origin: '*', allowMethods: ['POST'], maxAge: 3600 }));
  app.route(
    '/api/mobile-auth',
    phoneRoutes(createPhoneChecks(options), {
      callSecret,
      clientOf: trustProxy ? forwardedFor : () => null,
    }),
  );
  app.route('/', pageRoutes(supportEmail));
  return app;
}
