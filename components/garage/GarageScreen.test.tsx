import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { useAuthStore, type Profile } from '@/lib/signIn/authStore';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { setGarageAccount, useGarageStore } from '@/lib/garage/garageStore';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';
import { randomUuid } from '@/lib/platform/crypto';
import { openAlerts, pressAlert } from '@/test/platform/alerts';

import { GarageScreen } from './GarageScreen';

const mockBikeId = 'b1000000-0000-4000-8000-000000000001';
jest.mock('expo-router', () => ({
  useRouter: () => ({}),
  useNavigation: () => ({}),
  useLocalSearchParams: () => ({ motorcycleId: mockBikeId }),
}));

beforeEach(async () => {
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const owner = randomUuid();
  const bike = {
    id: mockBikeId,
    profile_id: owner,
    brand: 'KTM',
    model: '300 EXC',
    engine_kind: 'combustion',
    engine_cc: 293,
  } as Motorcycle;
  useAuthStore.setState({ userId: owner, profile: { id: owner } as Profile, motorcycles: [bike] });
  setSocialAuthIdentity(owner);
  setGarageAccount(owner);
  await waitFor(() => expect(useGarageStore.getState().loading).toBe(false));
  render(<GarageScreen />);
});

const press = (text: string) => fireEvent.press(screen.getByText(text));
const type = (label: string, text: string) =>
  fireEvent.changeText(screen.getByLabelText(label), text);

/** Saves and expects to hear why that can't be. */
async function expectRefusal(button: string, message: string) {
  press(button);
  await waitFor(() => expect(openAlerts()).toHaveLength(1));
  expect(openAlerts()[0]).toMatchObject({ title: 'Запись не сохранена', message });
  act(() => pressAlert('OK'));
}

it('leads from a new motorcycle to its plan, to due work and its service', async () => {
  press('Выбрать тип двигателя');
  press('2Т · двухтактный');
  screen.getByText('В шаблоне 15 работ');
  press('Добавить регламент');
  await screen.findByText('По плану · 15');

  press('Сверить счётчик / добавить время');
  type('На счётчике, мч', '44,504');
  press('Сохранить показание');
  await screen.findByText('Пора обслужить: 7');

  fireEvent.press(screen.getByLabelText('Обслужено: Трансмиссионное масло'));
  type('Моточасы при обслуживании (если известны)', '300');
  screen.getByText(/^Больше текущих 44,5 мч/);
  type('Моточасы при обслуживании (если известны)', '44,5');
  expect(screen.queryByText(/^Больше текущих/)).toBeNull();
  fireEvent.press(screen.getByLabelText('Обслужено'));
  await screen.findByText('Обслуживание сохранено. Сроки пересчитаны.');
  screen.getByText('Пора обслужить: 6');
  press('Отменить последнее обслуживание');
  await screen.findByText('Пора обслужить: 7');

  press('Сверить счётчик / добавить время');
  // As the page shows it.
  type('На счётчике, мч', '44,5');
  expect(screen.queryByText('Подтверждаю уменьшение')).toBeNull();
  type('На счётчике, мч', '40');
  type('Причина уменьшения (обязательно)', 'Новый счётчик');
  await expectRefusal('Сохранить показание', 'Укажите причину и подтвердите уменьшение показания.');
});

it('says what is wrong with the settings, and saves none of them', async () => {
  press('Настроить');
  const year = 'Год выпуска (необязательно)';
  const hours = 'Предупреждать за, мч';
  const days = 'Предупреждать за, дней';
  for (const [label, wrong, right, message] of [
    [year, '1884', '2027', 'Проверьте год выпуска.'],
    [year, '2028', '', 'Проверьте год выпуска.'],
    [
      hours,
      '',
      '1000',
      'Предупреждать за моточасы: введите число от 0 до 1 000 000. Можно использовать запятую.',
    ],
    [days, '14,5', '365', 'Предупреждение: до 1000 мч и до 365 целых дней.'],
  ] as const) {
    type(label, wrong);
    await expectRefusal('Добавить регламент', message);
    type(label, right);
  }
  await expectRefusal('Добавить регламент', 'Выберите 2Т или 4Т для общего регламента.');
  expect(useGarageStore.getState().events).toEqual([]);
});
