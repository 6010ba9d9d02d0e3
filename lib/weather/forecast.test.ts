import { DAILY_FIELDS, HOURLY_FIELDS } from '@/backend/weather/forecast';
import { inventForecast } from '@/backend/weather/invented';
import { setWallTime } from '@/test/platform/clock';

import { fetchForecast } from './fetchForecast';
import {
  fields,
  FORECAST_MAX_AGE,
  FORECAST_TTL,
  hourlyFields,
  parseForecast,
  parseForecastEnvelope,
} from './forecast';
import { weatherDays } from './weatherDays';

const NOW = Date.parse('2027-06-12T09:00:00Z');
const PLACE = { latitude: 60.15, longitude: 30.52 };
const forecastData = (timezone = 'auto') => inventForecast({ ...PLACE, timezone }, NOW);
const envelope = (fetchedAt = NOW) => ({
  version: 1,
  fetchedAt,
  stale: false,
  data: forecastData(),
});

const realFetch = global.fetch;
const answer = jest.fn<Promise<Response>, [string]>();
beforeEach(() => {
  setWallTime(NOW);
  answer.mockReset();
  global.fetch = answer as never;
});
afterAll(() => {
  global.fetch = realFetch;
});

test('reads sixteen days with their hours, by the clocks of the place', () => {
  const { timezone, days, hours } = parseForecastEnvelope(envelope(), NOW);
  expect(timezone).toBe('Europe/Moscow');
  expect([days.length, days[0]!.date, hours.length]).toEqual([16, '2027-06-12', 384]);
  const firstDay = hours.slice(0, 24).map((hour) => hour.temperature!);
  expect([Math.min(...firstDay), Math.max(...firstDay)]).toEqual([days[0]!.min, days[0]!.max]);
});

test('wants the very columns that the backend asks a service for', () => {
  expect([fields, hourlyFields]).toEqual([DAILY_FIELDS, HOURLY_FIELDS]);
});

test.each([
  ['from a clock a minute ahead', { fetchedAt: NOW + 60_000 }, 'fresh'],
  ['from a clock further ahead', { fetchedAt: NOW + 61_000 }, 'refused'],
  ['half an hour old', { fetchedAt: NOW - FORECAST_TTL }, 'stale'],
  ['six hours old', { fetchedAt: NOW - FORECAST_MAX_AGE }, 'refused'],
  ['old by the server’s own word', { stale: true }, 'stale'],
  ['of another version', { version: 2 }, 'refused'],
])('a forecast %s', (_, changes, outcome) => {
  const read = () => parseForecastEnvelope({ ...envelope(), ...changes }, NOW);
  if (outcome === 'refused') expect(read).toThrow('Некорректный или устаревший прогноз VELQ');
  else expect(read().stale).toBe(outcome === 'stale');
});

test('refuses damaged days, but does without damaged hours', () => {
  const { daily, hourly, ...rest } = forecastData();
  const withDays = (change: object) => () =>
    parseForecast({ ...rest, hourly, daily: { ...daily, ...change } }, NOW);
  expect(withDays({ time: [] })).toThrow('Нет дней прогноза');
  expect(withDays({ weather_code: [1] })).toThrow('Неполный прогноз');
  expect(withDays({ time: daily.time.map(() => '2027-06-12') })).toThrow('Некорректная дата');
  expect(withDays({ time: ['2027-02-30', ...daily.time.slice(1)] })).toThrow('Некорректная дата');

  const withHours = (change: object) =>
    parseForecast({ ...rest, daily, hourly: { ...hourly, ...change } }, NOW).hours.length;
  expect(withHours({ temperature_2m: ['warm'] })).toBe(0);
  expect(withHours({ time: ['2027-06-12T00:30', ...hourly.time.slice(1)] })).toBe(383);
});

test('asks once for all who wait, and keeps an old forecast while there is no new one', async () => {
  answer.mockImplementation(async () => Response.json(envelope()));
  const [first, second] = await Promise.all([fetchForecast(PLACE), fetchForecast(PLACE)]);
  expect(first).toBe(second);
  await fetchForecast(PLACE);
  expect(answer).toHaveBeenCalledTimes(1);
  expect(answer.mock.calls[0]![0]).toContain(
    '/weather/v1/forecast?latitude=60.15&longitude=30.52&timezone=auto',
  );

  answer.mockImplementation(async () => new Response('', { status: 503 }));
  setWallTime(NOW + FORECAST_TTL);
  await expect(fetchForecast(PLACE)).resolves.toMatchObject({ stale: true, fetchedAt: NOW });
  await fetchForecast(PLACE);
  expect(answer).toHaveBeenCalledTimes(2);

  setWallTime(NOW + FORECAST_MAX_AGE);
  await expect(fetchForecast(PLACE)).rejects.toThrow('Сервис погоды VELQ временно недоступен');
});

test('knows which days of an event the forecast reaches', () => {
  const forecast = parseForecastEnvelope(envelope(), NOW);
  const late = { startsAt: '2027-06-11T20:00:00Z', durationMinutes: 60 * 24 * 2 };
  const { days, isPast, isBeyond } = weatherDays(late, 'Europe/Moscow', forecast, 366, NOW);
  expect(days.map(({ date, isPast: gone, canOpen }) => [date, gone, canOpen])).toEqual([
    ['2027-06-11', true, false],
    ['2027-06-12', false, true],
    ['2027-06-13', false, true],
  ]);
  expect([isPast, isBeyond]).toEqual([false, false]);

  const far = weatherDays(
    { startDate: '2027-07-10', endDate: '2027-07-11' },
    '',
    forecast,
    366,
    NOW,
  );
  expect([far.isBeyond, far.isCovered]).toEqual([true, false]);
});
