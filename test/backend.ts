import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';

import { PGlite } from '@electric-sql/pglite';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';

import { createUser } from '@/backend/auth/users';
import type { Session } from '@/backend/auth/sessions';
import { exactTime } from '@/backend/database/clock';
import { migrate, schemaFingerprint } from '@/backend/database/migrations';
import { startBackend, type Backend, type BackendOptions } from '@/backend/server';
import { SUPABASE_URL } from '@/lib/config/settings';

/*
 * The real local backend inside the test's process:
 *
 *   let backend: TestBackend;
 *   beforeAll(async () => { backend = await startTestBackend(); });
 *   afterAll(() => backend.close());
 *
 * While it runs, whatever the app fetches from its own backend's address arrives here, so the
 * app's client in `@/lib/backend/client` needs no settings. Other addresses can't be reached.
 */

export interface TestRider {
  readonly id: string;
  readonly phone: string;
  readonly session: Session;
  /** A client of this rider's own, beside the app's. */
  readonly client: SupabaseClient;
}

export interface TestBackend extends Backend {
  /** Where it listens when it was started with a port: for what doesn't go through `fetch`. */
  readonly serverUrl: string;
  /** A client that is not signed in. */
  createClient(): SupabaseClient;
  /** A rider with a confirmed phone, ready to ride; `profile` fills further columns. */
  createRider(name?: string, profile?: Record<string, unknown>): Promise<TestRider>;
}

const TEMPLATES = path.resolve(__dirname, '../.build/test-backend');

/** Templates of earlier SQL; a young one may still serve another run. */
function removeOldTemplates(): void {
  for (const name of readdirSync(TEMPLATES)) {
    const file = path.join(TEMPLATES, name);
    const age = Date.now() - (statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0);
    if (age > 3_600_000) rmSync(file, { recursive: true, force: true });
  }
}

async function prepare(file: string): Promise<void> {
  const db = await PGlite.create({ initDbStartParams: ['--wal-segsize=1'] });
  let dump: Blob;
  try {
    await migrate(db);
    dump = await db.dumpDataDir('none');
  } finally {
    await db.close();
  }
  removeOldTemplates();
  const draft = `${file}.${process.pid}`;
  writeFileSync(draft, Buffer.from(await dump.arrayBuffer()));
  renameSync(draft, file);
}

/** On a slow machine another process may have taken the turn over, and ended it. */
const release = (turn: string) => rmSync(turn, { recursive: true, force: true });

/** Makes the folder, unless another process has it. One that was left behind doesn't count. */
function takeTurn(folder: string): boolean {
  const age = Date.now() - (statSync(folder, { throwIfNoEntry: false })?.mtimeMs ?? Date.now());
  if (age > 60_000) release(folder);
  try {
    mkdirSync(folder);
    return true;
  } catch {
    return false;
  }
}

/**
 * A migrated database as one file, made anew when the SQL changes. Tests begin side by side: one
 * makes it, the others wait.
 */
async function template(): Promise<Blob> {
  const file = path.join(TEMPLATES, `${schemaFingerprint()}.tar`);
  mkdirSync(TEMPLATES, { recursive: true });
  while (!existsSync(file)) {
    const turn = `${file}.turn`;
    if (takeTurn(turn)) await prepare(file).finally(() => release(turn));
    else await setTimeout(100);
  }
  return new Blob([readFileSync(file)]);
}

export async function startTestBackend(
  options: Omit<BackendOptions, 'db' | 'dataDir'> = {},
): Promise<TestBackend> {
  const db = await PGlite.create({ loadDataDir: await template(), extensions: { exactTime } });
  const backend = await startBackend({ ...options, db });
  const realFetch = globalThis.fetch;
  globalThis.fetch = async (input, init) => {
    const address = input instanceof Request ? input.url : String(input);
    if (address.startsWith(`${SUPABASE_URL}/`)) return backend.fetch(input, init);
    throw new TypeError(`fetch failed: a test has no network (${address})`);
  };

  let riders = 0;
  const newClient = () =>
    createClient(SUPABASE_URL, backend.key, {
      auth: { persistSession: false, autoRefreshToken: false },
      global: { fetch: backend.fetch },
    });

  return {
    ...backend,
    url: SUPABASE_URL,
    serverUrl: backend.url,
    createClient: newClient,
    async createRider(name = 'Мария', profile = {}) {
      riders += 1;
      const phone = `+7900000${String(riders).padStart(4, '0')}`;
      const { id } = await createUser(backend.db, { phone, phone_confirm: true });
      const session = await backend.signIn(id);
      const client = newClient();
      await client.auth.setSession(session);
      const { error } = await client
        .from('profiles')
        .update({ name, onboarding_completed: true, ...profile })
        .eq('id', id);
      if (error) throw error;
      return { id, phone, session, client };
    },
    async close() {
      globalThis.fetch = realFetch;
      await backend.close();
    },
  };
}
