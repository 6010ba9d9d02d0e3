/*
 * Turns requests about a phone check into calls of `PhoneChecks` and its answers into JSON. The
 * handlers share no state of their own: they take a JSON object from the body and pass its fields
 * on unchecked, so `start`, `status` and `demo` must cope with values of whatever type. What a
 * handler throws ends in `onError`, which gives failures one shape.
 */
import { createHash, timingSafeEqual } from 'node:crypto';

import { Hono } from 'hono';

import { bearer } from '../auth/tokens';
import { errorResponse, HttpError, isRecord, limitBody, readJson } from '../http';
import type { PhoneChecks, StartedCheck } from './checks';
import { phoneError } from './errors';
import { senderOf } from './sender';

/** Anyone on the internet may ask here, and all questions are short. */
const MAX_BODY_BYTES = 4096;

export interface PhoneRouteOptions {
  /** Shared with the telephone provider, who reports incoming calls; none switches that off. */
  readonly callSecret?: string;
  /** Behind a proxy that names the sender in `X-Forwarded-For`. */
  readonly trustProxy?: boolean;
  readonly onStart?: (check: StartedCheck) => void;
}

/**
 * `timingSafeEqual` throws when its inputs differ in length. Two SHA-256 digests are 32 bytes
 * each, so a guess of whatever length is compared normally.
 */
const digest = (text: string) => createHash('sha256').update(text).digest();

async function body(request: Request): Promise<Record<string, unknown>> {
  const value = await readJson(request);
  if (isRecord(value)) return value;
  throw phoneError('INVALID_REQUEST');
}

/** `/api/mobile-auth`: riders sign in by calling from their phone. */
export function phoneRoutes(checks: PhoneChecks, options: PhoneRouteOptions = {}): Hono {
  const { callSecret, trustProxy = false, onStart } = options;
  const app = new Hono();
  app.use('*', limitBody(MAX_BODY_BYTES, phoneError('INVALID_REQUEST')));

  app.post('/start', async (c) => {
    const { phone, mode } = await body(c.req.raw);
    const check = await checks.start({
      phone,
      mode,
      accessToken: bearer(c.req.raw),
      sender: senderOf(c, trustProxy),
    });
    // Runs only after `start` has succeeded, and before the answer leaves.
    onStart?.(check);
    return c.json(check);
  });

  app.post('/status', async (c) => {
    const { verification_id: id, challenge } = await body(c.req.raw);
    return c.json(await checks.status(id, challenge));
  });

  app.post('/demo', async (c) => c.json(await checks.demo((await body(c.req.raw)).phone)));

  app.post('/incoming-call', async (c) => {
    const given = bearer(c.req.raw);
    // Without a `callSecret` reports are refused here, before their body is read.
    if (!callSecret || !given || !timingSafeEqual(digest(given), digest(callSecret))) {
      throw phoneError('UNAUTHORIZED');
    }
    const { from, to } = await body(c.req.raw);
    return c.json({ accepted: await checks.called(String(from), String(to)) });
  });

  app.onError((error) => {
    if (error instanceof HttpError) return errorResponse(error);
    // The message stays in the log; the caller learns only the general code.
    console.error('[Phone check]', error.message);
    return errorResponse(phoneError('UPSTREAM_UNAVAILABLE'));
  });
  return app;
}
