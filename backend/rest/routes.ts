import type { PGlite } from '@electric-sql/pglite';
import { Hono } from 'hono';

import { callerOf, type Tokens } from '../auth/tokens';
import { readCatalog, type Catalog } from './catalog';
import { restError } from './errors';
import { answerFunction } from './functions';
import { answerTable } from './tables';

/** Tables and functions, the way PostgREST offers them. */
export function restRoutes(db: PGlite, tokens: Tokens): Hono {
  let known: Catalog | undefined;
  /** Shared: after a start all phones come at once, and each would wait for the looks of all. */
  let looking: Promise<Catalog> | undefined;
  /** Looks again when something seems to be missing: it may have been created meanwhile. */
  async function catalog(missing: (catalog: Catalog) => boolean): Promise<Catalog> {
    if (known && !missing(known)) return known;
    looking ??= readCatalog(db).finally(() => {
      looking = undefined;
    });
    known = await looking;
    return known;
  }

  const app = new Hono();
  app.post('/rpc/:name', async ({ req }) => {
    const caller = await callerOf(tokens, req.raw);
    return answerFunction(db, catalog, caller, req.param('name'), req.raw);
  });
  app.get('/rpc/:name', async ({ req }) => {
    const caller = await callerOf(tokens, req.raw);
    return answerFunction(db, catalog, caller, req.param('name'), req.raw);
  });
  app.all('/:name', async ({ req }) => {
    const caller = await callerOf(tokens, req.raw);
    const name = req.param('name');
    const current = await catalog(({ relations }) => !relations.has(name));
    const relation = current.relations.get(name);
    if (!relation) {
      throw restError(
        404,
        'PGRST205',
        `Could not find the table 'public.${name}' in the schema cache`,
      );
    }
    return answerTable(db, current, caller, relation, req.raw);
  });
  return app;
}
