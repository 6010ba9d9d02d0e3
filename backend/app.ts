/*
 * Assembles the HTTP application out of parts that its caller has built. Hono runs middleware in
 * the order of registration, so a request meets CORS first, then the project key check and the
 * body limit where they apply, and only then the routes of its area. What a handler throws ends in
 * `onError`, which turns known errors into their own answers and the rest into a plain 500.
 */
import type { PGlite } from '@electric-sql/pglite';
import { Hono } from 'hono';
import { cors } from 'hono/cors';

import { authRoutes } from './auth/routes';
import type { Sessions } from './auth/sessions';
import { assertProjectKey, type Tokens } from './auth/tokens';
import { devRoutes } from './dev/routes';
import type { Trouble } from './dev/trouble';
import { errorResponse, HttpError, jsonResponse, limitBody } from './http';
import type { Project } from './phone/accounts';
import type { PhoneChecks, StartedCheck } from './phone/checks';
import { phoneRoutes } from './phone/routes';
import { pushRoutes, type OpenPages } from './push/openPages';
import { fromDatabase, isDatabaseError } from './rest/errors';
import { restRoutes } from './rest/routes';
import type { Files } from './storage/files';
import { createObjects } from './storage/objects';
import { resumableRoutes } from './storage/resumable';
import { storageRoutes } from './storage/routes';
import { supportRoutes } from './support/routes';
import { pageRoutes } from './web/pages';
import type { ForecastSource } from './weather/forecast';
import { weatherRoutes } from './weather/routes';

/**
 * The app opens and closes none of these; it only hands them on to the routes, so their lifetime
 * is the caller's concern.
 */
interface AppParts {
  readonly db: PGlite;
  readonly files: Files;
  readonly tokens: Tokens;
  readonly sessions: Sessions;
  readonly trouble: Trouble;
  readonly checks: PhoneChecks;
  readonly openPages: OpenPages;
  /** This very backend, as the services beside it reach it. */
  readonly project: Project;
  readonly webRoot?: string;
  readonly supportEmail: string;
  readonly forecasts: ForecastSource;
  readonly onPhoneCheck: (check: StartedCheck) => void;
}

/** The longest that the app sends is a diagnostic report: 2,000,000 characters, two bytes each. */
const MAX_BODY_BYTES = 4 * 1024 * 1024;

/** Every address that the backend answers. */
export function createApp(parts: AppParts): Hono {
  const { db, files, tokens, sessions, trouble, checks, onPhoneCheck } = parts;
  const app = new Hono();
  app.use(
    '*',
    cors({
      origin: '*',
      allowMethods: ['GET', 'HEAD', 'POST', 'PUT', 'PATCH', 'DELETE', 'OPTIONS'],
      exposeHeaders: [
        'Content-Range',
        'Date',
        'Location',
        'Upload-Offset',
        'Upload-Length',
        'Tus-Resumable',
        'X-Supabase-Api-Version',
      ],
      maxAge: 3600,
    }),
  );
  // CORS has to stand before this check: a browser's preflight carries no `apikey` header, and
  // `cors` answers it without going on to the next handler.
  for (const area of ['/rest/v1/*', '/auth/v1/*']) {
    app.use(area, async (c, next) => {
      await assertProjectKey(tokens, c.req.raw);
      return next();
    });
  }
  // The areas share one error object. As this limit is registered after the key check, a request
  // without a key gets its 401 first. The limit of 4,194,304 bytes leaves some room above the
  // 4,000,000 of a full report. Storage isn't among these areas, so uploads aren't held to it
  // here.
  const tooLong = new HttpError(413, { message: 'Payload too large' });
  for (const area of ['/rest/v1/*', '/auth/v1/*', '/dev/*']) {
    app.use(area, limitBody(MAX_BODY_BYTES, tooLong));
  }
  app.route('/rest/v1', restRoutes(db, tokens));
  app.route('/auth/v1', authRoutes(db, tokens, sessions));
  // Resumable and plain storage routes get the same `objects`, so both work on one view of
  // database and files.
  const objects = createObjects(db, files);
  // Stands before `/storage/v1` because Hono tries matching handlers in the order of registration,
  // and a broader pattern there would otherwise come first.
  app.route('/storage/v1/upload/resumable', resumableRoutes(db, files, objects, tokens));
  app.route('/storage/v1', storageRoutes(objects, tokens));
  app.route('/api/mobile-auth', phoneRoutes(checks, { onStart: onPhoneCheck }));
  app.route('/api/app-support', supportRoutes(parts.project));
  app.route('/weather/v1', weatherRoutes(parts.forecasts));
  app.route('/dev', devRoutes(db, checks, trouble));
  app.route('/dev/pushes', pushRoutes(parts.openPages));

  // Pages hang on the root and so come last: an earlier route that matches has answered already.
  app.route('/', pageRoutes(parts.supportEmail, parts.webRoot));

  app.notFound(() => jsonResponse(404, { message: 'Not Found' }));
  app.onError((error) => {
    if (error instanceof HttpError) return errorResponse(error);
    // V8 reports an exhausted stack as "Maximum call stack size exceeded". The text is checked
    // because other range errors, such as an invalid array length, are no sign of deep nesting and
    // belong to the 500 below.
    if (error instanceof RangeError && error.message.includes('call stack')) {
      return jsonResponse(400, { message: 'The request is nested too deeply' });
    }
    // "Data exception": a value of the request was none that its type or the statement takes.
    if (isDatabaseError(error) && error.code.startsWith('22')) {
      // For example, 22P02 for text that is no UUID ends here, while a 23505 that nobody caught
      // goes on to the 500.
      return errorResponse(fromDatabase(error, false));
    }
    // The details go to the log only; the client learns no more than that something failed.
    console.error(error);
    return jsonResponse(500, { code: 'unexpected_failure', message: 'Internal error' });
  });
  return app;
}
