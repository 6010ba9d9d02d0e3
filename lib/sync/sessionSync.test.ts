import { storeSessionDeletion } from '@/lib/db/deletions';
import { getEventLink } from '@/lib/db/eventLinks';
import { getDB } from '@/lib/db/rideDatabase';
import { getLocalSession, markSessionSynced } from '@/lib/db/sessions';
import { randomUuid } from '@/lib/platform/crypto';
import { wallTime } from '@/lib/platform/clock';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { passTime } from '@/test/platform/clock';
import { interceptStatements } from '@/test/platform/sqlite';
import { finishedRide } from '@/test/rides';
import { signIn } from '@/test/signIn';
import { pointAt } from '@/test/trackPoints';

import { cancelSessionSync, syncPendingSessions } from './sessionSync';
import { claimSyncJob } from './uploadQueue';
import { readUploadMarker } from './uploadStore';

const HALF_AN_HOUR = 1_800_000;
/** Two chunks, or two batches. */
const TRACK = Array.from({ length: 501 }, (_, second) =>
  pointAt(second, second * 10, second === 300 ? { segmentStart: true } : {}),
);

let backend: TestBackend;
let anna: TestRider;
let boris: TestRider;

beforeAll(async () => {
  backend = await startTestBackend();
  anna = await backend.createRider('Анна');
  boris = await backend.createRider('Борис');
});
afterAll(() => backend.close());

beforeEach(async () => {
  for (const method of ['error', 'warn'] as const) {
    jest.spyOn(console, method).mockImplementation(() => {});
  }
  await signIn(anna);
});
afterEach(async () => {
  jest.restoreAllMocks();
  backend.trouble.clear();
  await dropRides();
});

/** Rides of one test must not be due in the next one. */
async function dropRides(): Promise<void> {
  const db = await getDB();
  await db.execAsync('DELETE FROM local_sessions');
}

const sync = () => syncPendingSessions(anna.id, { force: true });

async function onServer(ride: string) {
  const { rows } = await backend.db.query<{
    owner: string;
    status: string;
    state: string;
    points: number;
    times: number;
    xp: number;
  }>(
    `select s.profile_id as owner, s.status, s.sync_state as state, count(p.*)::int as points,
            count(distinct p.recorded_at)::int as times, r.xp
     from public.sessions s join public.profiles r on r.id = s.profile_id
     left join public.track_points p on p.session_id = s.id
     where s.id = $1 group by s.id, r.id`,
    [ride],
  );
  return rows[0] ?? null;
}

/** Whether the server takes frozen rides; otherwise they go up by table writes. */
async function takeFrozenRides(accepting: boolean): Promise<void> {
  await backend.db.query('update private.ride_settings set accepting_uploads = $1', [accepting]);
}

/** Calls `meet` at the request with that number, counted from now on, before it leaves. */
function atRequest(number: number, meet: () => void | Promise<void>): { reached: () => boolean } {
  const { fetch } = globalThis;
  let count = 0;
  const spy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    count += 1;
    if (count === number) {
      spy.mockRestore();
      await meet();
    }
    return fetch(input, init);
  });
  return {
    reached() {
      spy.mockRestore();
      return count >= number;
    },
  };
}

/** Syncs until nothing is left to do, as the app does in the next hours. */
async function syncLater(): Promise<void> {
  passTime(HALF_AN_HOUR);
  await sync();
}

async function xpOf(rider: TestRider): Promise<number> {
  const { rows } = await backend.db.query<{ xp: number }>(
    'select xp from public.profiles where id = $1',
    [rider.id],
  );
  return rows[0]!.xp;
}

describe.each([
  ['as a frozen ride', true],
  ['by table writes', false],
])('%s', (_name, frozen) => {
  let xpForRide: number;

  beforeAll(async () => {
    await takeFrozenRides(frozen);
    await signIn(anna);
    const before = await xpOf(anna);
    const ride = await finishedRide(anna.id, TRACK);
    expect(await sync()).toBe(1);
    expect((await readUploadMarker(anna.id, ride))?.protocol).toBe(frozen ? 2 : 1);
    xpForRide = (await xpOf(anna)) - before;
    expect(xpForRide).toBeGreaterThan(0);
    await expectComplete(ride);
  });

  /** The ride is there once, whole, and nothing is left to do for it. */
  async function expectComplete(ride: string): Promise<void> {
    expect(await onServer(ride)).toMatchObject({
      owner: anna.id,
      status: 'completed',
      points: TRACK.length,
      times: TRACK.length,
    });
    expect((await onServer(ride))?.state).not.toBe('upload_pending');
    expect((await getLocalSession(ride))?.synced).toBe(true);
  }

  /** Tries a trouble at each step of a ride's way, until the way has no further step. */
  async function atEveryStep(cause: (step: number) => { reached: () => boolean }): Promise<number> {
    for (let step = 1; ; step += 1) {
      const xpBefore = await xpOf(anna);
      const ride = await finishedRide(anna.id, TRACK);
      const trouble = cause(step);
      await sync();
      const reached = trouble.reached();
      backend.trouble.clear();
      await signIn(anna);
      for (let later = 0; later < 3 && !(await getLocalSession(ride))?.synced; later += 1) {
        await syncLater();
      }
      await expectComplete(ride);
      expect((await xpOf(anna)) - xpBefore).toBe(xpForRide);
      await dropRides();
      if (!reached) return step - 1;
    }
  }

  it.each(['offline', 'lost'] as const)(
    'arrives once although any one request is %s',
    async (kind) => {
      const steps = await atEveryStep((step) =>
        atRequest(step, () => backend.trouble.add(kind, 1)),
      );
      expect(steps).toBeGreaterThan(6);
    },
    120_000,
  );

  it.each([
    ['the database is busy once', 1],
    ['the process dies', Infinity],
  ])(
    'arrives once although %s at any statement',
    async (_trouble, failures) => {
      const steps = await atEveryStep((step) => {
        let count = 0;
        const stop = interceptStatements((sql) => {
          if (sql === 'ROLLBACK') return;
          count += 1;
          if (count >= step && count < step + failures) throw new Error('database is locked');
        });
        return {
          reached() {
            stop();
            return count >= step;
          },
        };
      });
      expect(steps).toBeGreaterThan(20);
    },
    300_000,
  );

  it('never reaches another account, whenever the rider changes', async () => {
    const xpBefore = await xpOf(boris);
    await atEveryStep((step) => atRequest(step, () => signIn(boris)));
    const { rows } = await backend.db.query('select 1 from public.sessions where profile_id = $1', [
      boris.id,
    ]);
    expect([rows, await xpOf(boris)]).toEqual([[], xpBefore]);
  }, 120_000);
});

it('shares one run between its callers and does nothing for another account', async () => {
  await finishedRide(anna.id, TRACK);
  const first = sync();
  expect(syncPendingSessions(anna.id)).toBe(first);
  expect(await syncPendingSessions(boris.id)).toBe(0);
  cancelSessionSync(anna.id);
  expect(await first).toBe(0);
  expect(await sync()).toBe(1);
});

it('leaves a ride to the run that holds it until its lease runs out', async () => {
  const ride = await finishedRide(anna.id, TRACK);
  await claimSyncJob(anna.id, ride, 'dead run', wallTime());
  passTime(89_999);
  expect(await sync()).toBe(0);
  passTime(1);
  expect(await sync()).toBe(1);
});

it('sets aside a ride whose chunk the server refuses, and goes on with the next', async () => {
  await takeFrozenRides(true);
  const damaged = await finishedRide(anna.id, TRACK);
  backend.trouble.add('offline', 1, 'put_chunk');
  await sync();
  const db = await getDB();
  await db.runAsync(
    `UPDATE local_session_upload_chunks SET payload_text = replace(payload_text, '54.9', '64.9')
     WHERE session_id = ?`,
    [damaged],
  );
  const sound = await finishedRide(anna.id, TRACK);
  passTime(HALF_AN_HOUR);
  expect(await sync()).toBe(1);
  expect((await onServer(sound))?.points).toBe(TRACK.length);
  expect(await onServer(damaged)).toBeNull();
  const job = 'SELECT stage FROM local_session_sync_queue WHERE session_id = ?';
  expect(await db.getFirstAsync(job, [damaged])).toEqual({ stage: 'blocked' });
});

it('sends again what the server lists as incomplete', async () => {
  await takeFrozenRides(false);
  const ride = await finishedRide(anna.id, TRACK);
  backend.trouble.add('offline', 1, 'track_points');
  await sync();
  expect((await onServer(ride))?.state).toBe('upload_pending');
  await markSessionSynced(ride);
  passTime(HALF_AN_HOUR);
  expect(await sync()).toBe(1);
  expect((await onServer(ride))?.status).toBe('completed');
});

it('uploads a ride whose event is gone as a personal one', async () => {
  await takeFrozenRides(false);
  const context = { kind: 'event' as const, id: randomUuid(), title: '', date: null };
  const ride = await finishedRide(anna.id, TRACK, { recordingContext: context });
  expect(await sync()).toBe(1);
  const { rows } = await backend.db.query(
    'select recording_context as context from public.sessions where id = $1',
    [ride],
  );
  expect(rows).toEqual([{ context: { kind: 'personal' } }]);
  expect((await getEventLink(anna.id, ride))?.initialized).toBe(true);
});

it('drops a ride that its rider deletes while it goes up', async () => {
  await takeFrozenRides(true);
  const ride = await finishedRide(anna.id, TRACK);
  atRequest(6, () =>
    storeSessionDeletion(anna.id, ride, '2026-05-02T09:00:00.000Z', false, () => {}),
  );
  expect(await sync()).toBe(0);
  await syncLater();
  expect(await onServer(ride)).toBeNull();
});
