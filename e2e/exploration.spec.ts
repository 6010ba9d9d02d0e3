import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { addServerRides } from '@/test/serverRides';

import { openApp, type OpenApp } from './openApp';

/* A rider sees on a new phone what earlier rides have explored. */

let app: OpenApp;
before(async () => {
  app = await openApp();
});
after(() => app.close());

test('rides become land, the server confirms it, and it stays without a network', async () => {
  const { page, backend, riderId } = app;
  await addServerRides(backend, riderId, { points: 900 });
  const received = page.getByText('Получено', { exact: true }).first();
  const isReceived = async () => {
    await page.goto(`${backend.url}/exploration`);
    await page.getByLabel('Награды исследования').click();
    return received.waitFor({ timeout: 10_000 }).then(
      () => true,
      () => false,
    );
  };
  // The server may still be at it.
  let visits = 1;
  while (!(await isReceived())) assert.ok((visits += 1) < 8);
  // Ten kilometres, with a hundred metres to each side.
  const area = page.getByLabel(/^2 км² открыто$/);
  await area.waitFor();

  await page.route('**/rpc/exploration_*', (route) => route.abort());
  await page.reload();
  await area.waitFor();
  await page.getByLabel('Карта исследованной территории').waitFor();
});
