import { after, before, test } from 'node:test';

import type { Page } from 'playwright-core';

import { openApp, type OpenApp } from './openApp';

/* Olga runs a club: how she finds it among the others, and changes it. */

const OLGA = '5eed0000-0000-4000-8000-000000000006';
const CLUB = '5eed0011-0000-4000-8000-000000000004';

let app: OpenApp;
let page: Page;
before(async () => {
  app = await openApp(undefined, { seeded: true });
  page = await app.openAnotherPhone(OLGA);
});
after(() => app.close());

test('a club is found by its name, and among the own ones', async () => {
  await page.goto(`${app.backend.url}/clubs`);
  await page.getByText('Песчаный карьер').waitFor();
  await page.getByLabel('Поиск клуба по названию').fill('корни');
  await page.getByText('Песчаный карьер').waitFor({ state: 'hidden' });
  await page.getByText('Корни и камни').waitFor();
  await page.getByLabel('Поиск клуба по названию').fill('карьер');
  await page.getByText('Песчаный карьер').waitFor();
  await page.getByRole('radio', { name: 'Мои' }).click();
  await page.getByText('Ваших клубов пока нет.').waitFor();
});

test('an editor that was opened by a link leads to the club once it is saved', async () => {
  await page.goto(`${app.backend.url}/club/edit?id=${CLUB}`);
  await page.getByLabel('Описание клуба').fill('Катаемся по субботам.');
  await page.getByRole('button', { name: 'Сохранить изменения' }).click();
  await page.waitForURL(`**/club/${CLUB}`);
  await page.getByText('Катаемся по субботам.').waitFor();
});
