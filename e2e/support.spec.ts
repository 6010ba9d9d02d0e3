import assert from 'node:assert/strict';
import path from 'node:path';
import { after, before, test } from 'node:test';

import type { Page } from 'playwright-core';

import { openApp, type OpenApp } from './openApp';

/* A rider writes to the team from where there is no network, and a moderator hides a message. */

const OLEG = '00000000-0000-4000-8000-000000000001';
const CHAT = '00000000-0000-4000-8000-000000000002';
const MESSAGE = '00000000-0000-4000-8000-000000000003';
const PHOTO = path.join(__dirname, '../assets/images/icon.png');

let app: OpenApp;
let page: Page;
before(async () => {
  app = await openApp();
  page = app.page;
  await app.backend.db.exec(`
    insert into auth.users (id, phone, phone_confirmed_at) values ('${OLEG}', '79110000001', now());
    update public.profiles set name = 'Олег Лесной', onboarding_completed = true where id = '${OLEG}';
    insert into public.dm_conversations (id, user_low, user_high, requester_id, status)
      values ('${CHAT}', least('${OLEG}'::uuid, '${app.riderId}'), greatest('${OLEG}'::uuid, '${app.riderId}'),
        '${OLEG}', 'accepted');
    insert into private.messages (kind, chat_id, id, seq, profile_id, body, content, reactions, created_at)
      values ('direct', '${CHAT}', '${MESSAGE}', 1, '${OLEG}', 'Шлемы по 990', '{"v": 2, "kind": "text"}', '[]', now());
  `);
});
after(() => app.close());

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

async function arrived(): Promise<string[]> {
  const { rows } = await app.backend.db.query<{ body: string }>(
    'select body from private.support_messages where profile_id = $1 order by created_at',
    [app.riderId],
  );
  return rows.map(({ body }) => body);
}

test('what is written without a network waits through a reload, and the answer is read once seen', async () => {
  await page.goto(`${app.backend.url}/messages`);
  await press('Поддержка VELQ');
  await page.getByText('Мы на связи').waitFor();

  app.backend.trouble.add('offline', 1000, 'app-support');
  const field = page.getByLabel('Сообщение поддержке');
  await field.fill('Не нашёл трек за субботу');
  await press('Отправить');
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press('Прикрепить')]);
  await chooser.setFiles(PHOTO);
  await page.getByRole('button', { name: 'Убрать фото' }).waitFor();
  await page.reload();
  await page.getByText('Не нашёл трек за субботу').waitFor();
  await page.getByRole('button', { name: 'Убрать фото' }).waitFor();
  await page.getByText(/^Нет соединения с поддержкой/).waitFor();
  await press('Отправить');
  assert.deepEqual(await arrived(), []);

  app.backend.trouble.clear();
  // By itself, within 15 seconds.
  await page.getByRole('button', { name: 'Открыть фото' }).waitFor();
  assert.deepEqual(await arrived(), ['Не нашёл трек за субботу', '']);
  await press('Открыть фото');
  await press('Закрыть фото');

  await press('Назад');
  await app.backend.db.query('select public.support_answer($1, $2)', [app.riderId, 'Нашли его!']);
  await page.reload();
  // The mark follows half a second before the rider's eyes.
  const read = page.waitForResponse((response) => response.url().endsWith('/app-support/read'));
  await page.getByRole('button', { name: 'Поддержка VELQ, непрочитанных 1' }).click();
  await read;
  await press('Назад');
  await page.getByRole('button', { name: 'Поддержка VELQ', exact: true }).waitFor();
});

test('the rules are accepted, and lead a moderator to the complaints', async () => {
  await app.backend.db.exec(`
    insert into private.community_members (profile_id, is_moderator) values ('${app.riderId}', true);
    insert into private.reports
      (reporter_id, author_id, target_type, target_id, reason, details, snapshot, evidence_missing)
      values ('${app.riderId}', '${OLEG}', 'dm_message', '${MESSAGE}', 'spam', '', 'Шлемы по 990', false);
  `);
  await page.goto(`${app.backend.url}/messages/rules`);
  await press('Принимаю правила общения');
  await page.getByText('Правила приняты.').waitFor();
  await press('Очередь модерации');

  const hide = page.getByRole('button', { name: 'Скрыть материал' });
  await page.getByText('Шлемы по 990').waitFor();
  assert.equal(await hide.isDisabled(), true);
  await page.getByLabel(/^Основание решения по жалобе/).fill('Реклама');
  await hide.click();
  await press('Подтвердить');
  await page.getByText('В этой очереди нет жалоб.').waitFor();
  await page.getByRole('tab', { name: 'Решённые' }).click();
  await page.getByText('Решение: Материал скрыт. Реклама').waitFor();

  const { rows } = await app.backend.db.query('select body from public.dm_messages');
  assert.deepEqual(rows, [{ body: '' }]);
});
