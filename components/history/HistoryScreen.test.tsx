/*
 * Runs the history screen against rides stored on the phone, with every fetch rejected unless a
 * test changes that. Each test signs in a new random rider, saves rides with rideOf or a cached
 * page, renders the screen and checks the texts that appear. Together the tests cover month
 * grouping, paging, deletion, the empty and failed states, retrying and signing out.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { router, useFocusEffect } from 'expo-router';
import { useEffect } from 'react';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { deletePersonalSession } from '@/lib/db/deleteSession';
import { saveCachedSessionHistory } from '@/lib/db/historyCache';
import { getLocalSession } from '@/lib/db/sessions';
import { randomUuid } from '@/lib/platform/crypto';
import { useAuthStore } from '@/lib/signIn/authStore';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';
import { finishedRide } from '@/test/rides';
import { pointAt } from '@/test/trackPoints';

import { HistoryScreen } from './HistoryScreen';

// A deletion has the explored land counted anew, which would go on after the test.
jest.mock('@/lib/exploration/exploration');
jest.mock('expo-router', () => ({
  Stack: { Screen: () => null },
  router: { push: jest.fn(), navigate: jest.fn() },
  // Looks the mock up when called and returns the same router object that the tests import, so
  // presses inside the cards reach the router.push they inspect.
  useRouter: () => jest.requireMock('expo-router').router,
  useFocusEffect: jest.fn(),
}));
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

/**
 * Expected when the fetch fails but stored rides can still be shown.
 */
const NOTE = 'Нет сети. Показаны сохранённые данные.';
/**
 * Must match the text in LoadFailure word for word, since a string query compares the whole text.
 */
const FAILURE = 'Не удалось загрузить историю поездок. Потяните вниз для повтора.';

let rider: string;

beforeEach(() => {
  // Treats the screen as focused from mounting on. With effect as the dependency, a new callback
  // runs again, as it would on a focused screen.
  jest.mocked(useFocusEffect).mockImplementation((effect) => useEffect(effect, [effect]));
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  for (const level of ['warn', 'error'] as const) {
    jest.spyOn(console, level).mockImplementation(() => {});
  }
  // A fresh id keeps rides saved by earlier tests out of this rider's history.
  rider = randomUuid();
  useAuthStore.setState({ userId: rider, phoneVerified: true });
  setSocialAuthIdentity(rider);
});

/**
 * Counts back from 3 May 2026, 10:00 local time; months start at zero, so 4 is May. Date rolls
 * over: daysAgo 4 gives day -1, which is 29 April, and -1 gives 4 May.
 */
const rideOf = (daysAgo: number) =>
  finishedRide(rider, [pointAt(0)], {
    startedAt: new Date(2026, 4, 3 - daysAgo, 10).toISOString(),
  });

it('shows the rides of the phone by month, and opens one', async () => {
  for (const daysAgo of [0, 1, 4]) await rideOf(daysAgo);
  // Saved last but started latest, so finding it on the first card proves sorting by start time.
  const newest = await rideOf(-1);
  render(<HistoryScreen />);
  await screen.findByText(NOTE);
  expect(screen.getAllByRole('header').map(({ props }) => props.children)).toEqual([
    'Май 2026 Г.',
    'Апрель 2026 Г.',
  ]);
  const [card] = screen.getAllByHintText('Открыть результат поездки');
  expect(card!.props.accessibilityLabel).toMatch(/^4 мая · пн.*Ожидает синхронизации\.$/);
  fireEvent.press(card!);
  expect(router.push).toHaveBeenCalledWith(`/session/${newest}`);
});

it('loads more on demand, and again after a deletion', async () => {
  const ids: string[] = [];
  // The last pass has day 20, which is 13 April. That ride lies beyond the first page, so its date
  // tells whether the second one has loaded.
  for (let day = 0; day < 21; day += 1) ids.push(await rideOf(day));
  render(<HistoryScreen />);
  const rides = () => screen.getAllByHintText('Открыть результат поездки');
  fireEvent.press(await screen.findByText('Показать ещё'));
  // Checked without waiting: the button must vanish as soon as loading starts, which prevents a
  // second press.
  expect(screen.queryByText('Показать ещё')).toBeNull();
  await screen.findByText(/^13 апреля/);
  expect(rides()).toHaveLength(21);

  const oldest = await getLocalSession(ids[20]!);
  await act(() => deletePersonalSession(oldest!));
  await act(async () => {
    // Yields to pending work until the reread list no longer has the deleted ride; if it never
    // goes, the test times out.
    while (screen.queryByText(/^13 апреля/)) await new Promise(setImmediate);
  });
  // Twenty remain, so the reread kept the loaded length.
  expect(rides()).toHaveLength(20);
});

it('tells an empty history from an unknown one', async () => {
  const { unmount } = render(<HistoryScreen />);
  await screen.findByText(FAILURE);
  // With neither rides nor a cached page the history is unknown, so the screen must not claim that
  // it is empty.
  expect(screen.queryByText('Завершённых поездок пока нет.')).toBeNull();
  unmount();

  // An empty cached page is an answer in itself, so the same failing network now leads to the
  // empty state.
  await saveCachedSessionHistory(rider, []);
  render(<HistoryScreen />);
  await screen.findByText('Завершённых поездок пока нет.');
  expect(screen.queryByText(FAILURE)).toBeNull();
});

it('is read again when the network is back, and soon after that if it fails once more', async () => {
  render(<HistoryScreen />);
  await screen.findByText(FAILURE);
  // Going offline first makes the later 'online' a real change.
  setNetwork('offline');
  // Both events must start a new load. The failure text disappears while it runs and returns when
  // fetch rejects again.
  for (const happen of [() => setNetwork('online'), () => passTime(2000)]) {
    act(happen);
    expect(screen.queryByText(FAILURE)).toBeNull();
    await screen.findByText(FAILURE);
  }
});

it('shows no rides to the next account', async () => {
  await rideOf(0);
  render(<HistoryScreen />);
  await screen.findByText(NOTE);
  // The screen subscribes to the identity, so the sign-in text must be there right after act, with
  // no waiting.
  act(() => setSocialAuthIdentity(null));
  screen.getByText('Войдите в аккаунт, чтобы открыть историю поездок.');
  expect(screen.queryByText(/мая/)).toBeNull();
});
