import { ctx } from 'expo-router/_ctx';

import { after } from '@/lib/platform/clock';

const REST_MS = 3000;

async function loadFirstMap(): Promise<void> {
  const { loadMapAhead } = await import('@/components/map/mapLibrary');
  const { MAP_MARKER_IMAGES } = await import('@/components/map/MapMarkerImages');
  const { RIDE_IMAGES } = await import('@/components/recording/rideImages');
  await loadMapAhead({ ...MAP_MARKER_IMAGES, ...RIDE_IMAGES });
}

/**
 * The browser loads the code of a screen when it is first opened. A rider who finishes a ride
 * without a network couldn't see its result, so the other screens follow once the app is at rest,
 * and then the map.
 */
export function loadScreensAhead(): () => void {
  return after(REST_MS, () => {
    void import('@/components/ui/PictureStrip').catch(() => undefined);
    void import('@/components/events/EventSheets').catch(() => undefined);
    const screens = ctx.keys().map((screen: string) => Promise.resolve(ctx(screen)));
    void Promise.allSettled(screens)
      .then(loadFirstMap)
      .catch(() => undefined);
  });
}
