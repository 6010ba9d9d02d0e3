import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { openApp, type OpenApp } from './openApp';

/* A rider shows up on the map, looks there for somewhere to train, and takes a region along. */

let app: OpenApp;
before(async () => {
  app = await openApp(undefined, { seeded: true });
});
after(() => app.close());

test('others see a rider who wants it, and no longer once that is over', async () => {
  const { page, backend } = app;
  const igor = await app.openAnotherPhone('5eed0000-0000-4000-8000-000000000003');
  const maria = igor.getByRole('button', { name: 'Показать на карте: Мария' });
  /** The list of people, once the app knows who shows. */
  const lookForPeople = async () => {
    await igor.goto(`${backend.url}/map`);
    await igor.getByRole('button', { name: 'Выбрать, что ищем' }).click();
    const known = igor.waitForResponse(/rpc\/geo_visible_riders/);
    await igor.getByRole('radio', { name: 'Люди', exact: true }).click();
    await (await known).finished();
    await igor.getByRole('button', { name: 'Показать список объектов на карте' }).click();
    // Others look for company there, so the list is never empty.
    await igor.getByText('Хочет кататься здесь').first().waitFor();
  };
  await igor.goto(`${backend.url}/map`);
  const question = igor.getByRole('dialog', { name: 'Покажи себя на карте' });
  await question.getByRole('button', { name: 'Сейчас нет' }).click();

  await page.context().grantPermissions(['geolocation'], { origin: backend.url });
  await page.context().setGeolocation({ latitude: 55.1, longitude: 38.8, accuracy: 5 });
  await page.goto(`${backend.url}/map`);
  const toEveryone = page.getByRole('button', { name: 'Всем райдерам' });
  await toEveryone.waitFor();
  const published = page.waitForResponse(/rpc\/geo_publish/);
  await toEveryone.click();
  assert.ok((await published).ok());
  await lookForPeople();
  await maria.waitFor();

  const visibility = page.getByRole('button', { name: 'Изменить видимость моей позиции' });
  await visibility.click();
  // Not by the backend: a browser sends again by itself what a connection in use has swallowed.
  await page.route('**/rpc/geo_set_audience', (route) => route.abort());
  await page.getByRole('radio', { name: /^Никому/ }).click();
  await page.getByText(/^Отправка остановлена/).waitFor();
  await page.unroute('**/rpc/geo_set_audience');
  await page.getByText('Геопозиция скрыта', { exact: true }).waitFor(); // it tries again by itself
  await lookForPeople();
  assert.equal(await maria.count(), 0);

  await page.reload();
  await visibility.filter({ hasText: 'Вы скрыты' }).waitFor();
  await page.waitForTimeout(1000);
  assert.equal(await page.getByText('Покажи себя на карте').count(), 0); // asked once only
});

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

test('a map whose drawing the browser has taken away comes back whole', async () => {
  const { page, backend } = app;
  const errors: string[] = [];
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
  await page.goto(`${backend.url}/map`);
  await page.locator('canvas').waitFor();
  await page.waitForLoadState('networkidle');
  errors.splice(0);
  await page.evaluate(async () => {
    const canvas = document.querySelector('canvas')!;
    const drawing = canvas.getContext('webgl2')!.getExtension('WEBGL_lose_context')!;
    await new Promise((resolve) => {
      canvas.addEventListener('webglcontextlost', resolve, { once: true });
      drawing.loseContext();
    });
    await new Promise((resolve) => {
      canvas.addEventListener('webglcontextrestored', resolve, { once: true });
      setTimeout(() => drawing.restoreContext());
    });
  });
  await page.waitForTimeout(1000);
  assert.deepEqual(errors, []);
});

test('a region is chosen, loaded with a pause in between, and deleted', async () => {
  const { page, backend } = app;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();
  await page.goto(`${backend.url}/settings/offline-maps`);
  await press('Выбрать область на карте');
  await page.getByLabel('Название области').fill('Лес у дачи');
  await press('Скачать эту область');
  await page.getByText(/^Скачивание · [1-9]/).waitFor();
  await press('Пауза');
  const paused = page.getByText(/^На паузе · /);
  const progress = await paused.textContent();
  await page.reload();
  await page.getByText(progress!).waitFor();
  await press('Продолжить');
  await page.getByText('Скачано', { exact: true }).waitFor();
  await press('Удалить область Лес у дачи');
  await press('Удалить');
  await page.getByText('Пока нет сохранённых областей.').waitFor();
});
