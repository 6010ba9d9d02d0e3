/*
 * Tests the list and the single place against the real stores and catalog, with the router mocked
 * and the network failing. The catalog is set once for the whole run, while the rider and the
 * filters are new for each test. The last test shrinks the catalog to one place, so tests that
 * need both must run before it.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { router, useLocalSearchParams } from 'expo-router';

import { useAuthStore } from '@/lib/signIn/authStore';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { getPlace, loadPlaceCatalog, PLACES, replacePlaceCatalog } from '@/lib/places/placeCatalog';
import { NO_FILTERS, usePlacesStore } from '@/lib/places/placesStore';
import { randomUuid } from '@/lib/platform/crypto';
import { keyValue } from '@/lib/platform/keyValue';
import { placeWith } from '@/test/places';

import { PlaceScreen } from './PlaceScreen';
import { PlacesScreen } from './PlacesScreen';

// `canGoBack` is false, as for a screen opened straight from a link. `useLocalSearchParams`
// returns nothing until a test gives it a value.
jest.mock('expo-router', () => ({
  router: { push: jest.fn(), replace: jest.fn(), back: jest.fn(), canGoBack: () => false },
  useLocalSearchParams: jest.fn(),
}));
// Without a navigator there is no real focus, so the screens are told that they are in view.
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

/**
 * The earlier id serves the last test, and the category lets the shop be told apart by the filter
 * in the first.
 */
const shop = placeWith({
  id: 'shop',
  legacyIds: ['old-shop'],
  name: 'Мотодом',
  categories: ['motorcycle_shop'],
  region: 'Санкт-Петербург',
  phone: '+7 812 320-75-35',
});

// The built-in catalog is loaded first and then replaced by two places, with its own metadata
// kept. This fixes the count the tests expect at 2.
beforeAll(async () => {
  await loadPlaceCatalog();
  const { metadata } = (await import('@/lib/places/builtInPlaces')).PLACE_SNAPSHOT;
  await replacePlaceCatalog([placeWith(), shop], metadata);
});

/**
 * The rider is known in two places, the auth store and the social identity, and a switch has to
 * change both.
 */
const signInAs = (id: string) => {
  useAuthStore.setState({ userId: id, phoneVerified: true });
  setSocialAuthIdentity(id);
};

// A fresh id per test keeps one test's favorites from showing up in the next. Each fetch is
// rejected, so nothing here depends on a server.
beforeEach(() => {
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  signInAs(randomUuid());
  usePlacesStore.setState(NO_FILTERS);
});

/**
 * Finds the button by role and accessible name, and throws if there is none or more than one. A
 * press thus also checks that the button is there.
 */
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
const favorites = () => usePlacesStore.getState().favorites;

it('finds a place, also after a search that found nothing, and opens it', async () => {
  render(<PlacesScreen />);
  await screen.findByText('Мест: 2');
  // No place matches this text, so the empty state appears with its button to reset the filters.
  // The category filter then leaves 1 of the 2 places.
  fireEvent.changeText(screen.getByLabelText(/^Поиск места/), 'казань');
  expect(screen.getByText('Здесь пока пусто')).toBeTruthy();
  press('Сбросить фильтры');
  press('Мотомагазины');
  expect(screen.getByText('Мест: 1')).toBeTruthy();
  press('Открыть место: Мотодом');
  expect(router.push).toHaveBeenCalledWith({ pathname: '/place/[id]', params: { id: 'shop' } });
});

it('repeats a save that failed, but not for the next rider', async () => {
  render(<PlacesScreen />);
  const save = 'Сохранить место: Мотодом';
  await waitFor(() => expect(screen.getByRole('button', { name: save })).toBeEnabled());
  // Only the next write fails. The retry after it reaches the real storage, which is why the
  // favorite appears in the end.
  jest.spyOn(keyValue, 'setItem').mockRejectedValueOnce(new Error('disk full'));
  press(save);
  await screen.findByText('Не удалось сохранить место. Попробуйте ещё раз.');
  press('Попробовать ещё');
  await waitFor(() => expect(favorites()).toEqual(['shop']));

  // Now the removal fails and its notice is left open, so that the change of rider has something
  // to clear.
  jest.spyOn(keyValue, 'setItem').mockRejectedValueOnce(new Error('disk full'));
  press('Убрать из сохранённых: Мотодом');
  await screen.findByText('Не удалось сохранить место. Попробуйте ещё раз.');
  act(() => signInAs(randomUuid()));
  // The new rider has no favorites, so the button reads "save" again. Waiting until it is enabled
  // makes sure that this rider's state is ready before the notice is looked for.
  await waitFor(() => expect(screen.getByRole('button', { name: save })).toBeEnabled());
  expect(screen.queryByText('Не удалось сохранить место. Попробуйте ещё раз.')).toBeNull();
});

it('opens a place by an earlier id and follows the catalog', async () => {
  // Set for all calls and not just one, because the screen reads the parameter again on each
  // render.
  jest.mocked(useLocalSearchParams).mockReturnValue({ id: 'old-shop' });
  render(<PlaceScreen />);
  expect(screen.getByRole('header', { name: 'Мотодом' })).toBeTruthy();
  // The shop has no address here, so the page shows its coordinates with five decimals.
  expect(screen.getByText('55.10000, 38.70000')).toBeTruthy();
  press('На карте');
  // The map gets the current id, although the screen was opened by the earlier one.
  expect(usePlacesStore.getState().flyToPlaceId).toBe(getPlace('shop')?.id);

  const { metadata } = (await import('@/lib/places/builtInPlaces')).PLACE_SNAPSHOT;
  // The screen stays mounted while the catalog loses the shop. `act` lets the resulting renders
  // finish before the checks, which expect the absent state in place of the page.
  await act(() => replacePlaceCatalog([placeWith()], metadata));
  expect(PLACES).toHaveLength(1);
  expect(screen.getByText('Место не найдено')).toBeTruthy();
});
