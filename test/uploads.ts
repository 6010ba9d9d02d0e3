import { getDB } from '@/lib/db/rideDatabase';
import { syncPendingSessions } from '@/lib/sync/sessionSync';

import { startTestBackend, type TestBackend, type TestRider } from './backend';
import { passTime } from './platform/clock';
import { signIn } from './signIn';
import { pointAt } from './trackPoints';

/** Two chunks, or two batches. */
export const TRACK = Array.from({ length: 501 }, (_, second) =>
  pointAt(second, second * 10, second === 300 ? { segmentStart: true } : {}),
);

const HALF_AN_HOUR = 1_800_000;

/** Two riders of one phone and the server that takes their rides. */
export interface Uploads {
  backend: TestBackend;
  anna: TestRider;
  boris: TestRider;
  /** Uploads Anna's rides, whether their time has come or not. */
  sync(): Promise<number>;
  /** The same once every job's time has come. */
  syncLater(): Promise<number>;
  /** Whether the server takes frozen rides; otherwise they go up by table writes. */
  takeFrozenRides(accepting: boolean): Promise<void>;
  onServer(ride: string): Promise<RideOnServer | null>;
}

interface RideOnServer {
  owner: string;
  status: string;
  state: string;
  points: number;
  times: number;
}

/** For the head of a test file: each test begins with Anna signed in and no rides on the phone. */
export function prepareUploads(): Uploads {
  const uploads: Uploads = {
    sync: () => syncPendingSessions(uploads.anna.id, { force: true }),
    syncLater() {
      passTime(HALF_AN_HOUR);
      return uploads.sync();
    },
    async takeFrozenRides(accepting) {
      await uploads.backend.db.query('update private.ride_settings set accepting_uploads = $1', [
        accepting,
      ]);
    },
    async onServer(ride) {
      const { rows } = await uploads.backend.db.query<RideOnServer>(
        `select s.profile_id as owner, s.status, s.sync_state as state, count(p.*)::int as points,
                count(distinct p.recorded_at)::int as times
         from public.sessions s left join public.track_points p on p.session_id = s.id
         where s.id = $1 group by s.id`,
        [ride],
      );
      return rows[0] ?? null;
    },
  } as Uploads;

  beforeAll(async () => {
    uploads.backend = await startTestBackend();
    uploads.anna = await uploads.backend.createRider('Анна');
    uploads.boris = await uploads.backend.createRider('Борис');
  });
  afterAll(() => uploads.backend.close());
  beforeEach(async () => {
    for (const method of ['error', 'warn'] as const) {
      jest.spyOn(console, method).mockImplementation(() => {});
    }
    await signIn(uploads.anna);
  });
  afterEach(async () => {
    jest.restoreAllMocks();
    uploads.backend.trouble.clear();
    await dropRides();
  });
  return uploads;
}

/** Rides of one test must not be due in the next one. */
export async function dropRides(): Promise<void> {
  await (await getDB()).execAsync('DELETE FROM local_sessions');
}

/** Calls `meet` at the request with that number, counted from now on, before it leaves. */
export function atRequest(
  number: number,
  meet: () => void | Promise<void>,
): { reached: () => boolean } {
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
