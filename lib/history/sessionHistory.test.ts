/*
 * Runs getMergedSessionHistory against a test backend and the storage of a test device, so that
 * merging, paging, caching and deletion are checked together. Tests put rides on the server, on
 * the phone or on both, then compare the returned page with the ids they were given. Failures and
 * races come from the backend's trouble list or from a replaced fetch that acts in the middle of a
 * read. The backend and the device last for the whole file, while each test signs in a rider of
 * its own.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { deletePersonalSession } from '@/lib/db/deleteSession';
import { getEventLink } from '@/lib/db/eventLinks';
import { readCachedSessionHistory } from '@/lib/db/historyCache';
import { markSessionSynced } from '@/lib/db/sessions';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { passTimeUntil } from '@/test/platform/clock';
import { finishedRide } from '@/test/rides';
import { addServerRides } from '@/test/serverRides';
import { signIn } from '@/test/signIn';
import { silenceServer } from '@/test/silentServer';
import { pointAt, trackPoint } from '@/test/trackPoints';

import { getMergedSessionHistory, type HistoryEntry } from './sessionHistory';

// A deletion has the explored land counted anew, which would go on after the test.
jest.mock('@/lib/exploration/exploration');

let backend: TestBackend;
let anna: TestRider;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
});
afterAll(() => backend.close());
// A new rider for each test keeps the counts exact: rides that earlier tests left on the backend
// or the phone belong to other accounts.
beforeEach(async () => {
  anna = await backend.createRider('Анна');
  await signIn(anna);
});
// Both must be undone before the next test: a replaced fetch or an endless trouble would otherwise
// also hit the creation and sign-in of its rider.
afterEach(() => {
  jest.restoreAllMocks();
  backend.trouble.clear();
});

const idsOf = (rides: readonly HistoryEntry[]) => rides.map(({ id }) => id);

/** What the app asks the backend for from now on. */
function watchRequests(about: string): jest.SpyInstance {
  // Taken before the spy goes in. Reading globalThis.fetch inside the replacement would find the
  // replacement itself and call it without end.
  const { fetch } = globalThis;
  const asked = jest.fn();
  jest.spyOn(globalThis, 'fetch').mockImplementation((input, init) => {
    // Counted before the request goes out, so an implementation given to the returned mock runs
    // while the server has yet to answer.
    if (String(input).includes(about)) asked();
    return fetch(input, init);
  });
  return asked;
}

it('merges the rides of phone and server, newest first, as the phone knows them', async () => {
  const old = await addServerRides(backend, anna.id, { count: 3, daysAgo: 2 });
  const [shared] = await addServerRides(backend, anna.id, { daysAgo: 1 });
  // The same id on both sides makes this one ride. Its start on the phone decides its place in the
  // list, since the phone's version replaces the server's before sorting.
  await finishedRide(anna.id, [], { id: shared, startedAt: '2026-05-01T07:00:00.000Z' });
  await markSessionSynced(shared!);
  // Latitude 91 is not on earth, so the start has to come from the second point.
  const fresh = await finishedRide(anna.id, [trackPoint({ lat: 91 }), pointAt(1, 0)], {
    startedAt: '2026-05-02T09:00:00.000Z',
  });
  // Neither another rider's ride on this phone nor an unfinished one on the server may turn up in
  // the exact list of ids below.
  await finishedRide((await backend.createRider('Борис')).id);
  await addServerRides(backend, anna.id, { columns: { status: 'recording' } });

  const { sessions, ...rest } = await getMergedSessionHistory(anna.id);
  expect(rest).toEqual({ hasMore: false, offline: false });
  expect(idsOf(sessions)).toEqual([fresh, shared, ...old]);
  expect(sessions[0]).toMatchObject({
    synced: false,
    startPoint: { latitude: 54.9, longitude: 38.2 },
  });
  // The phone has the figures of the shared ride and the server its start.
  expect(sessions[1]).toMatchObject({
    distanceM: 2500.5,
    startPoint: { latitude: 55, longitude: 37 },
  });
  // Known from the server alone, so each of these values had to come from its answer.
  expect(sessions[2]).toMatchObject({
    ownerId: anna.id,
    type: 'enduro',
    distanceM: 20_000,
    durationSec: 3600,
    synced: true,
    startPoint: { latitude: 55, longitude: 37 },
  });
  // Reading the page also refreshes the event links of its rides. A ride without an event then has
  // a stored link with no target, which differs from having no link at all.
  expect(await getEventLink(anna.id, old[0]!)).toMatchObject({ target: null });
});

it('names the start of a ride on the server by its first sure point, without its track', async () => {
  const [sure, rough] = await addServerRides(backend, anna.id, { count: 2, points: 3 });
  // In the first ride the point at latitude 55 gets accuracy 1400 and the later ones 5, so its
  // start is the next point, 55.0001. The second ride has 1400 throughout and falls back to its
  // first point, 55.
  await backend.db.query(
    `update public.track_points
     set accuracy = case when session_id = $1 and lat > 55 then 5 else 1400 end
     where session_id in ($1, $2)`,
    [sure, rough],
  );
  const { fetch } = globalThis;
  let page = '';
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await fetch(input, init);
    // A body can be read only once, so the text is taken from a clone and the app gets the answer
    // unread.
    if (String(input).includes('/rest/v1/sessions')) page = await answer.clone().text();
    return answer;
  });
  const { sessions } = await getMergedSessionHistory(anna.id);
  expect(sessions.map(({ startPoint }) => startPoint?.latitude)).toEqual([55.0001, 55]);
  // The sure one, and the first of each ride.
  expect(page.match(/"lat"/g)).toHaveLength(3);
});

// With the usual limit of 20 the read asks for 21 rides. Getting all 21 proves that there is more
// without a second request. With a limit of 40 it asks for 41, gets 21, and so knows that the
// history ends there.
it('asks once for a page, and says whether there is more', async () => {
  const rides = await addServerRides(backend, anna.id, { count: 21 });
  const asked = watchRequests('/rest/v1/sessions');
  expect(await getMergedSessionHistory(anna.id)).toMatchObject({ hasMore: true });
  expect(asked).toHaveBeenCalledTimes(1);
  const { sessions, hasMore } = await getMergedSessionHistory(anna.id, 40);
  expect([idsOf(sessions), hasMore]).toEqual([rides, false]);
});

// A page shorter than requested counts as the last one. If an answer cut short by the server
// passed for a whole page, the list would end early and hasMore would be false.
it('shows a thousand rides, though servers cut long answers short', async () => {
  const rides = await addServerRides(backend, anna.id, { count: 1101 });
  const { sessions, hasMore } = await getMergedSessionHistory(anna.id, 1100);
  expect([idsOf(sessions), hasMore]).toEqual([rides.slice(0, 1100), true]);
});

it('reads on where deleted rides leave gaps in a page', async () => {
  const rides = await addServerRides(backend, anna.id, { count: 8 });
  // The server can't be told of the deletions, so it goes on returning these rides and only the
  // phone knows to leave them out.
  backend.trouble.add('offline', Infinity, 'delete_own_session');
  const { sessions: newest } = await getMergedSessionHistory(anna.id, 3);
  for (const ride of newest) await deletePersonalSession(ride);
  // Pages hold 4 rides here. The first brings rides 0 to 3, of which only ride 3 is left, too few
  // for a limit of 3. The second brings rides 4 to 7, which makes five: three are shown and the
  // others mean that there is more.
  const { sessions, hasMore } = await getMergedSessionHistory(anna.id, 3);
  expect([idsOf(sessions), hasMore]).toEqual([rides.slice(3, 6), true]);
});

it('leaves out a ride that is deleted while the server answers', async () => {
  const [deleted, kept] = await addServerRides(backend, anna.id, { count: 2 });
  const { sessions } = await getMergedSessionHistory(anna.id);
  const { fetch } = globalThis;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await fetch(input, init);
    // Event links are asked for after the merged list has been filtered, so this deletion is
    // caught only by the last filter, just before the page is returned.
    if (String(input).includes('session_event_links_read')) {
      await deletePersonalSession(sessions[0]!);
    }
    return answer;
  });
  expect(sessions[0]!.id).toBe(deleted);
  expect(idsOf((await getMergedSessionHistory(anna.id)).sessions)).toEqual([kept]);
});

describe('without a server', () => {
  beforeEach(() => {
    for (const level of ['warn', 'error'] as const) {
      jest.spyOn(console, level).mockImplementation(() => {});
    }
  });

  // The first read saves just its 20 rides, not the 21st. With the fresh one that makes 21, so the
  // oldest saved ride drops off the page. A full page of saved rides is enough to say that there
  // may be more.
  it('shows the rides it saved and those of the phone', async () => {
    const rides = await addServerRides(backend, anna.id, { count: 21 });
    await getMergedSessionHistory(anna.id);
    const fresh = await finishedRide(anna.id, [], { startedAt: '2026-05-03T07:00:00.000Z' });
    backend.trouble.add('offline', Infinity);
    const { sessions, ...rest } = await getMergedSessionHistory(anna.id);
    expect(idsOf(sessions)).toEqual([fresh, ...rides.slice(0, 19)]);
    expect(rest).toEqual({ hasMore: true, offline: true });
  });

  it('tells of them before it gives up on a silent server', async () => {
    const ride = await finishedRide(anna.id);
    const breakConnections = silenceServer();
    const onSaved = jest.fn();
    const history = getMergedSessionHistory(anna.id, 20, undefined, onSaved);
    // Waits without moving the clock, which shows that onSaved is called before any time limit has
    // run out. Only then does time pass, until the read gives up on the server.
    while (onSaved.mock.calls.length === 0) await new Promise(setImmediate);
    const page = await passTimeUntil(history);
    expect(idsOf(page.sessions)).toEqual([ride]);
    expect(onSaved).toHaveBeenCalledWith(page);
    await breakConnections();
  });

  // The phone is asked for one ride beyond the limit: 4 rides for a limit of 3 reveal that there
  // is more, although nothing was ever cached.
  it('lets the rider reach every ride of the phone', async () => {
    for (let ride = 0; ride < 4; ride += 1) await finishedRide(anna.id);
    backend.trouble.add('offline', Infinity);
    expect(await getMergedSessionHistory(anna.id, 3)).toMatchObject({ hasMore: true });
    expect((await getMergedSessionHistory(anna.id, 6)).sessions).toHaveLength(4);
  });

  // With no ride on the phone and no stored history the failure itself is passed on. One
  // successful read stores an empty list, and from then on being offline gives an empty page
  // instead of an error.
  it('fails only when it has never seen this history', async () => {
    backend.trouble.add('offline', Infinity);
    await expect(getMergedSessionHistory(anna.id)).rejects.toMatchObject({
      message: expect.stringContaining('fetch failed'),
    });
    backend.trouble.clear();
    await getMergedSessionHistory(anna.id);
    backend.trouble.add('offline', Infinity);
    expect(await getMergedSessionHistory(anna.id)).toEqual({
      sessions: [],
      hasMore: false,
      offline: true,
    });
  });
});

it('writes nothing for an account that is no longer current', async () => {
  const boris = await backend.createRider('Борис');
  await addServerRides(backend, anna.id);
  const { fetch } = globalThis;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await fetch(input, init);
    if (String(input).includes('/rest/v1/sessions')) {
      // Anna comes back at once, yet it is another sign-in.
      setSocialAuthIdentity(boris.id);
      // The id is the same as before, so comparing ids would notice nothing. Access is bound to
      // the sign-in under which the read began, and that one has ended.
      setSocialAuthIdentity(anna.id);
    }
    return answer;
  });
  await expect(getMergedSessionHistory(anna.id)).rejects.toThrow('session_history_access_revoked');
  expect(await readCachedSessionHistory(anna.id)).toEqual([]);
  // Anna is signed in at this point, so a read for Boris is refused as well.
  await expect(getMergedSessionHistory(boris.id)).rejects.toThrow('session_history_access_revoked');
});

it('stops when its caller no longer waits', async () => {
  await addServerRides(backend, anna.id);
  let isLate = false;
  const asked = watchRequests('/rest/v1/sessions');
  // The guard starts to throw once the request for rides is sent. The read therefore ends when the
  // answer is checked, and the guard is called again on failure, so no saved page is returned in
  // place of the error.
  asked.mockImplementation(() => void (isLate = true));
  const guard = () => {
    if (isLate) throw new Error('profile_request_expired');
  };
  await expect(getMergedSessionHistory(anna.id, 20, guard)).rejects.toThrow(
    'profile_request_expired',
  );
  expect(await readCachedSessionHistory(anna.id)).toEqual([]);
});
