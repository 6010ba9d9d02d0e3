/*
 * Runs the whole session screen against the test device, with the router mocked and database,
 * clock, network and alerts under the tests' control. Each test creates its own ride, opens it by
 * id through `open` and reads the page by its Russian texts and labels. `getBy` queries throw when
 * nothing matches, so many of them stand as assertions without an `expect`. State changes are
 * wrapped in `act` and followed by `settle` where the result of async work is needed.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { router, useLocalSearchParams } from 'expo-router';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { saveCachedSessionDetails } from '@/lib/db/historyCache';
import { getLocalSession, markSessionSynced } from '@/lib/db/sessions';
import { useAuthStore } from '@/lib/signIn/authStore';
import { resetDevice } from '@/test/device';
import { openAlerts, pressAlert } from '@/test/platform/alerts';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';
import { interceptStatements } from '@/test/platform/sqlite';
import { ANNA, BORIS, settle } from '@/test/recording';
import { finishedRide, rideWith } from '@/test/rides';
import { pointAt } from '@/test/trackPoints';

import { SessionScreen } from './SessionScreen';

// `canGoBack` answers true and `back` is a mock, so the tests can count how often the screen was
// left.
jest.mock('expo-router', () => ({
  router: { canGoBack: () => true, back: jest.fn() },
  useFocusEffect: jest.fn(),
  useLocalSearchParams: jest.fn(),
  useRoute: () => ({ key: 'page' }),
}));
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

/**
 * One point a second, 10 m apart, climbing 1 m each time. That makes 59 steps: 590 m in 59 s at 36
 * km/h, with heights from 150 to 209 m.
 */
const TRACK = Array.from({ length: 60 }, (_, second) =>
  pointAt(second, second * 10, { alt: 150 + second }),
);

/**
 * The screen reads the account from two places, the auth store and the social identity, so both
 * must change together.
 */
function signIn(accountId: string | null): void {
  useAuthStore.setState({ userId: accountId, phoneVerified: accountId !== null });
  setSocialAuthIdentity(accountId);
}

async function open(id: string): Promise<void> {
  // `clearAllMocks` drops recorded calls but not return values, so the id is set anew on each
  // opening.
  jest.mocked(useLocalSearchParams).mockReturnValue({ id });
  render(<SessionScreen />);
  await act(settle);
}

const press = (name: string) =>
  act(async () => {
    fireEvent.press(screen.getByRole('button', { name }));
    await settle();
  });

// Runs once for all tests, not before each of them.
beforeAll(resetDevice);
beforeEach(() => {
  jest.clearAllMocks();
  // Reads that fail are logged, and here there is neither a server nor a real map.
  for (const level of ['warn', 'error'] as const) jest.spyOn(console, level).mockImplementation();
  signIn(ANNA);
});

// Time, distance and speeds are the ride's stored figures: 2.5 km in 600 s gives 15 km/h, and the
// maximum of 62 is not the 36 of the track. Elevation comes from the points; smoothing trims the
// ends to 151 and 208 m, hence a climb of 57 m.
it('shows a ride as soon as it is finished, and when it has reached the server', async () => {
  const id = await finishedRide(ANNA, TRACK);
  await open(id);
  screen.getByText('Эндуро');
  screen.getByLabelText('Время записи: 10 мин 0 с');
  screen.getByLabelText('Дистанция: 2,5 км');
  screen.getByLabelText('Средняя скорость: 15 км/ч');
  screen.getByLabelText('Максимальная: 62 км/ч');
  screen.getByLabelText('Воспроизвести заезд');
  screen.getByLabelText('Набор высоты: ↗ 57 м');
  screen.getByLabelText('Мин. 151 м. Макс. 208 м. Длительность 59 с');
  screen.getByLabelText('Средняя 15 км/ч. Макс. 62 км/ч. Длительность 59 с');

  screen.getByText('Заезд сохранён на телефоне · ожидает синхронизации');
  await markSessionSynced(id);
  // The ride was marked as synced outside the screen, so the test clock has to move on before the
  // new text is expected.
  await act(async () => {
    passTime(2000);
    await settle();
  });
  screen.getByText('Заезд сохранён и синхронизирован');
});

it('shows what there is of a ride without GPS', async () => {
  await open(await finishedRide(ANNA));
  screen.getByLabelText('Дистанция: 2,5 км');
  screen.getByText('Недостаточно GPS-точек для карты заезда');
  expect(screen.queryByText('Высота по маршруту')).toBeNull();
});

// Here the distance and maximum come from the points: 59 steps of 10 m, and 10 m/s is 36 km/h.
// Without an end there is no recording time, no storage line and no delete button.
it('measures the track of a ride that has no figures, and offers no deletion before its end', async () => {
  await open(await rideWith(ANNA, TRACK));
  screen.getByLabelText('Дистанция: 590 м');
  screen.getByLabelText('Время записи: —');
  screen.getByLabelText('Максимальная: 36 км/ч');
  expect(screen.queryByText(/Заезд сохранён/)).toBeNull();
  expect(screen.queryByRole('button', { name: 'Удалить заезд' })).toBeNull();
});

it('lets no impossible fix shape a ride', async () => {
  // One point gets an absurd speed, and the six from second 40 to 45 jump 0.8 degrees north,
  // roughly 89 km, at a height of 900 m. The expected figures are those of the untouched track, so
  // none of these values may leak into distance, speed or elevation.
  const jammed = TRACK.map((point, second) => {
    if (second === 20) return { ...point, speed: 342 };
    return second < 40 || second > 45 ? point : { ...point, lat: point.lat + 0.8, alt: 900 };
  });
  await open(await rideWith(ANNA, jammed));
  screen.getByLabelText('Дистанция: 590 м');
  screen.getByLabelText('Максимальная: 36 км/ч');
  screen.getByLabelText(/^Скорость на маршруте: .* красный — 40 км\/ч$/);
  screen.getByLabelText('Мин. 151 м. Макс. 208 м. Длительность 59 с');
});

it('deletes a ride once, after asking', async () => {
  const id = await finishedRide(ANNA, TRACK);
  await open(id);
  await press('Удалить заезд');
  // The button can be pressed again while the first dialog is open, which leaves two dialogs. Both
  // are confirmed before anything settles, and still the screen must go back just once.
  await press('Удалить заезд');
  expect(openAlerts()).toHaveLength(2);
  await act(async () => {
    pressAlert('Удалить');
    pressAlert('Удалить');
    await settle();
  });
  expect(router.back).toHaveBeenCalledTimes(1);

  screen.unmount();
  await open(id);
  screen.getByText('Заезд не найден');
});

it('keeps the ride when it cannot be deleted, and when the account has changed meanwhile', async () => {
  const id = await finishedRide(ANNA, TRACK);
  await open(id);
  // Makes storing the deletion fail, so the ride has to stay and an alert has to say so.
  const release = interceptStatements((sql) => {
    if (sql.includes('local_session_deletions') && sql.includes('INSERT'))
      throw new Error('disk full');
  });
  await press('Удалить заезд');
  await act(async () => {
    pressAlert('Удалить');
    await settle();
  });
  expect(openAlerts()).toMatchObject([{ title: 'Не удалось удалить заезд' }]);
  pressAlert('OK');
  // Lifted before the second half, so that the account change alone explains why nothing is
  // deleted there.
  release();

  await press('Удалить заезд');
  await act(async () => {
    // The identity ends up the same as before. The captured account must nevertheless count as
    // outdated, so comparing ids alone would not pass this test.
    signIn(BORIS);
    signIn(ANNA);
    pressAlert('Удалить');
    await settle();
  });
  expect(router.back).not.toHaveBeenCalled();
  screen.getByText('Эндуро');
});

it('hides the ride from the account that comes next', async () => {
  await open(await finishedRide(ANNA, TRACK));
  // Checked at once, before async work settles, and again after three seconds: the ride may not
  // flash up for the next account, nor return later.
  await act(async () => signIn(BORIS));
  expect(screen.queryByText('Эндуро')).toBeNull();
  await act(settle);
  await act(async () => {
    passTime(3000);
    await settle();
  });
  expect(screen.queryByText('Эндуро')).toBeNull();
  await act(async () => {
    signIn(null);
    await settle();
  });
  screen.getByText('Заезд не найден');
});

it('says that a ride could not be read, and reads it again', async () => {
  const id = await finishedRide(ANNA, TRACK);
  // Fails reads of the sessions table until released, after which the retry button has to bring
  // the ride up without a new opening.
  const release = interceptStatements((sql) => {
    if (sql.includes('FROM local_sessions')) throw new Error('disk I/O error');
  });
  await open(id);
  screen.getByText('Не удалось загрузить заезд');
  expect(console.error).toHaveBeenCalledWith('[Session] Ошибка загрузки:', expect.anything());
  release();
  await press('Повторить');
  screen.getByText('Эндуро');
});

it('keeps what was typed to find the event of a ride', async () => {
  await open(await finishedRide(ANNA, TRACK));
  await press('Привязать к событию ›');
  fireEvent.changeText(screen.getByLabelText('Поиск события'), 'Лесной круг');
  // Closing unmounts the sheet, so the text can only survive in the field that opens it.
  await press('Закрыть');
  expect(screen.queryByLabelText('Поиск события')).toBeNull();
  await press('Привязать к событию ›');
  expect(screen.getByLabelText('Поиск события')).toHaveDisplayValue('Лесной круг');
});

it('fills in a track once the network is back, and leaves the rest of the page as it is', async () => {
  // A synced ride with no points on the phone: its track counts as being on the server, which
  // brings the notice instead of the map.
  const id = await finishedRide(ANNA);
  await markSessionSynced(id);
  await open(id);
  await act(async () => {
    passTime(3000);
    await settle();
  });
  screen.getByText(/^Трек этого заезда хранится на сервере/);
  await press('Привязать к событию ›');
  const session = (await getLocalSession(id))!;
  // Puts the track into the history cache, from where the next read of the ride can get it.
  await saveCachedSessionDetails(ANNA, { session, points: TRACK });
  await act(async () => {
    // Going offline first makes the return to online a real change for the screen to react to.
    setNetwork('offline');
    setNetwork('online');
  });
  screen.getByLabelText('Поиск события');
  await act(async () => {
    passTime(3000);
    await settle();
  });
  screen.getByLabelText('Воспроизвести заезд');
  // The sheet is still open after the map has appeared. This holds as long as the event field is
  // not mounted anew when the details are replaced.
  screen.getByLabelText('Поиск события');
});
