/*
 * Answers forecast requests over HTTP. The query is checked before the source is asked, so a bad
 * place gives 400 even when there is no source. A failing source is logged and gives the same 503
 * as a missing one.
 */
import { Hono } from 'hono';
import { cors } from 'hono/cors';

import { jsonResponse } from '../http';
import type { ForecastSource, Place } from './forecast';

const ENVELOPE_VERSION = 1;

function isZone(name: string): boolean {
  try {
    // The constructor throws a RangeError for a zone it doesn't know.
    return !!new Intl.DateTimeFormat('en', { timeZone: name });
  } catch {
    return false;
  }
}

function placeOf(query: Record<string, string>): Place | null {
  const { latitude, longitude, timezone = 'auto' } = query;
  // `Number('')` would be 0, a valid coordinate, so empty or missing text becomes NaN, which fails
  // both comparisons below.
  const [north, east] = [latitude, longitude].map((text) => (text ? Number(text) : NaN));
  const isPlace = Math.abs(north!) <= 90 && Math.abs(east!) <= 180;
  if (!isPlace || !(timezone === 'auto' || isZone(timezone))) return null;
  return { latitude: north!, longitude: east!, timezone };
}

/** `/weather/v1`: forecasts for the places of outings and races; 503 without a source. */
export function weatherRoutes(source: ForecastSource | null): Hono {
  const app = new Hono();
  app.use('*', cors({ origin: '*', allowMethods: ['GET'], maxAge: 3600 }));
  app.get('/forecast', async (c) => {
    const place = placeOf(c.req.query());
    if (!place) return jsonResponse(400, { message: 'A latitude and a longitude are needed' });
    // With a null source the whole chain, `catch` included, is skipped and gives undefined.
    const forecast = await source?.(place).catch((error: Error) => {
      console.error('[Weather]', error.message);
      return null;
    });
    if (!forecast) return jsonResponse(503, { message: 'There is no forecast now' });
    return c.json({ version: ENVELOPE_VERSION, ...forecast });
  });
  return app;
}
