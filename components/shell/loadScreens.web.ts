import { ctx } from 'expo-router/_ctx';

import { after } from '@/lib/platform/clock';

const REST_MS = 3000;

/**
 * The browser loads the code of a screen when it is first opened. A rider who finishes a ride
 * without a network couldn't see its result, so the other screens follow once the app is at rest.
 */
export function loadScreensAhead(): () => void {
  return after(REST_MS, () => {
    void import('@/components/ui/PictureStrip').catch(() => undefined);
    for (const screen of ctx.keys()) {
      void Promise.resolve(ctx(screen)).catch(() => undefined);
    }
  });
}
