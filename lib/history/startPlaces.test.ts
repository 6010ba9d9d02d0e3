/*
 * Checks how the start of a ride gets its name and its label. Lookups go through the real
 * key-value store and the app's own towns, while a spy on the device's geocoder counts the
 * questions and can make them fail. Every test begins with an empty device, Anna signed in and a
 * geocoder that answers with one address. What matters most is when a name is stored, because a
 * stored name is never asked for again.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { keyValue } from '@/lib/platform/keyValue';
import type { GeocodedAddress } from '@/lib/platform/location';
import * as location from '@/lib/platform/location';
import { resetDevice } from '@/test/device';
import { locationPermission, setLocation } from '@/test/platform/location';
import { setNetwork } from '@/test/platform/network';

import { historyPlaceName, resolveHistoryPlace } from './startPlaces';
import { historyLocationLabel, validStartPoint } from './startPoint';

const KOLOMNA = { latitude: 55.103, longitude: 38.753 };
const address = { city: 'Коломна', region: 'Московская область' } as GeocodedAddress;
const NAME = 'Коломна, Московская область';
const wanted = () => true;

let geocoder: jest.SpyInstance;

beforeEach(() => {
  resetDevice();
  setSocialAuthIdentity('anna');
  setLocation({ addresses: [address] });
  geocoder = jest.spyOn(location, 'reverseGeocode');
});
afterEach(() => jest.restoreAllMocks());

// The first of city, district and subregion that isn't blank is the place. Spaces are tidied, and
// a region equal to the place isn't repeated.
it.each([
  [{ city: ' Москва ', region: 'Москва' }, 'Москва'],
  [{ city: '', district: 'Ленинский  район', region: 'Область' }, 'Ленинский район, Область'],
  [{ subregion: 'Округ' }, 'Округ'],
  [{ city: null }, null],
])('names %j', (parts, name) => expect(historyPlaceName(parts)).toBe(name));

it('shows coordinates until there is a name', () => {
  const point = { latitude: 55.75222, longitude: 37.61556 };
  expect(historyLocationLabel(point)).toBe('Старт · 55.752, 37.616');
  expect(historyLocationLabel(point, NAME)).toBe(`Старт · ${NAME}`);
  // Just past the pole is no place on earth, whereas zero for both coordinates is a valid one and
  // must not be taken for a missing value.
  expect(historyLocationLabel({ latitude: 90.0001, longitude: 0 })).toBe('Место старта недоступно');
  expect(validStartPoint({ latitude: 0, longitude: 0 })).toBe(true);
  expect(validStartPoint({ latitude: NaN, longitude: 0 })).toBe(false);
});

it('asks once for a place and then knows it, whatever becomes of the permission', async () => {
  // Two separate objects with equal coordinates share one key. Both calls find nothing stored at
  // first, but lookups take turns and the second reads the store again, where the first has left
  // the name.
  const places = [KOLOMNA, { ...KOLOMNA }].map((point) =>
    resolveHistoryPlace('anna', point, wanted),
  );
  expect(await Promise.all(places)).toEqual([NAME, NAME]);
  expect(geocoder).toHaveBeenCalledTimes(1);
  expect(await keyValue.getItem('ride-start-place-v1:anna:55.103:38.753')).toBe(NAME);

  // The store is read before the permission is looked at, so the known place keeps its name. A new
  // place gets none, and the geocoder isn't even asked.
  setLocation({ foreground: locationPermission('denied') });
  expect(await resolveHistoryPlace('anna', KOLOMNA, wanted)).toBe(NAME);
  expect(await resolveHistoryPlace('anna', { latitude: 1, longitude: 2 }, wanted)).toBeNull();
  expect(geocoder).toHaveBeenCalledTimes(1);
});

// The nearest town from the app's own list is only a guess on a device with a geocoder, so it
// isn't stored. Otherwise the second call would return Коломна again instead of asking.
it('guesses the town without a network, and asks once there is one', async () => {
  setLocation({ addresses: [{ ...address, city: 'Пески' }] });
  setNetwork('offline');
  expect(await resolveHistoryPlace('anna', KOLOMNA, wanted)).toBe(NAME);
  expect(geocoder).not.toHaveBeenCalled();
  setNetwork('online');
  expect(await resolveHistoryPlace('anna', KOLOMNA, wanted)).toBe('Пески, Московская область');
});

// A failed question gives null and stores nothing. It must not block the queue either, or the
// second call would never get its turn.
it('goes on after a failure, and tries that place again another time', async () => {
  geocoder.mockRejectedValueOnce(new Error('Rate limit exceeded'));
  expect(await resolveHistoryPlace('anna', KOLOMNA, wanted)).toBeNull();
  expect(await resolveHistoryPlace('anna', KOLOMNA, wanted)).toBe(NAME);
});

it('stops when nobody looks any more, or somebody else does', async () => {
  let isSeen = true;
  geocoder.mockImplementation(async () => {
    // Interest ends while the first question is under way: its answer is dropped, and the second
    // lookup ends at the start of its turn without asking.
    isSeen = false;
    return [address];
  });
  const places = [1, 2].map((longitude) =>
    resolveHistoryPlace('anna', { latitude: 55, longitude }, () => isSeen),
  );
  expect(await Promise.all(places)).toEqual([null, null]);
  expect(geocoder).toHaveBeenCalledTimes(1);

  // Not awaited, so the account changes while this lookup is still reading the store. The later
  // call is refused at once, as its owner isn't the one signed in.
  const forAnna = resolveHistoryPlace('anna', KOLOMNA, wanted);
  setSocialAuthIdentity('boris');
  expect(await forAnna).toBeNull();
  expect(await resolveHistoryPlace('anna', KOLOMNA, wanted)).toBeNull();
  expect((await keyValue.getAllKeys()).filter((key) => key.includes('anna'))).toEqual([]);
});
