import { act, fireEvent, render, screen } from '@testing-library/react-native';

import type { Activity, ActivityRide } from '@/lib/history/activity';
import { passTime, setWallTime } from '@/test/platform/clock';

import { ActivityOverview } from './ActivityOverview';

const ride = (day: number, hours: number): ActivityRide => ({
  id: `${day}`,
  ownerId: 'anna',
  startedAt: new Date(2026, 4, day, 9).toISOString(),
  finishedAt: new Date(2026, 4, day, 12).toISOString(),
  durationSec: hours * 3600,
  distanceM: 12_340,
});

const activity = (changes: Partial<Activity> = {}): Activity => ({
  rides: [],
  offline: false,
  updatedAt: null,
  ...changes,
});

const card = (data: Activity | null, loading = false, error = '') => (
  <ActivityOverview data={data} loading={loading} error={error} />
);

beforeEach(() => setWallTime(new Date(2026, 4, 20, 12).getTime()));

it('counts a period, compares it and draws its weeks', () => {
  render(card(activity({ rides: [ride(19, 0.04), ride(5, 2), ride(4, 1.5)] })));
  screen.getByText('май 2026 г.');
  screen.getByText('37');
  expect(screen.getAllByText('Раньше — 0')).toHaveLength(3);
  screen.getByText('К такой же части прошлого месяца');
  screen.getByLabelText('Неделя с 04.05.2026: 3,5 часов езды');
  screen.getByLabelText('Неделя с 18.05.2026: 0 часов езды');

  fireEvent.press(screen.getByText('Всё время'));
  screen.getByText('Часы езды по неделям · последние 12 недель');
  expect(screen.getAllByLabelText(/^Неделя с/)).toHaveLength(12);
  expect(screen.queryByText(/^К такой же части/)).toBeNull();
});

it('begins a new month while it is open', () => {
  setWallTime(new Date(2026, 4, 31, 23, 20).getTime());
  render(card(activity({ rides: [ride(19, 2)] })));
  screen.getByText('май 2026 г.');
  act(() => passTime(40 * 60_000));
  screen.getByText('июнь 2026 г.');
  screen.getByText(/^За этот период пока нет/);
});

it('says what is missing', () => {
  const { rerender } = render(card(null, true));
  expect(screen.queryByText(/^Потяните вниз/)).toBeNull();
  rerender(card(null));
  screen.getByText('Потяните вниз, чтобы загрузить активность.');
  rerender(card(activity({ offline: true }), false, 'Не вышло'));
  screen.getByText('Сервер недоступен · только заезды на этом устройстве');
  expect(screen.getByRole('alert')).toHaveTextContent('Не вышло');
  screen.getByText(/^За этот период пока нет/);
  rerender(card(activity({ offline: true, updatedAt: new Date(2026, 4, 5).toISOString() })));
  screen.getByText('Без обновления с сервера · сохранено 05.05.2026');
});
