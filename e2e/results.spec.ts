import { after, before, test } from 'node:test';

import type { Page } from 'playwright-core';

import { holdUntil } from './hold';
import { openApp, type OpenApp } from './openApp';

/* What becomes of a ride after its finish, on two phones of one rider. */

/** Gravel that climbs 100 m on each kilometre, at 10 m/s: long enough for a machine that takes its time. */
const HILL = `<gpx>${Array.from(
  { length: 601 },
  (_, second) =>
    `<trkpt lat="${57.43 + second * 0.00009}" lon="56.93"><ele>${120 + second}</ele>` +
    `<time>${new Date(Date.UTC(2026, 4, 16, 7, 0, second)).toISOString()}</time></trkpt>`,
).join('')}</gpx>`;

let app: OpenApp;
let phone: Page;
let tablet: Page;

before(async () => {
  app = await openApp();
  phone = app.page;
  tablet = await app.openAnotherPhone();
  // One ride short of the next level.
  await app.backend.db.query('update public.profiles set xp = 495 where id = $1', [app.riderId]);
});
after(() => app.close());

async function rideUpTheHill(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Открыть заезд' }).click();
  await page.evaluate(
    (gpx) =>
      (
        window as unknown as { velqReplay: { start(gpx: string, speed: number): Promise<void> } }
      ).velqReplay.start(gpx, 3),
    HILL,
  );
  await page.getByRole('button', { name: 'Начать заезд' }).click();
  await page
    .getByLabel(/^Расстояние: (0\.[2-9]|[1-9])/)
    .first()
    .waitFor();
}

const finish = (page: Page) =>
  holdUntil(page.getByRole('button', { name: /^Завершить/ }), () =>
    page.waitForURL(/\/session\/[0-9a-f-]{36}$/),
  );

test('a ride that ended without a network is seen at once, then everywhere, until it is deleted', async () => {
  await phone.goto(app.backend.url);
  await rideUpTheHill(phone);
  await phone.context().setOffline(true);
  await finish(phone);
  await phone.getByText('Заезд сохранён на телефоне · ожидает синхронизации').waitFor();
  await phone.getByLabel(/^Дистанция: ([2-9]\d\d м|[1-9].* км)$/).waitFor();
  await phone.getByLabel(/^Максимальная: \d+ км\/ч$/).waitFor();
  await phone.getByLabel(/^Набор высоты: ↗ [1-9]\d+ м$/).waitFor();
  await phone.getByLabel('Карта заезда').waitFor();

  await phone.context().setOffline(false);
  await phone.getByText('Заезд сохранён и синхронизирован').waitFor();

  await tablet.goto(app.backend.url);
  await tablet.getByRole('button', { name: 'Мой профиль' }).click();
  await tablet.getByText('Любитель', { exact: true }).waitFor();
  await tablet.getByRole('link', { name: /^Вся история/ }).click();
  await tablet.getByRole('button', { name: /Дистанция ([2-9]\d\d м|[1-9].* км)/ }).click();
  await tablet.getByRole('button', { name: 'Скорость воспроизведения 1x' }).click();
  await tablet.getByRole('button', { name: 'Скорость воспроизведения 2x' }).click();
  await tablet.getByRole('button', { name: 'Воспроизвести заезд' }).click();
  const slider = tablet.getByRole('slider', { name: 'Время на маршруте' });
  const end = await slider.getAttribute('aria-valuemax');
  await tablet.locator(`[role="slider"][aria-valuenow="${end}"]`).waitFor();

  await phone.getByRole('button', { name: 'Удалить заезд' }).click();
  await phone.getByRole('button', { name: 'Удалить', exact: true }).click();
  await phone.waitForURL((url) => !url.pathname.startsWith('/session/'));

  await tablet.getByRole('button', { name: 'Готово' }).click();
  await tablet.getByText('Завершённых поездок пока нет.').waitFor();
});
