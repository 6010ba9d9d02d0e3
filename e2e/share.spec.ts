import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { after, before, test } from 'node:test';

import type { Page } from 'playwright-core';

import { addServerRides } from '@/test/serverRides';

import { openApp, type OpenApp } from './openApp';

/* The picture of a ride, from its result to the file that leaves the app. */

let app: OpenApp;
let page: Page;

before(async () => {
  app = await openApp();
  page = app.page;
});
after(() => app.close());

/** Width and height, as a PNG's header says. */
async function savedSize(format: string): Promise<number[]> {
  await page.getByRole('radio', { name: format }).click();
  await page.getByRole('button', { name: 'Создать карточку' }).click();
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Отправить' }).click();
  const file = await readFile(await (await download).path());
  await page.getByRole('button', { name: 'Изменить карточку' }).click();
  return [file.readUInt32BE(16), file.readUInt32BE(20)];
}

test('a ride becomes a picture in both formats', async () => {
  const [id] = await addServerRides(app.backend, app.riderId, { points: 600 });
  await page.goto(`${app.backend.url}/session/${id}`);
  await page.getByRole('button', { name: 'Поделиться' }).click();
  assert.deepEqual(await savedSize('История · 9:16'), [1080, 1920]);
  assert.deepEqual(await savedSize('Пост · 4:5'), [1080, 1350]);
});
