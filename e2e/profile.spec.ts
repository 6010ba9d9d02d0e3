import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { openApp, type OpenApp } from './openApp';

/* A rider changes their profile in the forest, leaves, and finishes it at home. */

/** All that a phone without a network can't reach; the page itself is the installed app. */
const SERVICES = /\/(api|auth|realtime|rest|storage)\//;

let app: OpenApp;
before(async () => {
  app = await openApp();
  await app.backend.db.query(
    `insert into public.social_preferences (profile_id, city, region, profile_region)
     values ($1, 'Коломна', 'Московская область', 'Московская область')`,
    [app.riderId],
  );
});
after(() => app.close());

test('what is typed without a network waits on the device until it can be saved', async () => {
  const { page, backend, riderId } = app;
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const name = page.getByRole('textbox', { name: 'Имя или ник' });

  await page.goto(`${backend.url}/events`);
  await page.goto(`${backend.url}/profile`);
  await press('Редактировать');
  await name.waitFor();
  await page.route(SERVICES, (route) => route.abort());
  await name.fill('Мария Лесная');
  await page.getByText('Не удалось сохранить изменения.').waitFor();
  await press('Назад');
  await press('Продолжить редактирование');
  await press('Назад');
  await press('Выйти с черновиком');
  await press('Редактировать');
  await page.getByText('Восстановлены несохранённые изменения.').waitFor();
  await page.unroute(SERVICES);
  await press('Сохранить восстановленные изменения');
  await page.getByText('Изменения сохранены', { exact: true }).waitFor();
  await press('Назад');
  await page.getByText('Мария Лесная', { exact: true }).waitFor();
  await page.goBack();
  await page.getByRole('tab', { name: /^События/, selected: true }).waitFor();

  const { rows } = await backend.db.query('select name from public.profiles where id = $1', [
    riderId,
  ]);
  assert.deepEqual(rows, [{ name: 'Мария Лесная' }]);
});
