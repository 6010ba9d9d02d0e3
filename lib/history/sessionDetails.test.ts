import { setSocialAuthIdentity } from '@/lib/account/identity';
import { deletePersonalSession } from '@/lib/db/deleteSession';
import { readCachedSessionDetails } from '@/lib/db/historyCache';
import { markSessionSynced } from '@/lib/db/sessions';
import { randomUuid } from '@/lib/platform/crypto';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { passTimeUntil } from '@/test/platform/clock';
import { finishedRide } from '@/test/rides';
import { addServerRides } from '@/test/serverRides';
import { signIn } from '@/test/signIn';
import { silenceServer } from '@/test/silentServer';
import { pointAt } from '@/test/trackPoints';

import { getSessionDetails } from './sessionDetails';

// A deletion has the explored land counted anew, which would go on after the test.
jest.mock('@/lib/exploration/exploration');

const TRACK = [pointAt(0), pointAt(1), pointAt(2)];

let backend: TestBackend;
let anna: TestRider;
let boris: TestRider;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  boris = await backend.createRider('Борис');
});
afterAll(() => backend.close());
beforeEach(async () => {
  for (const level of ['warn', 'error'] as const) {
    jest.spyOn(console, level).mockImplementation(() => {});
  }
  anna = await backend.createRider('Анна');
  await signIn(anna);
});
afterEach(() => {
  jest.restoreAllMocks();
  backend.trouble.clear();
});

const goOffline = () => backend.trouble.add('offline', Infinity);

/** Uploaded, and its track removed from the phone. */
async function uploadedRide(id: string): Promise<void> {
  await finishedRide(anna.id, [], { id });
  await markSessionSynced(id);
}

/** Where the ride is, and what a rider sees of it: the source, and how many points. */
const WHERE: [string, () => Promise<string>, ['local' | 'server' | 'cache', number] | null][] = [
  ['on the phone only', () => finishedRide(anna.id, TRACK), ['local', 3]],
  ['on the phone without a single point', () => finishedRide(anna.id), ['local', 0]],
  [
    'on both, its track gone from the phone',
    async () => {
      const [id] = await addServerRides(backend, anna.id, { points: 500 });
      await uploadedRide(id!);
      return id!;
    },
    ['server', 500],
  ],
  [
    'on the server only',
    async () => (await addServerRides(backend, anna.id, { points: 7 }))[0]!,
    ['server', 7],
  ],
  [
    'on the phone and, says the phone, on the server',
    async () => {
      const id = randomUuid();
      await uploadedRide(id);
      return id;
    },
    null,
  ],
  ["another rider's on this phone", () => finishedRide(boris.id, TRACK), null],
  [
    "another rider's on the server",
    async () => (await addServerRides(backend, boris.id))[0]!,
    null,
  ],
  [
    'seen before, now offline',
    async () => {
      const [id] = await addServerRides(backend, anna.id, { points: 7 });
      await getSessionDetails(anna.id, id!);
      goOffline();
      return id!;
    },
    ['cache', 7],
  ],
  [
    'uploaded and never seen since, now offline',
    async () => {
      const id = randomUuid();
      await uploadedRide(id);
      goOffline();
      return id;
    },
    ['local', 0],
  ],
  [
    'deleted on another phone',
    async () => {
      const [id] = await addServerRides(backend, anna.id);
      await finishedRide(anna.id, TRACK, { id });
      await markSessionSynced(id!);
      await anna.client.rpc('delete_own_session', { p_session_id: id });
      return id!;
    },
    null,
  ],
];

it.each(WHERE)('%s', async (_where, prepare, expected) => {
  const id = await prepare();
  const details = await getSessionDetails(anna.id, id);
  expect(details && [details.source, details.points.length]).toEqual(expected);
  if (details) expect(details.session).toMatchObject({ id, ownerId: anna.id });
});

it('gives the track as it was recorded', async () => {
  const [id] = await addServerRides(backend, anna.id, { points: 2 });
  await backend.db.query(
    `update public.track_points set segment_start = true, alt = null
     where session_id = $1 and lat > 55`,
    [id],
  );
  const start = Date.UTC(2026, 4, 2, 7);
  expect((await getSessionDetails(anna.id, id!))?.points).toEqual([
    { lat: 55, lng: 37, alt: 150, speed: 36, bearing: 0, accuracy: 0, timestamp: start },
    {
      lat: 55.0001,
      lng: 37,
      alt: 0,
      speed: 36,
      bearing: 0,
      accuracy: 0,
      timestamp: start + 1000,
      segmentStart: true,
    },
  ]);
});

it('shows a fresh ride at once while the server is silent, an uploaded one soon', async () => {
  const fresh = await finishedRide(anna.id, TRACK);
  const uploaded = await finishedRide(anna.id, TRACK);
  await markSessionSynced(uploaded);
  const breakConnections = silenceServer();
  expect(await getSessionDetails(anna.id, fresh)).toMatchObject({ source: 'local' });
  expect(await passTimeUntil(getSessionDetails(anna.id, uploaded))).toMatchObject({
    source: 'local',
  });
  await breakConnections();
});

it('fails when the server does and nothing is known of the ride', async () => {
  const [id] = await addServerRides(backend, anna.id);
  expect(await getSessionDetails(anna.id, 'abc')).toBeNull();
  goOffline();
  await expect(getSessionDetails(anna.id, id!)).rejects.toMatchObject({
    message: expect.stringContaining('fetch failed'),
  });
});

/** Does something when the track has arrived. */
function whenTrackArrives(act: () => void | Promise<void>): void {
  const { fetch } = globalThis;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await fetch(input, init);
    if (String(input).includes('/track_points')) await act();
    return answer;
  });
}

it('keeps nothing of a ride that is deleted while it loads', async () => {
  const [id] = await addServerRides(backend, anna.id);
  whenTrackArrives(() =>
    deletePersonalSession({ id: id!, ownerId: anna.id, finishedAt: '2026-05-02', type: 'free' }),
  );
  expect(await getSessionDetails(anna.id, id!)).toBeNull();
  expect(await readCachedSessionDetails(anna.id, id!)).toBeNull();
});

it('shows no ride to the account that comes next', async () => {
  const [id] = await addServerRides(backend, anna.id);
  whenTrackArrives(() => setSocialAuthIdentity(boris.id));
  await expect(getSessionDetails(anna.id, id!)).rejects.toThrow('session_history_access_revoked');
  expect(await readCachedSessionDetails(anna.id, id!)).toBeNull();
});
