import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { openApp, type OpenApp } from './openApp';

/* A rider looks for a track, saves it for the next trip and finds it again. */

let app: OpenApp;
before(async () => {
  app = await openApp();
});
after(() => app.close());

test('a saved place is there after a reload, and on the server', async () => {
  const { page, backend, riderId } = app;
  await page.goto(`${backend.url}/places`);
  await page.getByLabel('Поиск места по названию').fill('мытищи галлакс');
  await page.getByRole('button', { name: 'Открыть место: Галлакс' }).click();
  await page.getByRole('button', { name: 'Добраться' }).waitFor();
  await page.getByRole('button', { name: 'Сохранить место', exact: true }).click();
  await page.getByRole('button', { name: 'Убрать из сохранённых', exact: true }).waitFor();

  await page.reload();
  await page.getByRole('button', { name: 'Убрать из сохранённых', exact: true }).waitFor();
  await page.getByRole('button', { name: 'Назад' }).click();
  await page.getByRole('button', { name: 'Показать только сохранённые места' }).click();
  await page.getByText('Мест: 1', { exact: true }).waitFor();

  const { rows } = await backend.db.query(
    'select place_id from public.place_favorites where profile_id = $1',
    [riderId],
  );
  assert.deepEqual(rows, [{ place_id: 'osm:way/1210002512' }]);
});
