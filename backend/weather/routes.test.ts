/*
 * Sends requests through the real routes and the real relay, with only the forecast service and
 * the clock replaced. Moving `now` ages the kept answer, so one test walks from a fresh answer
 * through a stale one to none. The other covers the refusals.
 */
import { createRelay } from './relay';
import { weatherRoutes } from './routes';

const ADDRESS = 'https://forecasts.example/v1?key=secret';
const PATH = '/forecast?latitude=60.1512&longitude=30.5231&timezone=auto';
const data = { timezone: 'Europe/Moscow', daily: { time: [] }, hourly: { time: [] } };

test('passes on what a service says, shares it among neighbours and outlives its failure', async () => {
  let now = Date.parse('2027-06-12T09:00:00Z');
  // `elevation` is extra: the relay must pass on only the fields it knows.
  const service = jest.fn(async () => Response.json({ ...data, elevation: 40 }));
  const app = weatherRoutes(createRelay(ADDRESS, { fetch: service as never, now: () => now }));

  const first = await app.request(PATH);
  expect(await first.json()).toEqual({ version: 1, fetchedAt: now, stale: false, data });
  const asked = new URL((service.mock.calls as unknown as [string][])[0]![0]);
  expect(Object.fromEntries(asked.searchParams)).toMatchObject({
    key: 'secret',
    latitude: '60.15',
    timezone: 'auto',
    wind_speed_unit: 'ms',
    forecast_days: '16',
  });
  // Both latitudes round to 60.15, so they make the same query.
  await app.request(PATH.replace('60.1512', '60.1508'));
  expect(service).toHaveBeenCalledTimes(1);

  const log = jest.spyOn(console, 'error').mockImplementation(() => {});
  service.mockImplementation(async () => new Response('', { status: 500 }));
  // An hour is past the 30 minutes of freshness but within the nearly six hours of use.
  now += 3_600_000;
  expect(await (await app.request(PATH)).json()).toMatchObject({ stale: true });
  now += 6 * 3_600_000;
  expect((await app.request(PATH)).status).toBe(503);
  // The stale answer logs nothing, because the relay handles that failure itself.
  expect(log).toHaveBeenCalledTimes(1);
  log.mockRestore();
});

test('refuses what is no place, and has nothing without a source', async () => {
  const app = weatherRoutes(null);
  expect((await app.request(PATH)).status).toBe(503);
  for (const query of ['', '?latitude=91&longitude=0', '?latitude=1&longitude=2&timezone=Mars']) {
    expect((await app.request(`/forecast${query}`)).status).toBe(400);
  }
});
