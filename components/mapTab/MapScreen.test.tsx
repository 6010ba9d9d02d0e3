import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { router, useFocusEffect, useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';

import { defaultMapIntent, useMapIntent } from '@/lib/map/mapIntent';
import { loadPlaceCatalog, replacePlaceCatalog } from '@/lib/places/placeCatalog';
import { usePlacesStore } from '@/lib/places/placesStore';
import { layOutMap } from '@/test/maps';
import { placeWith } from '@/test/places';
import { passTime } from '@/test/platform/clock';

import { MapChrome, type MapChromeProps } from './MapChrome';
import { MapScreen } from './MapScreen';

jest.mock('expo-router', () => ({
  router: { push: jest.fn(), setParams: jest.fn() },
  useRouter: jest.fn(),
  useFocusEffect: jest.fn(),
  useLocalSearchParams: jest.fn(() => ({})),
}));

jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

// Its animations need the phone.
jest.mock('@/components/map/MapLayoutView', () => ({
  MapLayoutView: jest.requireActual<typeof import('react-native')>('react-native').View,
}));

beforeAll(async () => {
  await loadPlaceCatalog();
  const { metadata } = (await import('@/lib/places/builtInPlaces')).PLACE_SNAPSHOT;
  const shop = placeWith({ id: 'shop', name: 'Мотодом', categories: ['motorcycle_shop'] });
  await replacePlaceCatalog([placeWith({ name: 'Трек' }), shop], metadata);
});

beforeEach(() => {
  jest.mocked(useFocusEffect).mockImplementation((effect) => useEffect(effect, [effect]));
  jest.mocked(useLocalSearchParams).mockReturnValue({});
  useMapIntent.setState({ intent: defaultMapIntent() });
});

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));

it('lists the places of the chosen type, and shows and opens one', async () => {
  render(<MapScreen />);
  layOutMap();
  press('Выбрать, что ищем');
  fireEvent.press(screen.getByRole('radio', { name: 'Места' }));
  await screen.findByText('Список · 2');
  press('Открыть фильтры карты');
  fireEvent.press(screen.getByRole('radio', { name: 'Магазины' }));
  expect(screen.getByText('Список · 2')).toBeTruthy();
  press('Применить фильтры карты');
  await screen.findByText('Список · 1');

  press('Показать список объектов на карте');
  press('Показать на карте: Мотодом');
  press('Подробнее об объекте');
  expect(router.push).toHaveBeenCalledWith({ pathname: '/place/[id]', params: { id: 'shop' } });
});

it('says when there are no places of the chosen type at all', async () => {
  render(<MapScreen />);
  layOutMap();
  press('Выбрать, что ищем');
  fireEvent.press(screen.getByRole('radio', { name: 'Места' }));
  press('Открыть фильтры карты');
  fireEvent.press(screen.getByRole('radio', { name: 'Школы' }));
  press('Применить фильтры карты');
  await screen.findByText('Список · 0');
  press('Показать список объектов на карте');
  screen.getByText('Мест типа «Школы» в каталоге пока нет.');
  press('Изменить фильтры пустой карты');
  screen.getByRole('button', { name: 'Применить фильтры карты' });
});

it('shows the place that another screen asked for, once the map is there', async () => {
  usePlacesStore.getState().showOnMap('shop');
  render(<MapScreen />);
  const map = layOutMap();
  expect(screen.queryByText('Мотодом')).toBeNull();
  act(() => {
    map.props.onMapChange({ nativeEvent: { type: 'DidFinishLoadingMap', payload: {} } });
  });
  act(() => passTime(0));
  await screen.findByText('Мотодом');
  expect(usePlacesStore.getState().flyToPlaceId).toBeNull();
  expect(useMapIntent.getState().intent.mode).toBe('places');
});

it('leads also those who have not signed in to the search for company', () => {
  render(<MapScreen />);
  layOutMap();
  press('Выбрать, что ищем');
  fireEvent.press(screen.getByRole('radio', { name: 'Люди' }));
  press('Найти компанию');
  expect(router.push).toHaveBeenCalledWith('/ride-search');
});

it.each([
  [false, '2026-05-02T10:00', 'Найти компанию'],
  [true, null, 'Ищу компанию'],
  [true, '2026-05-02T10:00', 'Ищу компанию · до 10:00'],
])('says whether the rider looks for company (%s, until %s)', (active, expiresAt, text) => {
  const ignore = () => {};
  const chrome: MapChromeProps = {
    signedIn: true,
    intent: { ...defaultMapIntent(), mode: 'people' },
    onIntentChange: ignore,
    search: { documents: [], onChoose: ignore },
    items: [],
    allMatchingCount: 0,
    loading: false,
    error: null,
    mapError: null,
    onRetry: ignore,
    selected: null,
    onSelect: ignore,
    onCloseSelection: ignore,
    onOpenItem: ignore,
    onOpenPlaces: ignore,
    ownSearchActive: active,
    ownSearchExpiresAt: expiresAt,
    onQuickSearch: ignore,
    clusterSelection: null,
    mapStyle: 'streets',
    onMapStyleChange: ignore,
    heading: 0,
    onResetNorth: ignore,
    locating: false,
    onMyLocation: ignore,
  };
  render(<MapChrome {...chrome} />);
  screen.getByRole('button', { name: text, selected: active });
});
