import { act, fireEvent, render, screen } from '@testing-library/react-native';

import type { MapBounds } from '@/lib/geo/coordinate';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { useMapStore } from '@/lib/map/mapStore';
import { keyValue } from '@/lib/platform/keyValue';
import { resetDevice } from '@/test/device';
import { layOutMap } from '@/test/maps';
import { failDownload } from '@/test/platform/offlineMaps';

import { OfflineMapsScreen } from './OfflineMapsScreen';

jest.mock('expo-router', () => ({ router: {}, useRouter: jest.fn() }));
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

beforeEach(() => {
  resetDevice();
  setSocialAuthIdentity(null);
});

const button = (name: string) => screen.getByRole('button', { name });

it('says how far each region is, and keeps it when the list fails', async () => {
  const metadata = { label: 'Лес', bounds: { sw: [37.4, 55.6], ne: [37.8, 55.9] } };
  const counts = { completedResourceCount: 378, requiredResourceCount: 1000, percentage: 37.8 };
  const region = { name: 'a', metadata, completedResourceSize: 5_242_880, ...counts };
  const whole = { ...region, name: 'b', completedResourceCount: 1000, percentage: 100 };
  await keyValue.setItem('offline-maps', JSON.stringify([region, whole]));
  render(<OfflineMapsScreen />);
  await screen.findByText('На паузе · 37%');
  screen.getByText('Загружено: 5.0 МБ · 25.1 × 33.4 км');
  screen.getByText('Скачано');
  screen.getByText('Размер: 5.0 МБ · 25.1 × 33.4 км');

  await keyValue.setItem('offline-maps', '{');
  fireEvent.press(button('Продолжить'));
  await screen.findByText(/^Не удалось прочитать сохранённые карты/);
  expect(screen.getAllByText(/^Статус не проверен/)).toHaveLength(2);
});

it('shows where a stored region ends, and then the list again', async () => {
  const metadata = { label: 'Лес', bounds: { sw: [37.4, 55.6], ne: [37.8, 55.9] } };
  await keyValue.setItem('offline-maps', JSON.stringify([{ name: 'a', metadata }]));
  render(<OfflineMapsScreen />);
  fireEvent.press(await screen.findByRole('button', { name: 'Показать область' }));
  screen.getByText('Оранжевая граница — сохранённая область.');
  fireEvent.press(button('Назад'));
  await screen.findByRole('button', { name: 'Показать область' });
});

it('says why a download has stopped, also when the screen was closed then', async () => {
  const metadata = { label: 'Лес', bounds: { sw: [37.4, 55.6], ne: [37.8, 55.9] } };
  await keyValue.setItem('offline-maps', JSON.stringify([{ name: 'a', metadata, percentage: 5 }]));
  const first = render(<OfflineMapsScreen />);
  fireEvent.press(await screen.findByRole('button', { name: 'Продолжить' }));
  await screen.findByText('Скачивание · 5%');
  first.unmount();
  await failDownload('a');
  render(<OfflineMapsScreen />);
  await screen.findByText('Ошибка загрузки · 5%');
  screen.getByText(/^Скачивание прервано/);
  fireEvent.press(button('Продолжить'));
  await screen.findByText('Скачивание · 5%');
  expect(screen.queryByText(/^Скачивание прервано/)).toBeNull();
});

it('takes only a region that can be stored in the chosen detail', async () => {
  useMapStore.setState({ activeStyle: 'exploration' });
  render(<OfflineMapsScreen />);
  fireEvent.press(button('Выбрать область на карте'));
  expect(screen.getByRole('radio', { name: 'Рельеф' })).toBeChecked();
  const map = layOutMap();
  const tell = (type: string, payload: object = {}) =>
    act(() => {
      map.props.onMapChange({ nativeEvent: { type, payload } });
    });
  const rest = (bounds: MapBounds) =>
    tell('MapIdle', {
      properties: { center: [37.65, 55.8], bounds, zoom: 10, heading: 0, pitch: 0 },
      gestures: { isGestureActive: false },
    });
  expect(button('Скачать эту область')).toBeDisabled();
  tell('DidFinishLoadingStyle');
  rest({ sw: [37.4, 55.65], ne: [37.9, 55.95] });
  expect(button('Скачать эту область')).toBeEnabled();
  fireEvent.press(screen.getByRole('radio', { name: 'Подробная' }));
  screen.getByText(/^Слишком большая область/);
  expect(button('Скачать эту область')).toBeDisabled();

  rest({ sw: [37.6, 55.7], ne: [37.7, 55.8] });
  fireEvent.press(button('Скачать эту область'));
  await screen.findByText('Область 55.75, 37.65');
});
