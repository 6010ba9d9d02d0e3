import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import type { Page, Route } from 'playwright-core';

import { openApp, type OpenApp } from './openApp';

/* Olga calls Alexey out by a link. He has yet to sign in, comes along, and she has to let him go. */

const IGOR = '5eed0000-0000-4000-8000-000000000003';
const OLGA = '5eed0000-0000-4000-8000-000000000006';
const OUTING = '/event/5eed0012-0000-4000-8000-000000000004';
const MEETING = 'Стоянка у старой лесопилки, после моста налево.';

let app: OpenApp;
let olga: Page;
let alexey: Page;
before(async () => {
  app = await openApp(undefined, { seeded: true });
  olga = await app.openAnotherPhone(OLGA);
  alexey = await app.openAnotherPhone(null);
});
after(() => app.close());

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click();
const open = (page: Page, path: string) => page.goto(app.backend.url + path);

test('a link opens what the invited may see, once the rider has signed in', async () => {
  await open(alexey, OUTING);
  await alexey.getByText('Приглашение на выезд').waitFor();
  assert.equal(await alexey.getByText('Камни и подъёмы под Выборгом').count(), 0);
  await open(alexey, '/'); // signs in without coming back to the event
  await alexey.getByLabel('Номер телефона').fill('8 999 000-00-00');
  await press(alexey, 'Продолжить');
  await alexey.getByText('Вас пригласили на выезд').waitFor();
  assert.ok(alexey.url().endsWith(OUTING));

  await open(alexey, '/events');
  await alexey.getByRole('tab', { name: /^События/ }).waitFor();
  await alexey.waitForTimeout(1000);
  assert.ok(alexey.url().endsWith('/events'));
});

test('who accepts finds the meeting place, and offers a lift', async () => {
  await open(alexey, OUTING);
  await alexey.getByText('Вас пригласили на выезд').waitFor();
  assert.equal(await alexey.getByText(MEETING).count(), 0);
  app.backend.trouble.add('unavailable', 1, 'social_decide_invitation');
  await press(alexey, 'Принять приглашение');
  await alexey.getByText(/^Не удалось подтвердить изменение/).waitFor();
  await press(alexey, 'Принять приглашение');
  await alexey.getByText(MEETING).waitFor();

  await press(alexey, /^Участники · 2/);
  await press(alexey, 'Моё участие');
  await press(alexey, 'Указать перевозку');
  await alexey.getByRole('radio', { name: 'Могу взять' }).click();
  await alexey.getByRole('radio', { name: '2' }).click();
  await press(alexey, 'Сохранить транспорт');
  await alexey.getByText('Может взять 2 мотоцикла').waitFor();
});

test('who declines still sees who goes', async () => {
  const igor = await app.openAnotherPhone(IGOR);
  await open(igor, OUTING);
  const marina = igor.getByRole('button', { name: 'Открыть профиль: Марина Ковалёва' });
  await marina.waitFor();
  await press(igor, 'Отклонить');
  await igor.getByText('Вы отклонили приглашение.').waitFor();
  await marina.waitFor();
});

test('an invitation whose answer is lost goes out again, and once', async () => {
  await open(olga, OUTING);
  await press(olga, 'Пригласить друзей или клуб');
  const friend = olga.getByRole('checkbox', { disabled: false }).first();
  const name = await friend.getAttribute('aria-label');
  await friend.click();
  const loseAnswer = async (route: Route) => {
    await route.fetch();
    await route.abort();
  };
  await olga.route('**/club_invite_event', loseAnswer, { times: 1 });
  await press(olga, 'Пригласить · 1');
  await olga.getByText(/^Не удалось выполнить действие/).waitFor();
  await press(olga, 'Пригласить · 1');
  await olga.getByText('Позвать на выезд').waitFor({ state: 'hidden' });

  await press(olga, /^Участники · /);
  await olga.getByRole('button', { name: `Отозвать приглашение: ${name}` }).waitFor();
  await press(olga, 'Закрыть');
  await press(olga, 'Пригласить друзей или клуб');
  await olga.getByRole('checkbox', { name: `${name} · Уже приглашён` }).waitFor();
});

test('who is let go loses what only the company knows', async () => {
  await open(olga, OUTING);
  await press(olga, /^Участники · 2/);
  await olga.getByText('Может взять 2 мотоцикла').waitFor();
  await press(olga, 'Убрать из участников: Алексей Демидов');
  await press(olga, 'Убрать');
  await olga.getByText('Подтвердили · 1').waitFor();

  // His page finds out by itself.
  await alexey.getByText('Для участия нужно приглашение организатора.').waitFor();
  assert.equal(await alexey.getByText(MEETING).count(), 0);
  // It counts those whom it still names, and no longer him.
  await alexey.getByText('Подтвердили · 1').waitFor();
  assert.equal(await alexey.getByLabel('Участники · 1').count(), 1);

  // It was the wrong one.
  await press(olga, 'Пригласить снова: Алексей Демидов');
  await press(olga, 'Пригласить');
  await olga.getByRole('button', { name: 'Отозвать приглашение: Алексей Демидов' }).waitFor();
});
