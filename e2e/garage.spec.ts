import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import type { Page } from 'playwright-core';

import { openApp, type OpenApp } from './openApp';

/* A new motorcycle gets its maintenance plan, and is serviced where there is no network. */

let app: OpenApp;
let page: Page;

before(async () => {
  app = await openApp();
  page = app.page;
});
after(() => app.close());

const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();
const see = (text: string) => page.getByText(text).last().waitFor();

test('what is serviced without a network reaches the server later', async () => {
  await page.goto(`${app.backend.url}/garage`);
  await press('Добавить мотоцикл');
  await press('Марка мотоцикла: выбрать');
  await page.getByLabel('Поиск марки').fill('ктм');
  await press('KTM');
  await press('Модель мотоцикла: выбрать');
  await page.getByText('300 EXC', { exact: true }).click();
  await press('Сохранить мотоцикл');

  await press('Открыть KTM 300 EXC');
  await press('Выбрать тип двигателя');
  await page.getByRole('radio', { name: '2Т · двухтактный' }).click();
  await press('Добавить регламент');
  await see('Срочных работ нет');

  await page.context().setOffline(true);
  await press('Сверить счётчик / добавить время');
  await page.getByLabel('На счётчике, мч').fill('20,5');
  await press('Сохранить показание');
  await see('Пора обслужить: 2');
  await press('Обслужено: Трансмиссионное масло');
  await press('Обслужено');
  await see('Пора обслужить: 1');
  await see('Сохранено на телефоне · ожидают отправки');
  await page.context().setOffline(false);
  await press('Повторить загрузку');
  await page.getByText('ожидают отправки').waitFor({ state: 'detached' });

  const kinds = await app.backend.db.query<{ kind: string }>(
    `select kind from public.garage_events where kind <> 'task' order by created_at`,
  );
  assert.deepEqual(
    kinds.rows.map(({ kind }) => kind),
    ['settings', 'template', 'reading', 'service'],
  );
});
