import { Hono } from 'hono';
import { cors } from 'hono/cors';

import { SUPPORT_EMAIL } from '../settings';
import { supportRoutes } from '../support/routes';
import { createRelay } from '../weather/relay';
import { weatherRoutes } from '../weather/routes';
import { pageRoutes } from '../web/pages';
import { createPhoneChecks, type PhoneCheckOptions } from './checks';
import { phoneRoutes, type PhoneRouteOptions } from './routes';

interface PhoneServiceOptions extends PhoneCheckOptions, Omit<PhoneRouteOptions, 'onStart'> {
  readonly callSecret: string;
  readonly supportEmail?: string;
  /** The service whose forecasts are passed on; without one there are none. */
  readonly forecastAddress?: string;
  /** The web build: shared links of events lead there. */
  readonly webRoot?: string;
}

/** What a hosted project lacks: sign-in by a call, support, the weather, and the public pages. */
export function createPhoneService(options: PhoneServiceOptions): Hono {
  const { callSecret, trustProxy, supportEmail = SUPPORT_EMAIL, forecastAddress } = options;
  const app = new Hono();
  app.use('/api/*', cors({ origin: '*', allowMethods: ['GET', 'POST'], maxAge: 3600 }));
  app.route(
    '/api/mobile-auth',
    phoneRoutes(createPhoneChecks(options), { callSecret, trustProxy }),
  );
  app.route('/api/app-support', supportRoutes(options.project));
  app.route('/weather/v1', weatherRoutes(forecastAddress ? createRelay(forecastAddress) : null));
  app.route('/', pageRoutes(supportEmail, options.webRoot));
  return app;
}
