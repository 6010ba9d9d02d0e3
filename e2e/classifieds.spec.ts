import assert from 'node:assert/strict';
import path from 'node:path';
import { after, before, test } from 'node:test';

import type { Page } from 'playwright-core';

import { openApp, type OpenApp } from './openApp';

/* Two riders on two phones: one sells a motorcycle from a bad network, the other finds it and asks. */

const OLEG = '00000000-0000-4000-8000-000000000001';
const PICTURES = ['bike-orange', 'fork', 'exhaust', 'sprocket', 'tyre'].map((name) =>
  path.join(__dirname, `../supabase/seed/classifieds/${name}.jpg`),
);

let app: OpenApp;
let seller: Page;
let buyer: Page;
before(async () => {
  app = await openApp();
  await app.backend.db.exec(`
    insert into auth.users (id, phone, phone_confirmed_at) values ('${OLEG}', '79110000001', now());
    update public.profiles set name = 'Олег Лесной', onboarding_completed = true where id = '${OLEG}'`);
  seller = app.page;
  buyer = await app.openAnotherPhone(OLEG);
});
after(() => app.close());

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();
const open = (page: Page, address: string) => page.goto(app.backend.url + address);

test('five photos and a price become a listing, though the server fails twice', async () => {
  await open(seller, '/classifieds');
  await seller.getByText('Пока нет объявлений').waitFor();
  await press(seller, 'Создать объявление');
  await press(seller, 'Товар');

  const gallery = seller.waitForEvent('filechooser');
  await press(seller, 'Добавить фото из галереи');
  await (await gallery).setFiles(PICTURES);
  await seller.getByText('Фотографии · 5/8').waitFor();
  await seller.getByLabel('Название объявления').fill('KTM 300 EXC');
  await seller.getByLabel('Цена, ₽').fill('1 250 000');
  await seller.getByRole('radio', { name: 'Мотоциклы' }).click();
  await press(seller, 'Опубликовать');
  await seller.getByText('Выберите город из списка').first().waitFor();

  // The list waits for what is still being written. Then the draft is on the phone, whatever happens.
  await press(seller, 'Назад');
  await press(seller, 'Мои объявления');
  await seller.getByRole('button', { name: 'Продолжить черновик: KTM 300 EXC' }).waitFor();
  await open(seller, '/classifieds/mine');
  await press(seller, 'Продолжить черновик: KTM 300 EXC');
  await seller.getByText('Фотографии · 5/8').waitFor();
  await press(seller, 'Город продажи');
  await seller.getByLabel('Поиск города').fill('Коломна');
  await press(seller, /^Город: Коломна/);

  for (const request of ['object/classified-photos', 'classifieds_publish']) {
    app.backend.trouble.add('unavailable', 1, request);
    await press(seller, 'Опубликовать');
    await seller.getByText('Повторите попытку').waitFor();
  }
  await press(seller, 'Опубликовать');
  await seller.getByText('Опубликовано', { exact: true }).waitFor();
  await seller.getByText('1 250 000 ₽', { exact: true }).waitFor();
});

test('the other one finds, saves and asks, and both see that it is sold', async () => {
  await open(buyer, '/classifieds');
  await press(buyer, 'Поиск объявлений');
  await buyer.getByRole('textbox', { name: 'Поиск объявлений' }).fill('exc 300');
  await buyer.getByRole('radio', { name: 'Товары' }).click();
  await press(buyer, 'Показать результаты');
  await press(buyer, /^KTM 300 EXC/);
  await buyer.getByText('Фото 1 из 5').waitFor();
  // A screen reader reads the address of such a picture.
  assert.equal(await buyer.locator('img:not([alt])').count(), 0);
  await press(buyer, 'Открыть фото 1 на весь экран');
  for (const position of [2, 3]) {
    await buyer.getByRole('button', { name: 'Следующее фото' }).last().click();
    await buyer.getByText(`Фото ${position} из 5`).last().waitFor();
  }
  // The heart lies below the cross. The page shows the photo that was looked at last.
  await buyer.getByRole('button', { name: 'Закрыть фотографии' }).dblclick();
  await buyer.getByText('Фотографии', { exact: true }).waitFor({ state: 'detached' });
  await buyer.waitForTimeout(300);
  assert.equal(await buyer.getByText('Фото 3 из 5').count(), 1);
  await press(buyer, 'Добавить в избранное');
  await press(buyer, 'Написать');
  await press(buyer, 'Открыть объявление: KTM 300 EXC');
  await buyer.getByText('Фото 1 из 5').last().waitFor();
  const listing = new URL(buyer.url()).pathname;

  await press(seller, 'Действия: KTM 300 EXC');
  await press(seller, 'Отметить проданным');
  await seller.getByText('Продано').first().waitFor();
  await open(buyer, '/classifieds');
  await buyer.getByText('Пока нет объявлений').waitFor();
  await press(buyer, 'Избранные объявления');
  await buyer.getByText('Пока нет избранных').waitFor();
  await open(buyer, listing);
  await buyer.getByText('Продано').waitFor();
});
