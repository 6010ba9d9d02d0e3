/*
 * Drives the place actions against a simulated phone: a test calls an action, presses a button of
 * the alert where there is one, and then reads which links were opened or which text was shown.
 * Alerts, links and location belong to the device as a whole, so it is reset before each test.
 */
import { openAlerts, pressAlert } from '@/test/platform/alerts';
import { resetDevice } from '@/test/device';
import { openedUrls } from '@/test/platform/links';
import { fixAt, locationPermission, setLocation } from '@/test/platform/location';
import { placeWith } from '@/test/places';

import {
  callPlacePhone,
  openDirections,
  openPlaceWebsite,
  requestPlaceLocation,
} from './placeActions';

beforeEach(resetDevice);

it('leads there with the map that the rider chooses', async () => {
  await openDirections(placeWith());
  pressAlert('Яндекс Карты');
  // `%2C` is the encoded comma between latitude and longitude.
  expect(openedUrls()).toEqual([expect.stringContaining('rtext=~55.1%2C38.7')]);
});

it('dials one number at once and asks between several', async () => {
  await callPlacePhone(placeWith({ phone: '8 905 000 00 01' }));
  await callPlacePhone(placeWith({ phone: '+79050000002, +79050000003, +79050000004' }));
  // The first call has one number and asks nothing, so this alert comes from the second. Its third
  // number gives way to the cancel button.
  expect(openAlerts()[0]?.buttons.map(({ text }) => text)).toEqual([
    '+79050000002',
    '+79050000003',
    'Отмена',
  ]);
  pressAlert('+79050000003');
  expect(openedUrls()).toEqual(['tel:+79050000001', 'tel:+79050000003']);
});

it('opens nothing but pages of the web', async () => {
  await openPlaceWebsite('file:///etc/hosts');
  expect(openAlerts().map(({ title }) => title)).toEqual(['Ссылка недоступна']);
  expect(openedUrls()).toEqual([]);
});

it('finds the rider, or says why it cannot', async () => {
  // No position has been set yet, so both lookups come up empty-handed and the general text
  // appears.
  await expect(requestPlaceLocation()).rejects.toThrow(
    'Не удалось определить позицию. Проверьте, включена ли геопозиция на телефоне.',
  );
  setLocation({ position: fixAt({ latitude: 55, longitude: 37 }) });
  expect(await requestPlaceLocation()).toEqual({ latitude: 55, longitude: 37 });

  // Whether the phone may ask again is up to the simulated permission, so the expected text
  // follows it. `toThrow` needs just a part of the message.
  const refused = locationPermission('denied');
  setLocation({ answers: { foreground: refused, background: refused } });
  await expect(requestPlaceLocation()).rejects.toThrow(
    refused.canAskAgain ? 'Разрешите геопозицию' : 'Геопозиция выключена',
  );
});
