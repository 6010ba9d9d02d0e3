import { ctx } from 'expo-router/_ctx';

import { after } from '@/lib/platform/clock';

const REST_MS = 3000;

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
      .then(() => import('@/components/map/mapLibrary'))
      .then(({ loadMapAhead }) => loadMapAhead())
      .catch(() => undefined);
  });
}
