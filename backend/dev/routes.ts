import type { PGlite } from '@electric-sql/pglite';
import { Hono } from 'hono';

import { isRecord, readJson } from '../http';
import type { PhoneChecks } from '../phone/checks';
import { isTroubleKind, TROUBLES, type Trouble } from './trouble';

/** Rings from `phone`; without another number, at the one that its latest check offered. */
export async function playCall(
  db: PGlite,
  checks: PhoneChecks,
  phone: string,
  callNumber?: string,
): Promise<boolean> {
  if (callNumber) return checks.called(phone, callNumber);
  const { rows } = await db.query<{ call_number: string }>(
    'select call_number from private.phone_checks where phone = $1 order by created_at desc limit 1',
    [phone],
  );
  return rows[0] ? checks.called(phone, rows[0].call_number) : false;
}

/** Switches that exist only in the local backend; README.md shows how to use them. */
export function devRoutes(db: PGlite, checks: PhoneChecks, trouble: Trouble): Hono {
  const app = new Hono();
  const read = async (request: Request) => {
    const body = await readJson(request);
    return isRecord(body) ? body : {};
  };

  app.post('/call', async (c) => {
    const { phone } = await read(c.req.raw);
    return c.json({ accepted: await playCall(db, checks, String(phone)) });
  });

  app.post('/trouble', async (c) => {
    const { kind, count = 1, match = '' } = await read(c.req.raw);
    if (!isTroubleKind(kind) || typeof count !== 'number') {
      return c.json({ message: `kind is one of ${TROUBLES.join(', ')}; count is a number` }, 400);
    }
    trouble.add(kind, count, String(match));
    return c.json({ kind, count, match });
  });

  app.post('/delay', async (c) => {
    const milliseconds = Number((await read(c.req.raw)).milliseconds);
    trouble.setDelay(Number.isFinite(milliseconds) ? Math.max(0, milliseconds) : 0);
    return c.json({ milliseconds });
  });

  app.post('/clear', (c) => {
    trouble.clear();
    return c.json({});
  });
  return app;
}
