import type { Profile } from '@/lib/account/profile';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';
import type { Fix } from '@/lib/platform/location.types';

import { passTime, wallTime } from './platform/clock';
import { emitFix, fixAt } from './platform/location';
import { runLocationTask } from './platform/tasks';
import { METRES_PER_DEGREE } from './trackPoints';

const BACKGROUND_TASK = 'velq-background-location';

export const ANNA = 'a0000000-0000-4000-8000-000000000001';
export const BORIS = 'b0000000-0000-4000-8000-000000000002';

/** One run of the app: its modules, freshly loaded after `restartApp()`. */
export async function openApp(riderId: string | null = ANNA) {
  const { useSessionStore, ...recording } = await import('@/lib/stores/sessionStore');
  const { useAuthStore } = await import('@/lib/signIn/authStore');
  const { setSocialAuthIdentity } = await import('@/lib/account/identity');
  const { useRecordingGps } = await import('@/lib/tracking/recordingGps');
  const sessions = await import('@/lib/db/sessions');
  const points = await import('@/lib/db/points');
  const database = await import('@/lib/db/rideDatabase');
  const purge = await import('@/lib/db/purge');

  const app = {
    ...recording,
    ...sessions,
    ...points,
    ...database,
    ...purge,
    session: () => useSessionStore.getState(),
    gps: () => useRecordingGps.getState(),
    /** Without a verified phone, so that nothing is uploaded. */
    signIn(accountId: string | null, motorcycles: Partial<Motorcycle>[] = []) {
      useAuthStore.setState({
        userId: accountId,
        profile: accountId ? ({ id: accountId } as Profile) : null,
        motorcycles: motorcycles as Motorcycle[],
      });
      setSocialAuthIdentity(accountId);
    },
  };
  app.signIn(riderId);
  return app;
}

export type App = Awaited<ReturnType<typeof openApp>>;

/** Lets everything run that waits for nothing but its turn. */
export async function settle(): Promise<void> {
  for (let i = 0; i < 20; i++) await new Promise(setImmediate);
}

const SPEED_MS = 10;

interface Ride {
  /** Seconds between two fixes. */
  every?: number;
  /** How the fixes arrive; by default both ways, as with the app open. */
  channels?: 'both' | 'foreground' | 'background' | 'none';
  accuracy?: number;
  altitude?: number;
  /** By how much the phone's clock runs before that of the satellites, which date the fixes. */
  clockAheadMs?: number;
}

/** A rider who goes straight north at 36 km/h, whether the app listens or not. */
export function rider() {
  let northM = 0;
  const fixes: Fix[] = [];
  return {
    /** Every fix the phone has measured so far. */
    fixes: fixes as readonly Fix[],
    async ride(
      seconds: number,
      { every = 1, channels = 'both', accuracy = 5, altitude = 150, clockAheadMs = 0 }: Ride = {},
    ): Promise<void> {
      for (let passed = 0; passed < seconds; passed += every) {
        passTime(every * 1000);
        northM += every * SPEED_MS;
        const fix = fixAt({
          latitude: 54 + northM / METRES_PER_DEGREE,
          speed: SPEED_MS,
          accuracy,
          altitude,
          timestamp: wallTime() - clockAheadMs,
        });
        if (channels === 'none') continue;
        fixes.push(fix);
        if (channels !== 'background') emitFix(fix);
        if (channels !== 'foreground') await runLocationTask(BACKGROUND_TASK, [fix]);
        await new Promise(setImmediate);
      }
      await settle();
    },
  };
}
