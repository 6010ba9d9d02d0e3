/*
 * Tests the health page from the rider's side, by pressing labels and reading texts, with the
 * import replaced by mocks. Each test starts with a new account on a page that is available and
 * connected, so the list can be loaded at once. The first follows one import that half succeeds,
 * the second a period that cannot exist.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { getSocialAuthEpoch, setSocialAuthIdentity } from '@/lib/account/identity';
import {
  importHealthWorkouts,
  listHealthWorkouts,
  listImportedWorkouts,
} from '@/lib/health/healthImport';
import type { HealthWorkout } from '@/lib/health/workouts';
import { randomUuid } from '@/lib/platform/crypto';

import { HealthWorkouts } from './HealthWorkouts';

jest.mock('expo-router', () => ({ router: { push: jest.fn() } }));
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
// The import itself is tried against a database in lib/health.
jest.mock('@/lib/health/healthImport', () => ({
  isHealthImportAvailable: async () => true,
  isHealthImportConnected: () => true,
  listImportedWorkouts: jest.fn(async () => []),
  listHealthWorkouts: jest.fn(),
  importHealthWorkouts: jest.fn(),
}));

/**
 * Months count from zero, so 4 is May. The times start at local midnight, and the labels below
 * read 01.05.2026 and 02.05.2026.
 */
const workout = (id: string, day: number): HealthWorkout => ({
  id,
  sourceBundleId: 'watch',
  sourceName: 'Часы',
  activityType: 37,
  startedAt: new Date(2026, 4, day).toISOString(),
  endedAt: new Date(2026, 4, day, 1).toISOString(),
  durationSec: 3600,
  distanceM: 10_000,
  energyKcal: null,
});
const press = (label: string) => act(async () => fireEvent.press(screen.getByLabelText(label)));

beforeEach(async () => {
  // A new owner for each test keeps them apart. The identity is set before the epoch is read, so
  // that both props belong to the same account.
  const owner = randomUuid();
  setSocialAuthIdentity(owner);
  render(<HealthWorkouts owner={owner} epoch={getSocialAuthEpoch()} />);
  // Availability comes from a promise; this lets it settle before the first press.
  await act(async () => {});
});

it('keeps a workout ticked that could not be imported, and says why', async () => {
  const page = { workouts: [workout('a', 1), workout('b', 2)], hasMore: false };
  jest.mocked(listHealthWorkouts).mockResolvedValue(page);
  jest.mocked(importHealthWorkouts).mockResolvedValue([
    { id: 'a', status: 'imported' },
    { id: 'b', status: 'failed', error: 'health_route_too_large' },
  ]);
  await press('Загрузить список');
  await press('Бег, Часы: 01.05.2026');
  await press('Бег, Часы: 02.05.2026');
  // Forgets the earlier calls, so the count below shows that the saved list is read once for the
  // whole import and not once for each workout.
  jest.mocked(listImportedWorkouts).mockClear();
  await press('Импортировать выбранные (2)');
  expect(importHealthWorkouts).toHaveBeenCalledWith(['a', 'b']);
  expect(listImportedWorkouts).toHaveBeenCalledTimes(1);
  screen.getByText('Сохранено: 1. Ошибок: 1.');
  screen.getByText(/^02\.05\.2026 · Часы: маршрут содержит больше 100 000 точек/);
  // Only the failed one is still ticked, ready for another try.
  screen.getByLabelText('Импортировать выбранные (1)');

  // Another period drops the results of the last import.
  await press('90 дней');
  expect(screen.queryByText('Сохранено: 1. Ошибок: 1.')).toBeNull();
});

it('refuses a day that no calendar has', async () => {
  await press('Другой период');
  // `new Date(2026, 1, 30)` would quietly become 2 March, which lies before the end of the period,
  // so nothing else would give the mistake away.
  fireEvent.changeText(screen.getByLabelText('Начало периода'), '2026-02-30');
  fireEvent.changeText(screen.getByLabelText('Конец периода'), '2026-03-05');
  await press('Загрузить список');
  screen.getByText(/^Не удалось загрузить тренировки\. Проверьте даты периода/);
});
