import { getDB } from '@/lib/db/rideDatabase';
import { deletePersonalSession } from '@/lib/db/deleteSession';
import { getLocalSession } from '@/lib/db/sessions';
import { syncPendingSessions } from '@/lib/sync/sessionSync';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { passTimeUntil, passTime } from '@/test/platform/clock';
import { finishedRide } from '@/test/rides';
import { addServerRides } from '@/test/serverRides';
import { signIn } from '@/test/signIn';
import { pointAt } from '@/test/trackPoints';

import { clearExplorationMemory } from './cache';
import { INITIAL_EXPLORATION, useExplorationStore } from './explorationStore';
import { ensureExploration, forgetRefreshes, refreshExploration } from './refresh';

let backend: TestBackend;
let rider: TestRider;

beforeAll(async () => {
  backend = await startTestBackend({ port: 0 });
});
afterAll(() => passTimeUntil(backend.close()));

beforeEach(async () => {
  resetDevice();
  clearExplorationMemory();
  forgetRefreshes();
  useExplorationStore.setState(INITIAL_EXPLORATION);
  rider = await backend.createRider();
  await signIn(rider);
});
afterEach(() => backend.trouble.clear());

const shown = () => useExplorationStore.getState();
const refresh = () => passTimeUntil(refreshExploration());

/** Ten minutes and six kilometres to the north, from where the last one ended. */
function ride(number: number): Promise<string> {
  const points = Array.from({ length: 601 }, (_, second) =>
    pointAt(number * 3600 + second, number * 6000 + second * 10),
  );
  const startedAt = new Date(points[0]!.timestamp).toISOString();
  return finishedRide(rider.id, points, { startedAt });
}

/** Refreshes until the server has come to the same. */
async function refreshUntilConfirmed(): Promise<void> {
  for (let attempt = 0; attempt < 200 && !shown().confirmed; attempt += 1) {
    await refresh();
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  expect(shown()).toMatchObject({ confirmed: true, status: 'Синхронизировано', error: '' });
}

test('a ride opens its land at once, and the server comes to the same', async () => {
  await ride(0);
  await refresh();
  expect(shown()).toMatchObject({ busy: false, processed: 1, confirmed: false });
  const { areaM2 } = shown().snapshot!;
  expect(areaM2 / 1e6).toBeCloseTo(1.23, 1);

  await syncPendingSessions(rider.id, { force: true });
  await refreshUntilConfirmed();
  expect(shown().snapshot!.areaM2).toBe(areaM2);
});
