import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import type { Page } from 'playwright-core';

import { openApp, type OpenApp } from './openApp';

/* What waits for a rider is in one list, opens with a tap, and is told as the rider wishes. */

const IGOR = '5eed0000-0000-4000-8000-000000000003';
const OUTING = '5eed0012-0000-4000-8000-000000000001';

let app: OpenApp;
let maria: Page;
before(async () => {
  app = await openApp(undefined, { seeded: true });
  maria = app.page;
});
after(() => app.close());

async function notify(kind: string, ids: object, title: string, body: string): Promise<void> {
  await app.backend.db.query('select private.notify($1, $2, $3, $4, $5, $6)', [
    app.riderId,
    kind,
    IGOR,
    JSON.stringify(ids),
    title,
    body,
  ]);
}

const button = (name: string | RegExp) => maria.getByRole('button', { name }).last();
const shoot = async (name: string) => {
  if (process.env.SHOTS) await maria.screenshot({ path: `${process.env.SHOTS}/${name}.png` });
};

test('an entry opens what it is about, is read then, and the way back ends at the tabs', async () => {
  await notify('changed', { event_id: OUTING }, 'Выезд в субботу', 'Новое время: 10:00');
  await maria.goto(`${app.backend.url}/profile`);
  await button('Настройки').click();
  // The profile has a button of the same name.
  await button('Выйти из аккаунта').waitFor();
  await button('Уведомления').click();
  await maria.waitForURL('**/settings/social');
  await maria.getByRole('button', { name: 'Уведомления', exact: true }).last().click();
  await button(/^Непрочитано\. Изменения выезда\. Выезд в субботу\. Новое время: 10:00\. /).click();
  await maria.waitForURL(`**/event/${OUTING}`);
  await button('Назад').click();
  await button(/^Изменения выезда\. Выезд в субботу/).waitFor();
  await button('Назад').click();
  await maria.waitForURL('**/profile');
});

test('the races of a weekend show until the rider has seen enough of them', async () => {
  const day = new Date();
  day.setUTCDate(day.getUTCDate() + 6 - day.getUTCDay());
  const from = day.toISOString().slice(0, 10);
  day.setUTCDate(day.getUTCDate() + 1);
  const to = day.toISOString().slice(0, 10);
  const weekend = { weekend_from: from, weekend_to: to, weekend_scope: 'national' };
  await notify('weekend_races', weekend, 'Кубок Коврова', 'Ковров');
  await maria.goto(`${app.backend.url}/notifications`);
  await button(/Гонки на выходных\. Кубок Коврова/).click();
  const dates = button(`Убрать фильтр: ${from} — ${to}`);
  await dates.click();
  await dates.waitFor({ state: 'detached' });
  await maria.getByRole('tab', { name: 'Райдеры' }).last().click();
  await maria.waitForURL('**/people');
  await maria.getByRole('tab', { name: 'События' }).last().click();
  await maria.waitForURL('**/events');
  await maria.waitForTimeout(500);
  assert.equal(await dates.count(), 0);
});

test('a company that is gone says so, and the next tap works', async () => {
  const { db, url } = app.backend;
  const company = '5eed0014-0000-4000-8000-0000000000ff';
  await db.query('insert into private.recording_groups (id) values ($1)', [company]);
  await db.query(
    'insert into private.recording_members (group_id, profile_id) values ($1, $2), ($1, $3)',
    [company, IGOR, app.riderId],
  );
  await notify('group_sos', { group_id: company }, 'Игорь Лаптев', 'Нужна помощь на заезде');
  await maria.goto(`${url}/notifications`);
  const entry = button(/Нужна помощь\. Игорь Лаптев/);
  await entry.waitFor();
  await db.query('delete from private.recording_groups where id = $1', [company]);
  await entry.click();
  await maria.getByText('Группа недоступна или нет связи.').waitFor();
  await shoot('sos-entry');
  await button('Настройки уведомлений').click();
  await maria.waitForURL('**/settings/social');
});

test('a wish that may not have been saved is locked until it is known again', async () => {
  const pushes = maria.getByRole('switch', { name: 'Push-уведомления' });
  const events = maria.getByRole('switch', { name: 'Новые выезды и гонки' });
  const motocross = maria.getByRole('checkbox', { name: 'Уведомления: Мотокросс' });
  await motocross.click();
  await maria.getByText('Сохраняем…').waitFor({ state: 'hidden' });
  assert.equal(await motocross.isChecked(), false);
  // Nobody wants to hear of no discipline at all.
  assert.ok(await maria.getByRole('checkbox', { name: 'Уведомления: Эндуро' }).isDisabled());

  app.backend.trouble.add('unavailable', 1, 'notification_preferences');
  await events.click();
  await maria.getByText(/^Не удалось подтвердить сохранение/).waitFor();
  assert.ok(await pushes.isDisabled());
  await shoot('settings-failed');
  await button('Загрузить настройки заново').click();
  await pushes.click();
  await maria.getByText(/^Уведомления на телефоне отключены/).waitFor();
  assert.ok(await events.isDisabled());
  assert.ok(await motocross.isHidden());
});
