import path from 'node:path';

import type { Page } from 'playwright-core';

import { createUser } from '@/backend/auth/users';
import { startBackend, type Backend } from '@/backend/server';

import { openBrowser } from './browser';

const BUILD = path.join(__dirname, '../.build/web');

export interface OpenApp {
  backend: Backend;
  riderId: string;
  /** A page that isn't open yet; the app starts signed in. */
  page: Page;
  /** The same on another phone, of this rider, of another one, or of nobody who has signed in. */
  openAnotherPhone(ownerId?: string | null): Promise<Page>;
  close(): Promise<void>;
}

/**
 * The built app in a browser, with a backend of its own and a rider who has done nothing yet;
 * `seeded` brings the riders and outings that a newcomer finds.
 */
export async function openApp(
  webRoot = process.env.WEB_ROOT ?? BUILD,
  { seeded = false } = {},
): Promise<OpenApp> {
  const backend = await startBackend({ port: 0, webRoot, seeded });
  const { id: riderId } = await createUser(backend.db, {
    phone: '+79001234567',
    phone_confirm: true,
  });
  await backend.db.query(
    `update public.profiles set name = 'Мария', city = 'Коломна', onboarding_completed = true
     where id = $1`,
    [riderId],
  );
  const browsers: (() => Promise<void>)[] = [];
  const openPhone = async (ownerId: string | null = riderId) => {
    const { context, close } = await openBrowser();
    browsers.push(close);
    if (!ownerId) return context.newPage();
    const session = { ...(await backend.signIn(ownerId)), _velqBackendUrl: backend.url };
    await context.addInitScript(
      ([key, value]) => localStorage.getItem(key) ?? localStorage.setItem(key, value),
      ['velq-secure:sb-velq-auth-token', JSON.stringify(session)] as const,
    );
    return context.newPage();
  };
  return {
    backend,
    riderId,
    page: await openPhone(),
    openAnotherPhone: openPhone,
    async close() {
      await Promise.all(browsers.map((close) => close()));
      await backend.close();
    },
  };
}
