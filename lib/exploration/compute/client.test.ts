/*
 * Runs the client and the transport against the real kernel code in a test runtime. A wrapper
 * around the transport notes each operation in `sent` before it passes it on, so that tests can
 * tell what crossed over and in which order. Both are made anew before each test, which starts
 * without a catalog in the other runtime. `passTimeUntil` drives the clock for promises that wait
 * on timers.
 */
import { passTimeUntil } from '@/test/platform/clock';
import { startBackgroundRuntime } from '@/test/platform/backgroundRuntime';
import { trackPoint } from '@/test/trackPoints';

import { EMPTY_CATALOG } from '../records';
import { createComputeClient, type ComputeClient } from './client';
import { KERNEL_CODE } from './kernelCode';
import type { ComputeOperation } from './protocol';
import { createComputeTransport, type ComputeTransport } from './transport';

let transport: ComputeTransport;
let client: ComputeClient;
let sent: ComputeOperation[];

beforeEach(() => {
  sent = [];
  // A phone's second runtime needn't have promises that go on.
  const code = `globalThis.Promise = undefined; ${KERNEL_CODE}`;
  const real = createComputeTransport(startBackgroundRuntime, async () => code);
  transport = {
    ...real,
    request(operation, ...others) {
      sent.push(operation);
      return real.request(operation, ...others);
    },
  };
  client = createComputeClient(transport);
});

const catalog = { ...EMPTY_CATALOG, version: '1' };
const track = (points = 2) => ({
  id: '1',
  source: 'velq' as const,
  startedAt: '2026-05-01T08:00:00.000Z',
  endedAt: '2026-05-01T18:00:00.000Z',
  points: Array.from({ length: points }, (_, second) =>
    trackPoint({ lat: 55 + second / 10_000, lng: 37 + Math.sin(second), timestamp: second * 1000 }),
  ),
});

test('the other runtime gets a catalog once', async () => {
  const derive = (from = catalog) =>
    passTimeUntil(client.deriveActivityInBackground(track(), from));
  // Both calls hold the same catalog object, so the second finds it prepared. It has no places,
  // hence no `catalog-append` among the operations.
  await Promise.all([derive(), derive()]);
  expect(sent).toEqual(['catalog-start', 'derive', 'derive']);
  // A copy with equal fields is another object, and the client compares by identity: it is sent
  // again.
  await derive({ ...catalog });
  expect(sent.slice(3)).toEqual(['catalog-start', 'derive']);
});

test('the failure of the guard takes the place of the work, which ends', async () => {
  let isWanted = true;
  const guard = () => {
    if (!isWanted) throw new Error('recording');
  };
  const long = client.deriveActivityInBackground(track(20_000), catalog, guard);
  // A mask doesn't queue behind the long track, so it arrives while that is still being worked on.
  const mask = client.buildMaskInBackground({
    type: 'Feature',
    properties: {},
    geometry: { type: 'Polygon', coordinates: [] },
  });
  await expect(passTimeUntil(mask)).resolves.toMatchObject({ type: 'Feature' });
  isWanted = false;
  await expect(passTimeUntil(long)).rejects.toThrow('recording');
  // The failed call must neither block the queue nor leave the worker unable to take the next
  // track.
  await passTimeUntil(client.deriveActivityInBackground(track(), catalog));
});

test('long results arrive whole', async () => {
  // Even the shortest corner, `[0,0]`, has five characters: 30,000 of them exceed the 128,000 of
  // one part, so the result has to be put together from several.
  const outline = Array.from({ length: 30_000 }, (_, at) => [at / 1000, Math.sin(at) * 80]);
  const mask = client.buildMaskInBackground({
    type: 'Feature',
    properties: {},
    geometry: { type: 'Polygon', coordinates: [outline] },
  });
  const { geometry } = (await passTimeUntil(mask))!;
  // The first ring is the world's own; the outline comes back as the hole in it.
  expect(geometry.coordinates).toEqual([[expect.anything(), outline]]);
});

test('failures have codes', async () => {
  // Without a key the worker finds no catalog, but its own error for that stays inside: callers
  // get the general code.
  await expect(transport.request('derive', '{}').result).rejects.toThrow(
    'exploration_compute_failed',
  );
  const { id, result } = transport.request('mask', '{}');
  // The transport rejects the result itself, without waiting for the worker to answer.
  transport.cancel(id);
  await expect(result).rejects.toThrow('exploration_compute_cancelled');
  // Code that throws while it loads leaves no runtime to answer, so the request fails as
  // unavailable.
  const broken = createComputeTransport(startBackgroundRuntime, async () => 'throw 1;');
  await expect(broken.request('mask', '{}').result).rejects.toThrow(
    'exploration_compute_unavailable',
  );
});
