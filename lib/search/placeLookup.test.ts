import { resetDevice } from '@/test/device';
import { fixAt, locationPermission, setLocation } from '@/test/platform/location';
import { setNetwork } from '@/test/platform/network';

import { locateMap, placeFromAddress, resolvePlace, searchPlace } from './placeLookup';

beforeEach(resetDevice);

const TAGANROG = { latitude: 47.2364, longitude: 38.8953 };
const ADDRESS = {
  city: ' Таганрог ',
  region: 'Ростовская  область',
  country: 'Россия',
  district: null,
  subregion: null,
  isoCountryCode: 'RU',
  street: null,
  streetNumber: null,
  name: null,
  formattedAddress: null,
};
const denied = {
  answers: { foreground: locationPermission('denied'), background: locationPermission('denied') },
};

it('names a point with the device', async () => {
  setLocation({ addresses: [ADDRESS] });
  expect(await resolvePlace(TAGANROG)).toEqual({
    ...TAGANROG,
    city: 'Таганрог',
    region: 'Ростовская область',
    country: 'Россия',
    label: 'Таганрог, Ростовская область',
  });
});

describe.each([
  ['without a network', () => setNetwork('offline')],
  ['in a browser', () => setLocation({ hasGeocoder: false })],
])('%s', (_where, happen) => {
  beforeEach(() => {
    happen();
    setLocation(denied);
  });

  it.each([
    ['Таганрог', 'Ростовская область', 47.25, 38.9],
    // Щербинка is nearer than the middle of Moscow.
    ['Москва', 'Москва', 55.57, 37.58],
    ['Химки', 'Московская область', 55.9, 37.44],
    ['Амдерма', 'Ненецкий автономный округ', 69.75, 61.7],
    ['Анадырь', 'Чукотский автономный округ', 64.73, 177.5],
  ])('the nearest town answers: %s', async (city, region, latitude, longitude) => {
    expect(await resolvePlace({ latitude, longitude })).toMatchObject({ city, region });
  });

  it('a point far from any town has a region only', async () => {
    const taiga = { latitude: 66.5, longitude: 103 };
    await expect(resolvePlace(taiga)).rejects.toThrow('не удалось определить город');
    expect(await resolvePlace(taiga, true)).toMatchObject({ city: '', label: 'Красноярский край' });
  });

  it('finds a town by its name', async () => {
    const { latitude, longitude } = await searchPlace('таганрок');
    expect([latitude, longitude].map(Math.round)).toEqual([47, 39]);
    await expect(searchPlace('щщщщщ')).rejects.toThrow('Место не найдено');
  });
});

it('says what keeps the device from answering', async () => {
  await expect(searchPlace(' я ')).rejects.toThrow('хотя бы две буквы');
  await expect(resolvePlace(TAGANROG)).rejects.toThrow('Не удалось определить место');
  setLocation({ servicesEnabled: false });
  await expect(locateMap()).rejects.toThrow('Геолокация устройства выключена');
  setLocation(denied);
  await expect(resolvePlace(TAGANROG)).rejects.toThrow('Android требует доступ');
  await expect(locateMap()).rejects.toThrow('Доступ к геопозиции выключен');
});

it('finds the device', async () => {
  await expect(locateMap()).rejects.toThrow('Не удалось определить геопозицию');
  setLocation({ position: fixAt(TAGANROG) });
  expect(await locateMap()).toEqual(TAGANROG);
});

it('accepts a region without a town only for areas, and names twins once', () => {
  const moscow = { city: 'Москва ', region: 'Москва', country: null };
  expect(placeFromAddress(TAGANROG, moscow)).toMatchObject({ label: 'Москва', country: null });
  const area = { city: null, region: 'Республика Алтай', country: 'Россия' };
  expect(placeFromAddress(TAGANROG, area, true)).toMatchObject({ city: '' });
  expect(() => placeFromAddress(TAGANROG, area)).toThrow('не удалось определить город');
  expect(() => placeFromAddress({ latitude: NaN, longitude: 0 }, moscow)).toThrow('ещё раз');
});
