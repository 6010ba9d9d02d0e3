/*
 * Checks the journal against a simulated database and clock: what is kept, what counts as lost,
 * what is pruned and what a deleted account leaves behind. Many calls are deliberately not
 * awaited, so that they pile up in the queue. A read waits for its turn behind them, which makes
 * the results predictable.
 */
import { resetDevice } from '@/test/device';
import { passTime, wallTime } from '@/test/platform/clock';
import { interceptStatements } from '@/test/platform/sqlite';

const MISHA = '11111111-1111-4111-8111-111111111111';
const OLGA = '22222222-2222-4222-8222-222222222222';
const RIDE = '33333333-3333-4333-8333-333333333333';

let journal: typeof import('./journal');
let gps: typeof import('./gpsDiagnostics');

beforeEach(async () => {
  resetDevice();
  // Gives each test an empty queue, a zero loss count and no remembered events or samples.
  jest.resetModules();
  journal = await import('./journal');
  gps = await import('./gpsDiagnostics');
});

test('keeps what a report may hold, and nothing that names a place, person or text', async () => {
  // The cast gets past the compiler, so the filter at run time is what is tested. Only
  // `pointCount` and the four-part version satisfy their rules; the build fails because of its
  // dot.
  const data = {
    pointCount: 0,
    accuracyM: -1,
    version: '1.2.3.4',
    build: '1.2',
    state: 'asleep',
    isPaused: 1,
    lat: 55.7,
    message: 'Привет',
  } as never;
  // 'ride' is not a UUID: the event is kept, with null for the session.
  await journal.recordDiagnostic(MISHA, 'ride', 'gps_start', data);
  await journal.recordDiagnostic(OLGA, RIDE, 'gps_stop');
  await journal.recordDiagnostic('nobody', RIDE, 'gps_stop');
  await journal.recordDiagnostic(MISHA, RIDE, 'phone_call' as never);

  const { events, lostEvents } = await journal.readDiagnostics(MISHA);
  expect(events).toEqual([
    {
      ownerId: MISHA,
      sessionId: null,
      runId: expect.stringMatching(/^[a-z0-9]+-[a-z0-9]+$/),
      at: wallTime(),
      event: 'gps_start',
      data: { pointCount: 0, version: '1.2.3.4' },
    },
  ]);
  // The unknown owner and the unknown event were refused, which doesn't count as a loss.
  expect(lostEvents).toBe(0);
  await expect(journal.readDiagnostics('nobody')).rejects.toThrow('Войдите в аккаунт');
});

test('a repeated event fills one row, a long queue loses its end', async () => {
  // The key is remembered before the first wait, so the second and third call already count as
  // repeats.
  for (let count = 0; count < 3; count += 1)
    void journal.recordDiagnostic(MISHA, RIDE, 'gps_start');
  // Exactly the repeat interval: after 5 s the same event fills a new row.
  passTime(5000);
  void journal.recordDiagnostic(MISHA, RIDE, 'gps_start');
  // Each count gives a different key, so none is a repeat. Two places are taken by 'gps_start',
  // which leaves 62 of 64 for these; the last two are lost.
  for (let pointCount = 0; pointCount < 64; pointCount += 1) {
    void journal.recordDiagnostic(MISHA, RIDE, 'sync_upload', { pointCount });
  }
  const { events, lostEvents } = await journal.readDiagnostics(MISHA);
  expect(events.filter(({ event }) => event === 'gps_start')).toHaveLength(2);
  expect(events).toHaveLength(64);
  expect(lostEvents).toBe(2);
});

test('forgets what is old, what lies in the future and what is beyond the newest 1000', async () => {
  const database = await journal.getDiagnosticDB();
  const now = wallTime();
  // Writes past insertDiagnostic, so nothing is pruned before the read. The default payload is
  // broken JSON, which is why the read returns no events although rows remain.
  const store = (at: number, payload = '{') =>
    database.runAsync('INSERT INTO diagnostic_events (owner_id, at, payload) VALUES (?, ?, ?)', [
      MISHA,
      at,
      payload,
    ]);
  await store(now - 259_200_001);
  await store(now + 60_001);
  for (let count = 0; count < 1001; count += 1) await store(now);
  expect((await journal.readDiagnostics(MISHA)).events).toEqual([]);
  const rows = await database.getFirstAsync<{ first: number; count: number }>(
    'SELECT min(id) AS first, count(*) AS count FROM diagnostic_events',
  );
  // Ids 1 and 2 go because of their time. Of the 1001 left, the limit removes the lowest, id 3, so
  // the rows start at 4.
  expect(rows).toEqual({ first: 4, count: 1000 });
});

test('a deleted account leaves nothing and gets nothing any more', async () => {
  void journal.recordDiagnostic(MISHA, RIDE, 'gps_start');
  void journal.recordDiagnostic(OLGA, RIDE, 'gps_start');
  // Not awaited, so the next event queues up behind the deletion and meets the mark left for the
  // deleted owner.
  const purge = journal.purgeDiagnosticOwner(MISHA);
  await journal.recordDiagnostic(MISHA, RIDE, 'gps_stop');
  await purge;
  // The refused insert adds no row and raises no error, so nothing is counted as lost.
  expect(await journal.readDiagnostics(MISHA)).toEqual({ events: [], lostEvents: 0 });
  expect((await journal.readDiagnostics(OLGA)).events).toHaveLength(1);
});

test('a full disk costs events, not the ride', async () => {
  await journal.getDiagnosticDB();
  // Only the insert fails; pruning and reading go on working, so the loss can be read afterwards.
  interceptStatements((sql) => {
    if (sql.includes('INSERT INTO diagnostic_events')) throw new Error('SQLITE_FULL');
  });
  await journal.recordDiagnostic(MISHA, RIDE, 'gps_start');
  expect((await journal.readDiagnostics(MISHA)).lostEvents).toBe(1);
});

test('GPS events find their account through the ride, samples come every 30 s', async () => {
  const { createLocalSession } = await import('@/lib/db/sessions');
  await createLocalSession({ id: RIDE, ownerId: MISHA, type: 'free' });
  const fix = { timestamp: wallTime() - 1500, accuracy: 4 };
  // The second foreground sample comes 10 s after the first and is skipped. The background channel
  // has its own interval, so its sample at 20 s is written, and the fix is then 1500 + 20,000 =
  // 21,500 ms old.
  for (const channel of ['foreground', 'foreground', 'background'] as const) {
    gps.sampleGpsDiagnostic(RIDE, channel, fix, true);
    passTime(10_000);
  }
  // A valid UUID, but no ride has it, so no owner is found and nothing is written.
  await gps.recordGpsDiagnostic(OLGA, 'gps_start');
  await gps.recordGpsDiagnostic(RIDE, 'gps_start');
  const { events } = await journal.readDiagnostics(MISHA);
  expect(events.map(({ event, data }) => [event, data.channel, data.pointAgeMs])).toEqual([
    ['gps_sample', 'foreground', 1500],
    ['gps_sample', 'background', 21_500],
    ['gps_start', undefined, undefined],
  ]);
});
