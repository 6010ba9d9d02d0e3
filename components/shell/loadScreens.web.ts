import { ctx } from 'expo-router/_ctx';

import { after } from '@/lib/platform/clock';
import { getNetworkState } from '@/lib/platform/network';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';

const REST_MS = 3000;
const OF_A_RIDE = /^\.\/(recording|session)\//;

async function loadFirstMap(): Promise<void> {
  const { loadMapAhead } = await import('@/components/map/mapLibrary');
  const { MAP_MARKER_IMAGES } = await import('@/components/map/MapMarkerImages');
  const { RIDE_IMAGES } = await import('@/components/recording/rideImages');
  await loadMapAhead({ ...MAP_MARKER_IMAGES, ...RIDE_IMAGES });
}

const loading = (screen: string) => async (): Promise<unknown> => ctx(screen);

function networkReturn(): Promise<void> {
  return new Promise((resolve) => {
    const stop = subscribeNetworkReturn(() => {
      stop();
      resolve();
    });
  });
}

/**
 * One after another: a browser opens few connections at once, and what the rider waits for would
 * stand in line behind a hundred scripts.
 */
async function loadAll(): Promise<void> {
  const screens: string[] = ctx.keys();
  const steps = [
    ...screens.filter((screen) => OF_A_RIDE.test(screen)).map(loading),
    loadFirstMap,
    ...screens.map(loading),
    () => import('@/components/ui/FullscreenPhoto'),
    () => import('@/components/events/EventSheets'),
  ];
  for (const load of steps) {
    await load().catch(async () => {
      if ((await getNetworkState()).isConnected !== false) return;
      await networkReturn();
      await load().catch(() => undefined);
    });
  }
}

/**
 * The browser loads the code of a screen when it is first opened. A rider who finishes a ride
 * without a network couldn't see its result, so the other screens follow once the app is at rest,
 * those of a ride and its map first.
 */
export function loadScreensAhead(): () => void {
  return after(REST_MS, () => void loadAll());
}
