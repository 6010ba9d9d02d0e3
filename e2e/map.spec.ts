import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { openApp, type OpenApp } from './openApp';

/* A rider looks for somewhere to train, on the map. */

let app: OpenApp;
before(async () => {
  app = await openApp();
});
after(() => app.close());

test('a track is found by region and type, opened, and there again on the way back', async () => {
  const { page, backend } = app;
  const button = (name: string | RegExp) =>
    page.getByRole('button', { name, exact: typeof name === 'string' });
  await page.goto(`${backend.url}/map`);

  await button('Выбрать, что ищем').click();
  await page.getByRole('radio', { name: 'Места', exact: true }).click();
  await button('Открыть поиск на карте').click();
  // Otherwise the places of the region are there first.
  await page.getByRole('radio', { name: 'Города и регионы' }).click();
  await page.getByLabel('Поиск городов, событий и мотомест').fill('московская область');
  await button(/Московская область/)
    .first()
    .click();
  await button('Открыть фильтры карты').click();
  await page.getByRole('radio', { name: 'Другие трассы' }).click();
  await button('Применить фильтры карты').click();
  await button('Убрать фильтр: Другие трассы').waitFor();

  await button('Показать список объектов на карте').click();
  const track = button(/^Показать на карте: /).first();
  const name = (await track.getAttribute('aria-label'))?.replace('Показать на карте: ', '');
  assert.ok(name);
  await track.click();
  await button('Подробнее об объекте').click();
  await page.getByRole('button', { name: 'Добраться' }).waitFor();
  await page.goBack();
  await button('Закрыть выбранный объект').waitFor();
  await page.getByText(name, { exact: true }).first().waitFor();
});
