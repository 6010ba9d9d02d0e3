/*
 * Drives the ride screen through its real session store and database layer, with the map, the
 * router and the focus hook replaced. Each test signs in, starts a ride, opens the screen and then
 * moves the test clock or sends GPS points, checking the labels a rider would see. Database
 * failures are made by intercepting SQL statements until the returned function is called. Changes
 * have to settle inside act() before the screen is read.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { router } from 'expo-router';

import { openAlerts, pressAlert } from '@/test/platform/alerts';
import { passTime } from '@/test/platform/clock';
import { isScreenKeptAwake } from '@/test/platform/keepAwake';
import { interceptStatements } from '@/test/platform/sqlite';
import { ANNA, BORIS, openApp, rider, settle, type App } from '@/test/recording';

import { ActiveRideScreen } from './ActiveRideScreen';

// Only the calls the tests need exist here; replace is what they check to see where the screen
// leads.
jest.mock('expo-router', () => ({
  router: { replace: jest.fn(), dismissTo: jest.fn() },
  useRoute: () => ({ key: 'page' }),
}));
// Focus is fixed at true, so the component that keeps the screen awake is mounted, as the first
// test expects.
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));
// Jest lifts these factories above the imports, so the plain View is fetched inside the factory.
jest.mock('@/components/map/MapLayoutView', () => ({
  MapLayoutView: jest.requireActual('react-native').View,
}));
jest.mock('./RecordingMap', () => ({ RecordingMap: () => null }));

let app: App;

/**
 * Settling after the render lets the asynchronous work started by effects finish before the first
 * look at the screen.
 */
async function open(): Promise<void> {
  render(<ActiveRideScreen />);
  await act(settle);
}
/**
 * The optional finger is the event given to the handler, so a test can repeat a press at the very
 * same point.
 */
const press = (name: string, finger?: object) =>
  act(async () => {
    fireEvent.press(screen.getByRole('button', { name }), finger);
    await settle();
  });
/**
 * Presses in without letting go and lets one second pass, which is long enough for the hold to
 * finish the ride.
 */
async function hold(name: string): Promise<void> {
  fireEvent(screen.getByRole('button', { name }), 'pressIn');
  await act(async () => {
    passTime(1000);
    await settle();
  });
}

beforeEach(async () => {
  // Clears recorded calls, so a route from one test cannot satisfy the next one.
  jest.clearAllMocks();
  app = await openApp();
  app.signIn(ANNA, [{ id: 'bike', profile_id: ANNA, brand: 'KTM', model: '300 EXC' }]);
});
// Ends a ride that a test leaves running, so it does not reach into the next test.
afterEach(() => app.session().stopSession());

test('follows a ride, pauses it, goes on and finishes it by holding', async () => {
  const anna = rider();
  await app.session().startSession({ motorcycleId: 'bike' });
  await open();
  screen.getByText('● Запись идёт');
  screen.getByText('Ожидаем GPS. Выйдите на открытое место.');
  expect(isScreenKeptAwake()).toBe(true);

  await act(() => anna.ride(65));
  screen.getByLabelText('Время записи: 1:05');
  screen.getByLabelText('Расстояние: 0.64 км');
  screen.getByLabelText('Скорость: 36 км/ч');
  // The average agrees with the figures above: 0.64 km in 65 seconds is 640 / 65 * 3.6, or 35.4
  // km/h.
  await press('Развернуть статистику заезда');
  screen.getByLabelText('Средняя, км/ч: 35.4');
  screen.getByText('KTM 300 EXC');

  await press('Пауза');
  screen.getByText('● На паузе');
  screen.getByLabelText('Скорость: —');
  await act(async () => passTime(30_000));
  screen.getByLabelText('На паузах: 0:30');
  await press('Продолжить');
  screen.getByText('● Запись идёт');

  // Taken before the ride ends, so the expected address does not depend on what the store keeps
  // afterwards.
  const { sessionId } = app.session();
  await hold('Завершить');
  expect(app.session().isRecording).toBe(false);
  expect(router.replace).toHaveBeenCalledWith(`/session/${sessionId}`);
});

test('a press that bounces pauses once, and the clock never runs back', async () => {
  const anna = rider();
  await app.session().startSession();
  await open();
  await act(() => anna.ride(20));
  const finger = { nativeEvent: { pageX: 60, pageY: 700 } };
  await press('Пауза', finger);
  await act(async () => passTime(350));
  // Only 350 ms after the pause and at the same point, this press counts as a bounce and the ride
  // stays paused. The same press a minute later is accepted.
  await press('Продолжить', finger);
  screen.getByText('● На паузе');
  await act(async () => passTime(60_000));
  await press('Продолжить', finger);
  // Ten seconds without a GPS point after resuming leave the clock at 0:20; it moves on to 0:24
  // with the next five seconds of riding.
  await act(async () => passTime(10_000));
  screen.getByLabelText('Время записи: 0:20');
  await act(() => anna.ride(5));
  screen.getByLabelText('Время записи: 0:24');
});

test('a phone clock that runs ahead is no lost GPS', async () => {
  await app.session().startSession();
  await open();
  await act(() => rider().ride(5, { clockAheadMs: 60_000 }));
  // The points are stamped a minute ahead. Ten seconds of silence raise no warning, but twenty in
  // all do, so the loss is neither reported early nor hidden by the stamps.
  await act(async () => passTime(10_000));
  expect(screen.queryByText(/^Сигнал GPS потерян/)).toBeNull();
  await act(async () => passTime(10_000));
  screen.getByText(/^Сигнал GPS потерян/);
});

test('a ride that could not be saved stays, and can be finished again', async () => {
  await app.session().startSession();
  await open();
  const warn = jest.spyOn(console, 'warn').mockImplementation();
  // Fails only updates of the sessions table, so the ride cannot be saved as finished. It is
  // lifted before the retry, which then succeeds.
  const stop = interceptStatements((sql) => {
    if (/UPDATE local_sessions/.test(sql)) throw new Error('disk full');
  });
  await hold('Завершить');
  stop();
  warn.mockRestore();
  expect(openAlerts().map(({ title }) => title)).toEqual(['Не удалось сохранить заезд']);
  screen.getByText('● На паузе');
  await act(async () => {
    pressAlert('Повторить');
    await settle();
  });
  expect(router.replace).toHaveBeenCalledWith(`/session/${app.session().sessionId}`);
});

test('a full phone is named, also as the reason why the ride stays paused', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  const anna = rider();
  await app.session().startSession();
  await open();
  // Every statement that begins with INSERT or UPDATE fails, so both new points and the resuming
  // of the ride hit the full disk.
  const free = interceptStatements((sql) => {
    if (/^\s*(INSERT|UPDATE)/.test(sql)) throw new Error('database or disk is full');
  });
  await act(() => anna.ride(5));
  screen.getByText(/^На телефоне закончилось место/);
  await press('Пауза');
  await act(async () => passTime(1000));
  await press('Продолжить');
  expect(openAlerts().map(({ message }) => message)).toEqual([
    expect.stringMatching(/^На телефоне закончилось место/),
  ]);
  free();
  // With writes possible again, the warning goes by itself within a second, before the rider
  // presses anything.
  await act(async () => {
    passTime(1000);
    await settle();
  });
  expect(screen.queryByText(/^На телефоне закончилось место/)).toBeNull();
  await press('Продолжить');
  screen.getByText('● Запись идёт');
});

test('a full phone is named when the ride can neither be finished nor found again', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  await app.session().startSession();
  await open();
  await act(() => rider().ride(5));
  const free = interceptStatements((sql) => {
    if (/^\s*(INSERT|UPDATE)/.test(sql)) throw new Error('database or disk is full');
  });
  await hold('Завершить');
  expect(openAlerts().at(-1)).toMatchObject({
    title: 'Не удалось сохранить заезд',
    message: expect.stringMatching(/^На телефоне закончилось место/),
  });
  // Signing out and in again drops the ride from the store and makes the screen restore it. Writes
  // still fail, so this ends in the failed state with its reason.
  await act(async () => {
    app.signIn(null);
    await app.session().reconcileAccount(null);
    app.signIn(ANNA);
    await settle();
  });
  screen.getByText('Не удалось восстановить заезд');
  screen.getByText(/^На телефоне закончилось место/);
  free();
  await press('Повторить');
  screen.getByText('● Запись идёт');
});

test('shows nobody the ride of another account', async () => {
  await app.session().startSession();
  await open();
  // The account changes while a ride is open. The screen compares owner and identity, so it falls
  // through to the empty state.
  await act(async () => {
    app.signIn(BORIS);
    await settle();
  });
  screen.getByText('Активного заезда нет');
  expect(screen.queryByText('Завершить')).toBeNull();
  await press('К началу заезда');
  expect(router.replace).toHaveBeenCalledWith('/(tabs)/go');
});
