import * as location from '@/lib/platform/location';
import { resetDevice } from '@/test/device';
import { passTime } from '@/test/platform/clock';
import { fixAt, setLocation } from '@/test/platform/location';

import type { PickedPlace } from './pickedPlace';
import { createPlacePicker } from './placePicker';

type Addresses = location.GeocodedAddress[];

const addressOf = (city: string) => [{ city, region: 'Область', country: 'Россия' }] as Addresses;
const point = (latitude: number) => ({ latitude, longitude: 39 });
const HOME: PickedPlace = {
  ...point(50),
  city: 'Дом',
  region: 'Область',
  country: null,
  label: 'Дом, Область',
};

/** Holds back each answer of the geocoder until the test gives it. */
function holdGeocoder(): ((addresses: Addresses) => void)[] {
  const answers: ((addresses: Addresses) => void)[] = [];
  jest
    .spyOn(location, 'reverseGeocode')
    .mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  return answers;
}

const settle = () => new Promise((resolve) => setTimeout(resolve));

beforeEach(resetDevice);
afterEach(() => jest.restoreAllMocks());

it('names only the latest of two points', async () => {
  const answers = holdGeocoder();
  const picker = createPlacePicker(HOME, false);
  const first = picker.choose(point(1));
  const second = picker.choose(point(2));
  await settle();
  expect(picker.store.getState()).toMatchObject({ point: point(2), place: null, busy: true });

  answers[1]?.(addressOf('Второй'));
  await second;
  answers[0]?.(addressOf('Первый'));
  await first;
  expect(picker.store.getState()).toMatchObject({ place: { city: 'Второй' }, busy: false });
});

it('forgets what still runs when it is closed', async () => {
  const answers = holdGeocoder();
  const picker = createPlacePicker(null, false);
  const choice = picker.choose(point(1));
  await settle();
  picker.close();
  answers[0]?.(addressOf('Поздно'));
  await choice;
  expect(picker.store.getState().place).toBeNull();
});

it('shows a found town and picks it, but only shows the own position', async () => {
  setLocation({ places: [point(3)], addresses: addressOf('Найден'), position: fixAt(point(4)) });
  const picker = createPlacePicker(HOME, false);
  await picker.locate();
  expect(picker.store.getState()).toMatchObject({ view: point(4), place: HOME, busy: false });

  await picker.search('Найден');
  expect(picker.store.getState()).toMatchObject({
    view: point(3),
    point: point(3),
    place: { city: 'Найден' },
    busy: false,
  });
});

it('looks at a town only as long as the rider does nothing else', async () => {
  setLocation({ places: [point(3)], addresses: addressOf('Выбран') });
  const picker = createPlacePicker(null, false);
  const looking = picker.lookAt('Город');
  await picker.choose(point(1));
  await looking;
  expect(picker.store.getState()).toMatchObject({ view: null, place: { city: 'Выбран' } });
  await picker.lookAt('Город');
  expect(picker.store.getState().view).toBeNull();
});

it('still looks at a town when the own position was not to be had', async () => {
  setLocation({ places: [point(3)], position: null });
  const picker = createPlacePicker(null, false);
  await picker.locate();
  expect(picker.store.getState().lookupError).not.toBe('');
  await picker.lookAt('Город');
  expect(picker.store.getState().view).toEqual(point(3));
});

it('gives the geocoder 12 seconds', async () => {
  const answers = holdGeocoder();
  const picker = createPlacePicker(null, false);
  const choice = picker.choose(point(1));
  await settle();
  passTime(12_000);
  await settle();
  answers[0]?.(addressOf('Поздно'));
  await choice;
  expect(picker.store.getState()).toMatchObject({
    place: null,
    busy: false,
    lookupError: expect.stringContaining('слишком много времени'),
  });
});

it('keeps the place when saving fails, and saves once at a time', async () => {
  const picker = createPlacePicker(HOME, false);
  let refuse: (error: Error) => void = () => {};
  const save = jest.fn(() => new Promise<void>((_resolve, reject) => (refuse = reject)));
  const saving = picker.confirm(save);
  await picker.confirm(save);
  await picker.choose(point(1));
  expect(picker.store.getState()).toMatchObject({ saving: true, place: HOME });

  refuse(new Error('Нет сети'));
  await saving;
  expect(save).toHaveBeenCalledTimes(1);
  expect(picker.store.getState()).toMatchObject({
    saving: false,
    saveError: 'Нет сети',
    place: HOME,
  });
});
