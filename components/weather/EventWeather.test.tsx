/*
 * Runs `EventWeather` with its real loading code against a replaced `fetch` and a fixed clock.
 * Each test chooses what the network answers, renders, lets the answer arrive with `settle`, and
 * then reads the texts on the screen. Between them they cover a race, a short outing, a retry
 * after a failure, and the cases where no request may go out.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { inventForecast } from '@/backend/weather/invented';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { setWallTime } from '@/test/platform/clock';

import { EventWeather } from './EventWeather';

// There is no navigator around the component here, so the screen simply counts as focused.
jest.mock('expo-router/react-navigation', () => ({ useIsFocused: () => true }));

const NOW = Date.parse('2027-06-12T09:00:00Z');
const TOKSOVO = { latitude: 60.15, longitude: 30.52 };

const realFetch = global.fetch;
const answer = jest.fn<Promise<Response>, []>();
// The reset also drops the answers set by an earlier test, so the call count at the end of the
// file belongs to its own test alone.
beforeEach(() => {
  setWallTime(NOW);
  setSocialAuthIdentity('anna');
  answer.mockReset();
  global.fetch = answer as never;
});
afterAll(() => {
  global.fetch = realFetch;
});

/**
 * A successful response with invented weather for the place, counted from the fixed time and
 * marked as fresh.
 */
const forecast = async () => {
  const data = inventForecast({ ...TOKSOVO, timezone: 'auto' }, NOW);
  return { ok: true, json: async () => ({ version: 1, fetchedAt: NOW, stale: false, data }) };
};
/**
 * Waits for one turn of the event loop inside `act`, so that promises already answered can update
 * the screen before it is read.
 */
const settle = () => act(async () => new Promise(setImmediate));

test('says of each day of a race what is planned and known', async () => {
  answer.mockImplementation(forecast as never);
  // Out of order on purpose: the 27th must show 09:00, though 18:00 stands before it.
  const schedule = [
    { date: '2027-06-28', local_time: '12:00', label: 'Старт' },
    { date: '2027-06-27', local_time: '18:00', label: 'Регистрация' },
    { date: '2027-06-27', local_time: '09:00', label: 'Комиссия' },
  ];
  render(
    <EventWeather
      location={TOKSOVO}
      period={{ startDate: '2027-06-27', endDate: '2027-06-28' }}
      raceSchedule={schedule}
    />,
  );
  await settle();
  expect(screen.getByText('09:00 · Комиссия')).toBeOnTheScreen();
  expect(screen.getByText('Полная программа ниже')).toBeOnTheScreen();
  // From 12 June the forecast reaches the 27th, so the second day of the race, the 28th, has none.
  expect(screen.getByText('Прогноз пока недоступен')).toBeOnTheScreen();
  expect(screen.getByText(/^Для остальных дней.*до вс, 27 июн\. Проверьте/)).toBeOnTheScreen();

  await act(async () => fireEvent.press(screen.getByLabelText(/1-й день гонки/)));
  expect(screen.getByText('23:00')).toBeOnTheScreen();
});

test('tells the weather of an outing in short, and by the hour on demand', async () => {
  answer.mockImplementation(forecast as never);
  const days = { startDate: '2027-06-27', endDate: '2027-06-28' };
  render(<EventWeather ride compact location={TOKSOVO} period={days} />);
  await settle();
  expect(screen.getByText('вс, 27 июн. · за день')).toBeOnTheScreen();
  // The short form leaves out a day without a forecast instead of showing an empty row.
  expect(screen.queryByText(/^пн, 28/)).toBeNull();
  await act(async () => fireEvent.press(screen.getByLabelText('Погода по часам: вс, 27 июн.')));
  expect(screen.getByText('23:00')).toBeOnTheScreen();
});

test('asks again when the rider wants it', async () => {
  // Fails only the first request. As an integrated outing, the card offers its button just because
  // loading failed.
  answer.mockRejectedValueOnce(new Error('offline'));
  const place = { latitude: 61, longitude: 30 };
  const day = { startDate: '2027-06-12', endDate: '2027-06-12' };
  render(<EventWeather ride integrated location={place} period={day} />);
  await settle();
  expect(screen.getByText('Не удалось загрузить погоду.')).toBeOnTheScreen();
  expect(screen.getByText('Нет прогноза')).toBeOnTheScreen();
  answer.mockImplementation(forecast as never);
  await act(async () => fireEvent.press(screen.getByText('Повторить')));
  await settle();
  expect(screen.queryByText('Нет прогноза')).toBeNull();
});

test('asks nobody about what is over, or has no place', async () => {
  const day = { startDate: '2027-06-11', endDate: '2027-06-11' };
  // Not an outing, so a past day keeps its row; with `ride` the whole card would be gone.
  const { rerender } = render(<EventWeather location={TOKSOVO} period={day} raceSchedule={[]} />);
  expect(screen.getByText('День прошёл')).toBeOnTheScreen();
  const ahead = { startDate: '2027-06-13', endDate: '2027-06-13' };
  // The changed props give the card a new key, so it starts afresh, now with a day ahead but no
  // place to ask about.
  rerender(<EventWeather period={ahead} raceSchedule={[]} />);
  expect(screen.getByText('Место уточняется')).toBeOnTheScreen();
  await settle();
  expect(answer).not.toHaveBeenCalled();
});
