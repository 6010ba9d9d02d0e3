import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { useAuthStore, type Profile } from '@/lib/signIn/authStore';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import {
  getRider,
  saveMotorcycle,
  type MotorcycleInput,
  type RiderProfile,
} from '@/lib/social/riderApi';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

import { AddMotorcycleScreen } from './AddMotorcycleScreen';

jest.mock('@/lib/social/riderApi', () => ({ getRider: jest.fn(), saveMotorcycle: jest.fn() }));
jest.mock('expo-router', () => {
  const router = { canGoBack: () => false, replace: jest.fn() };
  return { router, useRoute: () => ({ key: 'motorcycle/add' }) };
});
jest.mock('@/components/ui/useLeaveQuestion', () => ({ useLeaveQuestion: () => {} }));
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
const { replace } = jest.requireMock('expo-router').router;

const ANNA = 'a0000000-0000-4000-8000-000000000001';

it('adds one motorcycle, whatever number of attempts it takes', async () => {
  const onServer = new Map<string, MotorcycleInput & { profile_id: string }>();
  let isOnline = true;
  jest.mocked(saveMotorcycle).mockImplementation(async (owner, motorcycle) => {
    onServer.set(motorcycle.id, { ...motorcycle, profile_id: owner });
    if (!isOnline) throw new TypeError('Network request failed');
  });
  jest.mocked(getRider).mockImplementation(async () => {
    if (!isOnline) throw new TypeError('Network request failed');
    return { motorcycles: [...onServer.values()] } as RiderProfile;
  });
  const fetchMotorcycles = async () => {
    if (isOnline) useAuthStore.setState({ motorcycles: [...onServer.values()] as Motorcycle[] });
  };

  setSocialAuthIdentity(ANNA);
  render(<AddMotorcycleScreen />);
  screen.getByText('Войдите в свой аккаунт, чтобы добавить мотоцикл.');
  act(() => useAuthStore.setState({ profile: { id: ANNA } as Profile, fetchMotorcycles }));

  fireEvent.press(screen.getByText('Сохранить мотоцикл'));
  screen.getByText('Выберите марку мотоцикла');
  expect(saveMotorcycle).not.toHaveBeenCalled();

  fireEvent.press(screen.getByLabelText('Марка мотоцикла: выбрать'));
  fireEvent.press(screen.getByText('KTM'));
  fireEvent.press(screen.getByLabelText('Модель мотоцикла: выбрать'));
  fireEvent.changeText(screen.getByLabelText('Поиск модели'), '300 exc');
  fireEvent.press(screen.getByText('300 EXC'));

  // The motorcycle arrives, the answer to it doesn't.
  isOnline = false;
  fireEvent.press(screen.getByText('Сохранить мотоцикл'));
  await screen.findByText(/^Мотоцикл не сохранился/);

  jest.mocked(saveMotorcycle).mockImplementationOnce(async () => {});
  fireEvent.press(screen.getByText('Сохранить мотоцикл'));
  await screen.findByText(/^Мотоцикл сохранён\. Не удалось обновить гараж/);
  expect(replace).not.toHaveBeenCalled();

  isOnline = true;
  fireEvent.press(screen.getByText('Обновить гараж'));
  await waitFor(() => expect(replace).toHaveBeenCalledWith('/garage'));
  expect([...onServer.values()]).toEqual([
    expect.objectContaining({ brand: 'KTM', model: '300 EXC', engine_cc: 293, is_primary: true }),
  ]);
  const ids = jest.mocked(saveMotorcycle).mock.calls.map(([, { id }]) => id);
  expect(new Set(ids).size).toBe(1);
});
